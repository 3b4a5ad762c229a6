// What staff have deleted, or taken back from a patient's portal, isn't shared when an archive brings it back. A restore may
// have removed the record meanwhile, so it is noted apart from it. On a new machine nothing is noted, and all comes back as it was.
import type { Platform } from "../../core/platform.ts";
import type { Store } from "../../core/store.ts";

/** Tables of which patients see some records, with the column that says which. */
export const SHARING: Record<string, string> = {
  media: "sharedToPatient",
  progressImages: "sharedToPatient",
  mediaMarks: "sharedToPatient",
  advice: "shareToPatient",
  regimens: "shareToPatient",
};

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
    for (const [table, isShared] of Object.entries(SHARING)) {
      const isSeen = (row: string) => `(${row}.${isShared} and ${row}.archivedAt is null)`;
      // An earlier version noted nothing.
      if (!isNoted) store.run(`insert into takenBack select id from ${table} where not ${isSeen(table)}`);
      const changed = `after update of ${isShared}, archivedAt on ${table}`;
      store.exec(`
        create temp trigger ${table}Shown ${changed} when ${isSeen("new")} begin
          delete from takenBack where recordId = new.id;
        end;
        create temp trigger ${table}TakenBack ${changed} when ${isSeen("old")} and not ${isSeen("new")} begin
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
  for (const [table, isShared] of Object.entries(SHARING)) {
    store.run(
      `update ${table} set ${isShared} = false
       where clinicId = ? and ${isShared} and id in (select recordId from takenBack)`,
      clinicId,
    );
  }
}
