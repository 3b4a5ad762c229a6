// Changes one record of the public site's content and shows that wherever the record stands. Then it is read again.
import { changesOf } from "../../../data/is-same.ts";
import type { Id } from "../../../data/records/session.ts";
import type { RevisionEntity } from "../../../data/records/site.ts";
import { isRetryable, statusOf } from "../../../data/requests/request-errors.ts";
import { changeSiteRead, noteRevised, readSite } from "./site-reads.ts";

/** Sends changes of one record. Answers it as it is stored, or null. */
export type PatchRecord<Item> = (id: Id, changes: Partial<Item>) => Promise<Item | null>;

/** `path` is that of the list. */
type RecordPlace = { path: string; entity: RevisionEntity; id: Id };
type Changeable<Item> = RecordPlace & { patch: PatchRecord<Item> };

/** Answers what is known of the record now. */
export async function changeRecord<Item extends object>(
  place: Changeable<Item>,
  changes: Partial<Item> & { seen?: unknown },
): Promise<Partial<Item>> {
  const stored = await place.patch(place.id, changes);
  const { seen: _, ...fields } = changes;
  show(place, fields);
  return { ...(fields as Partial<Item>), ...stored };
}

/**
 * For what is changed by one press. If only the answer was lost, it counts as saved: "Try again" would lead to a button
 * that now does the opposite. Answers what is known of the record now.
 */
export async function changeAtOnce<Item extends object>(
  place: Changeable<Item>,
  changes: Partial<Item> & { seen?: unknown },
): Promise<Partial<Item>> {
  try {
    return await changeRecord<Item>(place, changes);
  } catch (error) {
    if (!isRetryable(statusOf(error))) throw error;
    const { seen: _, ...fields } = changes;
    const all = await readSite<(Item & { id: Id })[]>(place.path).catch(() => []);
    const stored = all.find(({ id }) => id === place.id);
    if (!stored || Object.keys(changesOf(stored, fields)).length > 0) throw error;
    show(place, fields);
    return stored;
  }
}

/** Only what was changed: in the rest of the record, the answer to another write may be newer. */
function show({ path, entity, id }: RecordPlace, changes: object): void {
  changeSiteRead<{ id: Id }[]>(path, (all) =>
    all.map((item) => (item.id === id ? { ...item, ...changes } : item)),
  );
  noteRevised(entity);
}
