// IndexedDB with promises. Opening and deleting have time limits, so that a device store that doesn't answer cannot
// hold up a screen.
import { STORE_OPEN_LIMIT_MS } from "../../settings.ts";

export const IDB_OPEN_TIMEOUT_MS = STORE_OPEN_LIMIT_MS;
const DELETE_TIMEOUT_MS = 4000;

export class IdbOpenTimeoutError extends Error {
  constructor(database: string) {
    super(`idb open ${database} did not answer within ${IDB_OPEN_TIMEOUT_MS}ms`);
    this.name = "IdbOpenTimeoutError";
  }
}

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

export function done(tx: IDBTransaction): Promise<void> {
  return new Promise((resolve, reject) => {
    tx.oncomplete = () => resolve();
    tx.onerror = () => reject(tx.error ?? new Error("idb tx failed"));
    tx.onabort = () => reject(tx.error ?? new Error("idb tx aborted"));
  });
}

/** Runs `work` in one transaction and resolves once its changes are stored. When it fails, nothing is changed. */
export async function transact<T>(
  db: IDBDatabase,
  stores: string | readonly string[],
  work: (tx: IDBTransaction) => T | Promise<T>,
): Promise<T> {
  const tx = db.transaction(stores, "readwrite");
  const stored = done(tx);
  // It may fail before it is awaited below.
  stored.catch(() => {});
  try {
    const result = await work(tx);
    await stored;
    return result;
  } catch (error) {
    try {
      tx.abort();
    } catch {
      // the transaction has ended already
    }
    throw error;
  }
}

/** Without `version` it opens the present one. The connection closes when the database is to be deleted or upgraded. */
export function open(
  name: string,
  version: number | undefined,
  upgrade: Upgrade,
  boundMs = IDB_OPEN_TIMEOUT_MS,
): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    let isSettled = false;
    const fail = (error: unknown) => {
      isSettled = true;
      clearTimeout(timer);
      reject(error);
    };
    const timer = setTimeout(() => fail(new IdbOpenTimeoutError(name)), boundMs);
    try {
      const request = indexedDB.open(name, version);
      request.onupgradeneeded = ({ oldVersion }) => {
        try {
          if (request.transaction) upgrade(request.result, oldVersion, request.transaction);
        } catch (error) {
          request.transaction?.abort();
          fail(error);
        }
      };
      request.onsuccess = () => {
        const db = request.result;
        db.onversionchange = () => db.close();
        if (isSettled) return db.close();
        isSettled = true;
        clearTimeout(timer);
        resolve(db);
      };
      request.onerror = () => fail(request.error ?? new Error(`idb open ${name} failed`));
      request.onblocked = () => fail(new IdbOpenBlockedError(name));
    } catch (error) {
      fail(error);
    }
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
