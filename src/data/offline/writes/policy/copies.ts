// How waiting writes read and change the kept copies. A group is a read's method name, and only copies that the
// device already has are changed.
import type { ClinicData } from "../../../api/clinic-source.ts";
import type { Id } from "../../../records/session.ts";
import { cacheGet, cachePatch } from "../../device/stored-cache.ts";
import { PATIENT_READS } from "../../read-policy.ts";
import type { OfflineScope } from "../../scope.ts";
import { listOf } from "./values.ts";

const everyKey = () => true;

type Group = keyof ClinicData;
export type PatientGroup = keyof typeof PATIENT_READS;

export async function readOfPatient(
  scope: OfflineScope,
  group: PatientGroup,
  patientId: Id,
): Promise<unknown> {
  return (await cacheGet(scope, group, PATIENT_READS[group](patientId)))?.value;
}

export async function changeOfPatient(
  scope: OfflineScope,
  group: PatientGroup,
  patientId: Id,
  change: (value: unknown) => unknown,
): Promise<void> {
  await cachePatch(scope, group, PATIENT_READS[group](patientId), change);
}

async function changeAll(
  scope: OfflineScope,
  group: Group,
  change: (value: unknown) => unknown,
): Promise<void> {
  await cachePatch(scope, group, everyKey, change);
}

export const addFirst = (scope: OfflineScope, group: Group, record: unknown) =>
  changeAll(scope, group, (list) => [record, ...listOf(list)]);

/** Changes the record with this id in every list of the group. */
export const changeRecord = <T extends { id: Id }>(
  scope: OfflineScope,
  group: Group,
  id: Id,
  change: (record: T) => T,
) =>
  changeAll(scope, group, (value) => {
    const list = listOf<T>(value);
    if (!list.some((record) => record.id === id)) return list;
    return list.map((record) => (record.id === id ? change(record) : record));
  });

/** The first thing that `find` returns for a copy of the group. The copies are read by a patch that changes nothing. */
export async function findInCopies<T>(
  scope: OfflineScope,
  group: Group,
  find: (value: unknown) => T | undefined,
): Promise<T | undefined> {
  let found: T | undefined;
  await cachePatch(
    scope,
    group,
    () => found === undefined,
    (value) => {
      found = find(value);
      return value;
    },
  );
  return found;
}

export const findRecord = <T extends { id: Id }>(scope: OfflineScope, group: Group, id: Id) =>
  findInCopies(scope, group, (list) => listOf<T>(list).find((record) => record.id === id));
