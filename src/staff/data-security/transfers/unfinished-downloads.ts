// Where this device has archives that are incomplete, so that the app still knows them after it was closed or the power went. They
// are noted in a database: local storage may reach the disk a minute later, and a complete archive would then seem incomplete.
import { open, read, req, transact } from "../../../data/offline/device/indexed-db.ts";
import type { Id } from "../../../data/records/session.ts";

export type Unfinished = {
  /** The export that made the archive. */
  jobId: Id;
  /** The folder that the person chose. The archive's own folder is in it. */
  destDir: string;
  /** The archive's own folder, as the person knows it. */
  directory: string;
};

/** A sign-out deletes the databases that begin with "tvr-". These notes stay until their owner comes back. */
const DATABASE = "tvr.downloads";
const STORE = "unfinished";

async function withDatabase<Answer>(work: (db: IDBDatabase) => Promise<Answer>): Promise<Answer> {
  const db = await open(DATABASE, 1, (upgraded) => {
    upgraded.createObjectStore(STORE, { keyPath: ["owner", "directory"] });
  });
  return work(db).finally(() => db.close());
}

export const noteUnfinished = (owner: string, { jobId, destDir, directory }: Unfinished): Promise<void> =>
  withDatabase((db) =>
    transact(db, STORE, (tx) => void tx.objectStore(STORE).put({ owner, jobId, destDir, directory })),
  );

export const forgetUnfinished = (owner: string, directory: string): Promise<void> =>
  withDatabase((db) => transact(db, STORE, (tx) => void tx.objectStore(STORE).delete([owner, directory])));

export async function readUnfinished(owner: string): Promise<Unfinished[]> {
  const all = await withDatabase((db) => read(db, STORE, (tx) => req(tx.objectStore(STORE).getAll())));
  return all.filter((noted) => noted.owner === owner);
}
