// IndexedDB with promises. Everything has a time limit, so that a device store that doesn't answer cannot hold up a screen.
import { runTask } from "./store-tasks.ts";

const DELETE_TIMEOUT_MS = 4000;

export class IdbOpenBlockedError extends Error {
  constructor(database: string) {
    super(`idb open ${database} blocked by another connection`);
    this.name = "IdbOpenBlockedError";
  }
}

export type Upgrade = (db: IDBDatabase, oldVersion: number, tx: IDBTransaction) => void;
export type Deletion = "deleted" | "error" | "blocked";

export function idbSupported(): boolean {
  try {
    return Boolean(globalThis.indexedDB && globalThis.crypto?.subtle);
  } catch {
    return false;
  }
}

export function req<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error("idb request failed"));
  });
}

/**
 * Runs `work` in one transaction and resolves once its changes are stored. When it fails, nothing is changed. `work` runs again
 * when the page was left meanwhile, so it may do nothing outside the transaction that must happen only once.
 */
export function transact<T>(
  db: IDBDatabase,
  stores: string | readonly string[],
  work: (tx: IDBTransaction) => T | Promise<T>,
  mode: "readwrite" | "readonly" = "readwrite",
): Promise<T> {
  return runTask(db.name, () => {
    const tx = db.transaction(stores, mode);
    const { promise, resolve, reject } = Promise.withResolvers<T>();
    const breakOff = (reason: unknown) => {
      try {
        tx.abort();
        reject(reason);
      } catch {
        // It is storing its changes or has ended: its events tell how.
      }
    };
    const answer = (async () => work(tx))();
    tx.oncomplete = () => resolve(answer);
    tx.onabort = () => reject(tx.error ?? new Error("idb tx aborted"));
    answer.then(mode === "readonly" ? resolve : null, breakOff);
    return { result: promise, breakOff };
  });
}

/** The same for reading only. */
export const read = <T>(
  db: IDBDatabase,
  stores: string | readonly string[],
  work: (tx: IDBTransaction) => Promise<T>,
): Promise<T> => transact(db, stores, work, "readonly");

/** Without `version` it opens the present one. The connection closes when the database is to be deleted or upgraded. */
export function open(name: string, version: number | undefined, upgrade: Upgrade): Promise<IDBDatabase> {
  return runTask(name, () => {
    const { promise, resolve, reject } = Promise.withResolvers<IDBDatabase>();
    let isGivenUp = false;
    const fail = (error: unknown) => {
      isGivenUp = true;
      reject(error);
    };
    const request = indexedDB.open(name, version);
    const breakOff = (reason: unknown) => {
      fail(reason);
      try {
        request.transaction?.abort();
      } catch {
        // The upgrade has ended already.
      }
    };
    request.onupgradeneeded = ({ oldVersion }) => {
      try {
        if (request.transaction) upgrade(request.result, oldVersion, request.transaction);
      } catch (error) {
        breakOff(error);
      }
    };
    request.onsuccess = () => {
      const db = request.result;
      db.onversionchange = () => db.close();
      if (isGivenUp) db.close();
      else resolve(db);
    };
    request.onerror = () => fail(request.error ?? new Error(`idb open ${name} failed`));
    request.onblocked = () => fail(new IdbOpenBlockedError(name));
    return { result: promise, breakOff };
  });
}

/** "blocked" when another connection holds it up; it is then deleted once that one closes. */
export function deleteDatabase(name: string, boundMs = DELETE_TIMEOUT_MS): Promise<Deletion> {
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve("blocked"), boundMs);
    const settle = (result: Deletion) => {
      clearTimeout(timer);
      resolve(result);
    };
    try {
      const request = indexedDB.deleteDatabase(name);
      request.onsuccess = () => settle("deleted");
      request.onerror = () => settle("error");
    } catch {
      settle("error");
    }
  });
}

/** Null where the browser cannot tell. */
export async function listDatabaseNames(): Promise<string[] | null> {
  try {
    const databases = await indexedDB.databases();
    return databases.flatMap(({ name }) => name || []);
  } catch {
    return null;
  }
}
