// What a sign-out deletes on this device: everything of the person who leaves, and the copies of everybody else. Writes
// that other people have not sent yet stay, sealed, until they return. So do those of the person who leaves when nobody
// can tell whether there are any, or when their session ended without a sign-out.
import { deviceStorage } from "../../device-storage.ts";
import { signedInPerson } from "../../requests/held-session.ts";
import { askToLeave } from "../../requests/leave-clinic.ts";
import {
  databaseOf,
  forgetScope,
  isNewSession,
  leavingScope,
  noteSession,
  type OfflineScope,
  readDatabaseNames,
  readScope,
  writeDatabaseNames,
} from "../scope.ts";
import { oneAfterAnother } from "../writes/in-turn.ts";
import { deleteKeys, expireKey, KEY_DATABASE, scopesWithKeys } from "./device-key.ts";
import {
  type Deletion,
  deleteDatabase,
  idbSupported,
  listDatabaseNames,
  open,
  read,
  req,
  transact,
} from "./indexed-db.ts";
import { settleKey } from "./key-renewal.ts";
import { upgradeOfflineStore } from "./schema.ts";
import { closeConnection, closePendingOpen } from "./scoped-store.ts";
import { noteUnsent } from "./unsent-note.ts";

export type WipeReport = {
  keys: "skipped" | "kept" | Deletion;
  databases: { name: string; result: "kept" | Deletion }[];
};

/** Databases that didn't open during a sign-out. Their copies are deleted later. */
const UNWIPED_KEY = "tvr.offline.unwiped";

/** A sign-out and the end of a session, at the same moment, would take each other's databases for broken. */
const inTurn = <Result>(wipe: () => Promise<Result>) => oneAfterAnother("wipe", wipe);

export async function wipeOfflineStore(keepsUnsent = false): Promise<WipeReport> {
  if (!idbSupported()) return { keys: "skipped", databases: [] };
  const leaving = keepsUnsent ? undefined : leavingScope()?.db;
  const recorded = [...readDatabaseNames(), readScope()?.db].filter((name) => name !== undefined);
  forgetScope();
  closeConnection();
  return inTurn(() => deleteAll(leaving, recorded));
}

/**
 * Whether somebody has signed in since the sign-out and works with this database. A wipe may last that long: whoever leaves its
 * page and comes back finds it going on.
 */
const isInUse = (name: string) => readScope()?.db === name;

async function deleteAll(leaving: string | undefined, recorded: string[]): Promise<WipeReport> {
  // The key of the person who leaves is deleted first: whatever happens next, nothing of theirs can be read.
  await deleteKeys((scope) => databaseOf(scope) !== leaving || isInUse(databaseOf(scope))).catch(() => {});
  await closePendingOpen();

  const listed = ((await listDatabaseNames()) ?? []).filter(
    (name) => name.startsWith("tvr-") && name !== KEY_DATABASE,
  );
  const names = [...new Set([...recorded, ...listed])];
  const databases = await Promise.all(
    names.map(async (name) => ({ name, state: await emptyDatabase(name, name === leaving, isInUse) })),
  );
  const staying = databases.filter(({ state }) => state !== "emptied").map(({ name }) => name);
  writeDatabaseNames(staying);
  noteUnwiped(databases.filter(({ state }) => state === "error").map(({ name }) => name));
  const keys = await wipeKeys(staying);
  return {
    keys,
    databases: await Promise.all(
      databases.map(async ({ name, state }) => ({
        name,
        result: state !== "emptied" ? state : isInUse(name) ? "kept" : await deleteDatabase(name),
      })),
    ),
  };
}

/**
 * For a device that holds no session any more: the clinic has ended it, or it ran out. Deletes everybody's copies and the keys
 * that sealed them. What is unsent stays under a new key, also what an open page still adds meanwhile. Does nothing while
 * somebody is signed in.
 */
export function wipeEndedSession(): Promise<void> {
  // Many requests find out at the same time.
  wiping ??= inTurn(wipeForNobody).finally(() => {
    wiping = null;
  });
  return wiping;
}

let wiping: Promise<void> | null = null;

async function wipeForNobody(): Promise<void> {
  if (!idbSupported() || signedInPerson()) return;
  if (isNewSession()) void askToLeave().then(noteSession, () => {}); // without a network, the next time
  const failed: string[] = [];
  const deletions = (await scopesWithKeys()).map((scope) =>
    deleteCopies(scope).catch(() => failed.push(databaseOf(scope))),
  );
  await Promise.all(deletions);
  if (failed.length) noteUnwiped(failed);
}

async function deleteCopies(scope: string): Promise<void> {
  const db = await open(databaseOf(scope), 1, upgradeOfflineStore);
  try {
    const count = await read(db, "cache", (tx) => req(tx.objectStore("cache").count()));
    if (count === 0 || signedInPerson()) return;
    await expireKey(scope);
    await transact(db, "cache", (tx) => void tx.objectStore("cache").clear());
    await settleKey(db, scope);
  } finally {
    db.close();
  }
}

/** Deletes what was never sent of somebody who can't sign in again. */
export async function dropUnsent({ db }: OfflineScope): Promise<void> {
  await emptyDatabase(db, true);
  await deleteKeys((scope) => databaseOf(scope) !== db);
}

/** Deletes the copies that a sign-out had to leave behind, except those of the person who is here now. */
export async function finishWipe(present: string): Promise<void> {
  const names = deviceStorage.read(UNWIPED_KEY)?.split(" ") ?? [];
  if (names.length === 0) return;
  const others = names.filter((name) => name !== present);
  const states = await Promise.all(others.map((name) => emptyDatabase(name, false)));
  noteUnwiped(others.filter((_name, at) => states[at] === "error"));
}

function noteUnwiped(names: string[]): void {
  if (names.length) deviceStorage.write(UNWIPED_KEY, names.join(" "));
  else deviceStorage.remove(UNWIPED_KEY);
}

/** Deletes the rows before the database, because another page may hold up the database's deletion for long. */
async function emptyDatabase(
  name: string,
  isLeaving: boolean,
  mustStay = (_name: string) => false,
): Promise<"emptied" | "kept" | "error"> {
  try {
    const db = await open(name, undefined, upgradeOfflineStore);
    try {
      const stores = [...db.objectStoreNames];
      if (!stores.length) return "emptied";
      return await transact(db, stores, async (tx) => {
        if (mustStay(name)) return "kept";
        const waiting = stores.filter((store) => store === "queue" || store === "attention");
        const counts = await Promise.all(waiting.map((store) => req(tx.objectStore(store).count())));
        const stays = !isLeaving && counts.some(Boolean);
        for (const store of stores) if (!stays || store === "cache") tx.objectStore(store).clear();
        if (!stays) noteUnsent(name, false);
        return stays ? "kept" : "emptied";
      });
    } finally {
      db.close();
    }
  } catch {
    if (!isLeaving) return "error"; // unsent writes may lie in it
    noteUnsent(name, false);
    return "emptied";
  }
}

async function wipeKeys(staying: string[]): Promise<WipeReport["keys"]> {
  try {
    const left = await deleteKeys((scope) => [...staying, readScope()?.db].includes(databaseOf(scope)));
    return left || readScope() ? "kept" : await deleteDatabase(KEY_DATABASE);
  } catch {
    return staying.length || readScope() ? "error" : deleteDatabase(KEY_DATABASE);
  }
}
