import type { ClinicData } from "../../api/clinic-source.ts";
import type { MxItem } from "../../records/billing.ts";
import type { Id } from "../../records/session.ts";
import { cacheList } from "../device/stored-cache.ts";
import { LEDGER_GROUP } from "../read-policy.ts";
import { workingScope } from "../scope.ts";
import { itemsOf } from "../writes/policy/charges.ts";

/** A record from the lists that this device has, which may be old copies. Null when it is in none. */
export const knownRecord = <T extends { id: Id }>(group: keyof ClinicData, id: Id): Promise<T | null> =>
  known(group, id, (copy) => copy as T[]);

/** The same for a line of a ledger. */
export const knownMxItem = (id: Id): Promise<MxItem | null> => known(LEDGER_GROUP, id, itemsOf);

async function known<T extends { id: Id }>(group: string, id: Id, recordsIn: (copy: unknown) => T[]) {
  const scope = workingScope();
  const copies = scope ? await cacheList(scope, group) : [];
  return copies.flatMap(({ value }) => recordsIn(value)).find((record) => record.id === id) ?? null;
}
