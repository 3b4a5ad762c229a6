import type { ClinicData } from "../../api/clinic-source.ts";
import type { Id } from "../../records/session.ts";
import { cacheList } from "../device/stored-cache.ts";
import { workingScope } from "../scope.ts";

/** A record from the lists that this device has, which may be old copies. Null when it is in none. */
export async function knownRecord<T extends { id: Id }>(group: keyof ClinicData, id: Id): Promise<T | null> {
  const scope = workingScope();
  const copies = scope ? await cacheList(scope, group) : [];
  return copies.flatMap(({ value }) => value as T[]).find((record) => record.id === id) ?? null;
}
