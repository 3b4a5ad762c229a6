// Gives access to a scope's database: one connection, opened at the first use and shared by all operations of the page.
// When the device store does not answer, or refuses, it is not used for a while, so that it doesn't hold up every read.
import { STORE_OPEN_LIMIT_MS } from "../../settings.ts";
import { isOver, type OfflineScope, scopeString, stayOf } from "../scope.ts";
import { setStoreBlocked } from "../sync-status.ts";
import { IdbOpenBlockedError, idbSupported, open, read, req, transact } from "./indexed-db.ts";
import { readKeyMark, settleKey } from "./key-renewal.ts";
import { type StoreName, upgradeOfflineStore } from "./schema.ts";
import { IdbTimeoutError } from "./store-tasks.ts";

const REPROBE_MS = 300_000;
const SLOW_OPEN_MS = 1000;
const TRIES = 3;

type ScopedStore = {
  db: IDBDatabase;
  key: CryptoKey;
  keyId: string;
};

/** What an operation works with. */
export type StoreAccess = {
  key: CryptoKey;
  read<T>(name: StoreName, work: (store: IDBObjectStore) => IDBRequest<T>): Promise<T>;
  /** Resolves once the changes are stored. Seal values before, because a transaction does not wait for that. */
  write<T>(names: StoreName[], work: (tx: IDBTransaction) => T | Promise<T>): Promise<T>;
};

/** The scope's key was renewed by another tab. */
class KeyMovedError extends Error {}

/** By scope string. A page has one scope, but operations of the scope before it may still be running. */
const connections = new Map<string, ScopedStore>();
/** By stay: what was still opening at a sign-out fails, but not for the same person when they are back. */
const opening = new Map<string, Promise<ScopedStore | null>>();
/** Set while the device store is not used, because it failed. */
let latch: { since: number; isDue: boolean } | null = null;
let isWatchingPage = false;

/**
 * Runs one operation on the scope's database. It never fails. It returns `otherwise` when the device store is missing,
 * not used or fails, and when somebody has signed out since the scope was taken.
 */
export async function inStore<T>(
  scope: OfflineScope,
  otherwise: T,
  work: (store: StoreAccess) => Promise<T>,
): Promise<T> {
  const name = scopeString(scope);
  for (let tries = 0; tries < TRIES && !isOver(scope); tries += 1) {
    const store = await openScopedStore(scope);
    if (!store || isOver(scope)) break;
    try {
      return await work(accessTo(store));
    } catch (error) {
      const isTimeout = error instanceof IdbTimeoutError;
      // Of all that waited, the first tells.
      if (isTimeout && connections.get(name) === store) leaveAlone(scope, error);
      if (isTimeout || hasMoved(error)) dropConnection(name, store);
      if (!hasMoved(error)) break;
    }
  }
  return otherwise;
}

function accessTo({ db, key, keyId }: ScopedStore): StoreAccess {
  const check = (named: string | undefined) => {
    if (named !== keyId) throw new KeyMovedError();
  };
  return {
    key,
    read: (name, work) =>
      read(db, [name, "meta"], async (tx) => {
        const [named, result] = await Promise.all([readKeyMark(tx), req(work(tx.objectStore(name)))]);
        check(named);
        return result;
      }),
    write: (names, work) =>
      transact(db, [...names, "meta"], async (tx) => {
        check(await readKeyMark(tx));
        return work(tx);
      }),
  };
}

/** Another tab has renewed the key or closed the database. Nothing was changed, so a new connection can try again. */
const hasMoved = (error: unknown) =>
  error instanceof KeyMovedError || (error instanceof DOMException && error.name === "InvalidStateError");

export async function openScopedStore(scope: OfflineScope): Promise<ScopedStore | null> {
  if (!idbSupported()) return null;
  watchPage();
  const name = scopeString(scope);
  const connection = connections.get(name);
  if (connection) return connection;
  // `abs`, so that a clock that was set back does not prolong the wait
  const isLeftAlone = latch && !latch.isDue && Math.abs(Date.now() - latch.since) < REPROBE_MS;
  const stay = stayOf(scope);
  if (!opening.has(stay) && isLeftAlone) return null;

  const store = opening.get(stay) ?? probeScopedStore(scope, name).finally(() => opening.delete(stay));
  opening.set(stay, store);
  return store;
}

async function probeScopedStore(scope: OfflineScope, name: string): Promise<ScopedStore | null> {
  if (latch) latch.isDue = false;
  const start = Date.now();
  const waited = () => `${Date.now() - start}ms`;
  try {
    const store = await connect(scope, name);
    connections.set(name, store);
    if (latch) {
      latch = null;
      setStoreBlocked(null);
      console.warn(
        `[offline] the device store answered again (open waited ${waited()}) — the cache and the write queue are back for this session`,
      );
    } else if (Date.now() - start > SLOW_OPEN_MS) {
      console.warn(`[offline] device store open waited ${waited()} (bound ${STORE_OPEN_LIMIT_MS}ms)`);
    }
    return store;
  } catch (error) {
    if (isOver(scope)) return null;
    if (error instanceof IdbOpenBlockedError) {
      console.warn(
        `[offline] the device store open was blocked by another connection (after ${waited()}) — not latched; the next read re-opens`,
        error.message,
      );
    } else {
      leaveAlone(scope, error);
    }
    return null;
  }
}

function leaveAlone(scope: OfflineScope, error: unknown): void {
  const { name = "error", message = "" } = error as Partial<Error>;
  const isTimeout = error instanceof IdbTimeoutError;
  latch = { since: Date.now(), isDue: false };
  setTimeout(tryAgain, REPROBE_MS, scope);
  setStoreBlocked(isTimeout ? "timeout" : "refused");
  const what = isTimeout ? `did not answer within ${STORE_OPEN_LIMIT_MS}ms` : `refused to open (${name})`;
  console.error(
    `[offline] the device store ${what} — reads bypass the cache and writes go straight to the network; a write the network cannot take is REFUSED, never queued; re-probe in 5 min or when the app next comes to the front`,
    message,
  );
}

/** Nobody may need the store meanwhile, but the page has promised it. */
function tryAgain(scope: OfflineScope): void {
  if (!latch) return;
  latch.isDue = true;
  void inStore(scope, null, async () => null);
}

async function connect(scope: OfflineScope, name: string): Promise<ScopedStore> {
  // What a page was doing when it was left would bring database and key back.
  const check = () => {
    if (isOver(scope)) throw new Error("signed out meanwhile");
  };
  const db = await open(scope.db, 1, (made, version) => {
    check();
    upgradeOfflineStore(made, version);
  });
  try {
    check();
    const { id, key } = await settleKey(db, name);
    check();
    return { db, key, keyId: id };
  } catch (error) {
    db.close();
    throw hasMoved(error) ? new IdbOpenBlockedError(scope.db) : error;
  }
}

/** True while the device store is not used, because it failed. */
export function isStoreUnavailable(): boolean {
  return latch !== null;
}

export function closeConnection(): void {
  for (const name of connections.keys()) dropConnection(name);
  latch = null;
  setStoreBlocked(null);
}

/** For the wipe: a connection that is still being opened could bring back what is deleted. */
export async function closePendingOpen(): Promise<void> {
  while (opening.size) await Promise.all(opening.values());
  closeConnection();
}

/** Does nothing when the scope has another connection than `store` by now. */
function dropConnection(name: string, store = connections.get(name)): void {
  store?.db.close();
  if (connections.get(name) === store) connections.delete(name);
}

/** A device store that failed is tried again once the page comes to the front. */
function watchPage(): void {
  if (isWatchingPage) return;
  isWatchingPage = true;
  document.addEventListener("visibilitychange", () => {
    if (latch && document.visibilityState === "visible") latch.isDue = true;
  });
}
