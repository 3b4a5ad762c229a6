import { cachePatch } from "../device/stored-cache.ts";
import { workingScope } from "../scope.ts";

/**
 * Changes this device's copy of a read as the clinic has just changed the records. Otherwise somebody who loses the
 * network before the next read would see the old ones.
 */
export async function changeCopy<Value>(key: string, change: (value: Value) => Value): Promise<void> {
  const scope = workingScope();
  const [group = ""] = key.split("|");
  if (scope) await cachePatch(scope, group, key, (copy) => change(copy as Value), true);
}
