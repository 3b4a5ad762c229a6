// What staff have deleted, or taken back from a patient's portal, isn't shared when an archive brings it back, and whoever was
// shut out of the portal stays out. A restore may have removed the record meanwhile, so it is noted apart from it. On a new
// machine nothing is noted, and all comes back as it was.
import type { Platform } from "../../core/platform.ts";
import type { Store } from "../../core/store.ts";

type Switch = { column: string; on: string; off: string };

const sharedBy = (column: string): Switch => ({ column, on: "true", off: "false" });

/** What opens records to patients, by the table. The values are written as SQL. */
export const SHARING: Record<string, Switch> = {
  media: sharedBy("sharedToPatient"),
  progressImages: sharedBy("sharedToPatient"),
  mediaMarks: sharedBy("sharedToPatient"),
  advice: sharedBy("shareToPatient"),
  regimens: sharedBy("shareToPatient"),
  portalUsers: { column: "status", on: "'active'", off: "'suspended'" },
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
    for (const [table, { column, on }] of Object.entries(SHARING)) {
      const isSeen = (row: string) => `(${row}.${column} = ${on} and ${row}.archivedAt is null)`;
      // An earlier version noted nothing.
      if (!isNoted) store.run(`insert into takenBack select id from ${table} where not ${isSeen(table)}`);
      const changed = `after update of ${column}, archivedAt on ${table}`;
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
  for (const [table, { column, on, off }] of Object.entries(SHARING)) {
    store.run(
      `update ${table} set ${column} = ${off}
       where clinicId = ? and ${column} = ${on} and id in (select recordId from takenBack)`,
      clinicId,
    );
  }
}
