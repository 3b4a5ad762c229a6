// What staff have deleted, or taken back from a patient's portal, isn't shared when an archive brings it back, and whoever was
// shut out of the portal stays out. A restore may have removed the record meanwhile, so it is noted apart from it. On a new
// machine nothing is noted, and all comes back as it was.
import type { Platform } from "../../core/platform.ts";
import type { Store } from "../../core/store.ts";

type Sharing = {
  /** Patients see the record where these columns have these values, written as SQL. */
  seen: Record<string, string>;
  /** The change that hides it again, as SQL. */
  hide: string;
};

/** What patients see or use only as long as staff let them, by the table. */
export const SHARING: Record<string, Sharing> = {
  media: { seen: { sharedToPatient: "true" }, hide: "sharedToPatient = false" },
  progressImages: { seen: { sharedToPatient: "true" }, hide: "sharedToPatient = false" },
  mediaMarks: { seen: { sharedToPatient: "true" }, hide: "sharedToPatient = false" },
  advice: { seen: { shareToPatient: "true" }, hide: "shareToPatient = false" },
  regimens: { seen: { shareToPatient: "true", status: "'active'" }, hide: "shareToPatient = false" },
  portalUsers: { seen: { status: "'active'" }, hide: "status = 'suspended'" },
};

/** `row` is a table, or what a trigger calls its row. */
function isSeen(row: string, { seen }: Sharing): string {
  const conditions = Object.entries(seen).map(([column, value]) => `${row}.${column} = ${value}`);
  return `(${[...conditions, `${row}.archivedAt is null`].join(" and ")})`;
}

/** What belongs to a deleted photo isn't deleted itself. `deleted` is a condition on its `mediaId`. */
const noteOfPhoto = (deleted: string) => `
  insert or ignore into takenBack select id from progressImages where mediaId ${deleted};
  insert or ignore into takenBack select id from mediaMarks where mediaId ${deleted};`;

/** Triggers do it, so code that shares or deletes need not think of it. They don't see what a restore writes anew. */
export function noteTakenBack(store: Store): void {
  if (store.isReadOnly) return;
  store.transaction(() => {
    const isNoted = store.get("select 1 from sqlite_schema where name = 'takenBack'");
    store.exec("create table if not exists takenBack (recordId text primary key) without rowid");
    for (const [table, sharing] of Object.entries(SHARING)) {
      const [wasSeen, isSeenNow] = [isSeen("old", sharing), isSeen("new", sharing)];
      // An earlier version noted nothing.
      if (!isNoted)
        store.run(
          `insert or ignore into takenBack select id from ${table} where not ${isSeen(table, sharing)}`,
        );
      const changed = `after update of ${Object.keys(sharing.seen).join(", ")}, archivedAt on ${table}`;
      store.exec(`
        create temp trigger ${table}Shown ${changed} when ${isSeenNow} begin
          delete from takenBack where recordId = new.id;
        end;
        create temp trigger ${table}TakenBack ${changed} when ${wasSeen} and not ${isSeenNow} begin
          insert or ignore into takenBack values (new.id);
        end;
      `);
    }
    if (!isNoted) store.exec(noteOfPhoto("in (select id from media where archivedAt is not null)"));
    store.exec(`
      create temp trigger photoDeleted after update of archivedAt on media when new.archivedAt is not null begin
        ${noteOfPhoto("= new.id")}
      end;
    `);
  });
}

/** After the records of a restore are back. */
export function hideTakenBack({ store }: Platform, clinicId: string): void {
  for (const [table, sharing] of Object.entries(SHARING)) {
    store.run(
      `update ${table} set ${sharing.hide}
       where clinicId = ? and ${isSeen(table, sharing)} and id in (select recordId from takenBack)`,
      clinicId,
    );
  }
}
