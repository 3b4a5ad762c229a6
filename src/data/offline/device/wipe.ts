// What a sign-out deletes on this device: everything of the person who leaves, and the copies of everybody else. Writes
// that other people have not sent yet stay, sealed, until they return.
import {
  databaseOf,
  forgetScope,
  leavingScope,
  readDatabaseNames,
  readScope,
  writeDatabaseNames,
} from "../scope.ts";
import { deleteKeys, KEY_DATABASE } from "./device-key.ts";
import {
  type Deletion,
  deleteDatabase,
  idbSupported,
  listDatabaseNames,
  open,
  req,
  transact,
} from "./indexed-db.ts";
import { upgradeOfflineStore } from "./schema.ts";
import { closeConnection, closePendingOpen } from "./scoped-store.ts";

export type WipeReport = {
  keys: "skipped" | "kept" | Deletion;
  databases: { name: string; result: "kept" | Deletion }[];
};

export async function wipeOfflineStore(): Promise<WipeReport> {
  if (!idbSupported()) return { keys: "skipped", databases: [] };
  const leaving = leavingScope()?.db;
  const recorded = [...readDatabaseNames(), readScope()?.db].filter((name) => name !== undefined);
  forgetScope();
  closeConnection();

  // The key of the person who leaves is deleted first: whatever happens next, nothing of theirs can be read.
  await deleteKeys((scope) => databaseOf(scope) !== leaving).catch(() => {});
  await closePendingOpen();

  const listed = ((await listDatabaseNames()) ?? []).filter(
    (name) => name.startsWith("tvr-") && name !== KEY_DATABASE,
  );
  const names = [...new Set([...recorded, ...listed])];
  const databases = await Promise.all(
    names.map(async (name) => ({ name, state: await emptyDatabase(name, name === leaving) })),
  );
  const staying = databases.filter(({ state }) => state !== "emptied").map(({ name }) => name);
  writeDatabaseNames(staying);
  const keys = await wipeKeys(staying);
  return {
    keys,
    databases: await Promise.all(
      databases.map(async ({ name, state }) => ({
        name,
        result: state === "emptied" ? await deleteDatabase(name) : state,
      })),
    ),
  };
}

/** Deletes the rows before the database, because another page may hold up the database's deletion for long. */
async function emptyDatabase(name: string, isLeaving: boolean): Promise<"emptied" | "kept" | "error"> {
  try {
    const db = await open(name, undefined, upgradeOfflineStore);
    try {
      const stores = [...db.objectStoreNames];
      if (!stores.length) return "emptied";
      return await transact(db, stores, async (tx) => {
        const waiting = stores.filter((store) => store === "queue" || store === "attention");
        const counts = await Promise.all(waiting.map((store) => req(tx.objectStore(store).count())));
        const stays = !isLeaving && counts.some(Boolean);
        for (const store of stores) if (!stays || store === "cache") tx.objectStore(store).clear();
        return stays ? "kept" : "emptied";
      });
    } finally {
      db.close();
    }
  } catch {
    // Somebody else's writes may wait in it.
    return isLeaving ? "emptied" : "error";
  }
}

async function wipeKeys(staying: string[]): Promise<WipeReport["keys"]> {
  try {
    const left = await deleteKeys((scope) => staying.includes(databaseOf(scope)));
    return left ? "kept" : await deleteDatabase(KEY_DATABASE);
  } catch {
    return staying.length ? "error" : deleteDatabase(KEY_DATABASE);
  }
}
