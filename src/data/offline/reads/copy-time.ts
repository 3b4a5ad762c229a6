import { cacheGet } from "../device/stored-cache.ts";
import { workingScope } from "../scope.ts";

/** When the clinic was last asked for what this device's copy says; null when there is no copy. */
export async function copyTimeOf(group: string, key: string): Promise<number | null> {
  const scope = workingScope();
  const copy = scope && (await cacheGet(scope, group, key));
  return copy?.ts ?? null;
}
