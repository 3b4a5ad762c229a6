import { workingScope } from "../scope.ts";
import { keepChanges } from "../writes/taken-writes.ts";

/**
 * Changes this device's copy of a read as the clinic has just changed the records, for the few writes that don't go through
 * the clinic's data source.
 */
export async function changeCopy<Value>(key: string, change: (value: Value) => Value): Promise<void> {
  const scope = workingScope();
  const [group = ""] = key.split("|");
  if (scope) await keepChanges(scope, [{ group, meant: key, change: (copy) => change(copy as Value) }]);
}
