// The order of a patient's photos and files, counted from 1 in the column `sortOrder`.
import type { Platform } from "../../core/platform.ts";

type Table = "media" | "progressImages";

export function nextPlace(
  { store }: Platform,
  table: Table,
  group: "patientId" | "albumId",
  id: string,
): number {
  const last = store.get<{ place: number | null }>(
    `select max(sortOrder) as place from ${table} where ${group} = ?`,
    id,
  );
  return (last?.place ?? 0) + 1;
}

/**
 * `present` are all records of the group in their order. Those in `wanted` swap places among themselves, and all others
 * stay where they are. Ids of records that were removed meanwhile are ignored.
 */
export function changeOrder(
  { store }: Platform,
  table: Table,
  present: { id: string }[],
  wanted: string[],
): { ok: true } {
  const ids = new Set(present.map(({ id }) => id));
  const moved = new Set(wanted.filter((id) => ids.has(id)));
  const inNewOrder = [...moved];
  for (const [index, { id }] of present.entries()) {
    const here = (moved.has(id) && inNewOrder.shift()) || id;
    store.update(table, here, { sortOrder: index + 1 });
  }
  return { ok: true };
}
