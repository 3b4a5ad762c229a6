import { cacheGet } from "../device/stored-cache.ts";
import { workingScope } from "../scope.ts";

/**
 * When the clinic was last asked for what this device's copy says. Null when there is no copy, or when its time lies in the
 * future: the device's clock has been set back since.
 */
export async function copyTimeOf(group: string, key: string): Promise<number | null> {
  const scope = workingScope();
  const copy = scope && (await cacheGet(scope, group, key));
  return copy && copy.ts <= Date.now() ? copy.ts : null;
}
