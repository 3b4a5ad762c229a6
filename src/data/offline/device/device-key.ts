// The keys that seal the clinic's data on this device, one for each scope. No code can read a key's bytes. After a week
// a new key takes over. Its record keeps the former ones until everything that waits is sealed anew.
import { listDatabaseNames, open, read, req, transact } from "./indexed-db.ts";

const WEEK_MS = 604_800_000;
export const KEY_DATABASE = "tvr-keys";

type KeyRecord = {
  scope: string;
  /** Tells this key from those before and after it. */
  id: string;
  key: CryptoKey;
  createdAt: number;
  expiresAt: number;
  /** Earlier keys under which something may still be sealed. */
  former: CryptoKey[];
};

export type ScopeKey = Pick<KeyRecord, "id" | "key" | "former"> & {
  /** Made by this call. */
  fresh: boolean;
};

export async function deriveStoreKey(scope: string): Promise<CryptoKey> {
  const material = crypto.getRandomValues(new Uint8Array(32));
  const salt = crypto.getRandomValues(new Uint8Array(16));
  try {
    const source = await crypto.subtle.importKey("raw", material, "HKDF", false, ["deriveKey"]);
    return await crypto.subtle.deriveKey(
      { name: "HKDF", hash: "SHA-256", salt, info: new TextEncoder().encode(scope) },
      source,
      { name: "AES-GCM", length: 256 },
      false,
      ["encrypt", "decrypt"],
    );
  } finally {
    material.fill(0);
    salt.fill(0);
  }
}

/** The scope's key; a new one when there is none or it has expired. However many tabs ask at once, all get the same. */
export function loadScopeKey(scope: string): Promise<ScopeKey> {
  return withKeys(async (db) => {
    const held = await read(db, "keys", (tx) => readRecord(tx, scope));
    if (held && isValid(held)) return { ...held, fresh: false };

    const key = await deriveStoreKey(scope);
    return transact(db, "keys", async (tx) => {
      const latest = await readRecord(tx, scope);
      if (latest && isValid(latest)) return { ...latest, fresh: false };
      const createdAt = Date.now();
      const record: KeyRecord = {
        scope,
        id: crypto.randomUUID(),
        key,
        createdAt,
        expiresAt: createdAt + WEEK_MS,
        former: latest ? [latest.key, ...latest.former] : [],
      };
      tx.objectStore("keys").put(record);
      return { ...record, fresh: true };
    });
  });
}

/** To be called once nothing is sealed under the former keys any more. */
export function dropFormerKeys(scope: string, id: string): Promise<void> {
  return withKeys((db) =>
    transact(db, "keys", async (tx) => {
      const record = await readRecord(tx, scope);
      if (record?.id === id) tx.objectStore("keys").put({ ...record, former: [] });
    }),
  );
}

/** The scope's next connection gets a new key. */
export function expireKey(scope: string): Promise<void> {
  return withKeys((db) =>
    transact(db, "keys", async (tx) => {
      const record = await readRecord(tx, scope);
      if (record) tx.objectStore("keys").put({ ...record, expiresAt: 0 });
    }),
  );
}

/** The scope strings of all keys. */
export async function scopesWithKeys(): Promise<string[]> {
  const databases = await listDatabaseNames();
  if (databases && !databases.includes(KEY_DATABASE)) return []; // it would be made here
  return withKeys((db) =>
    read(db, "keys", (tx) => req(tx.objectStore("keys").getAllKeys() as IDBRequest<string[]>)),
  );
}

/** Deletes the keys of all scopes except those that `stays` accepts, and returns how many are left. */
export function deleteKeys(stays: (scope: string) => boolean): Promise<number> {
  return withKeys((db) =>
    transact(db, "keys", async (tx) => {
      const keys = tx.objectStore("keys");
      const scopes = await req(keys.getAllKeys());
      const leaving = scopes.filter((scope) => !stays(String(scope)));
      for (const scope of leaving) keys.delete(scope);
      return scopes.length - leaving.length;
    }),
  );
}

const readRecord = (tx: IDBTransaction, scope: string) =>
  req<KeyRecord | undefined>(tx.objectStore("keys").get(scope));

const isValid = (record: KeyRecord) => record.expiresAt > Date.now();

async function withKeys<T>(work: (db: IDBDatabase) => Promise<T>): Promise<T> {
  const db = await open(KEY_DATABASE, 1, (made) => made.createObjectStore("keys", { keyPath: "scope" }));
  try {
    return await work(db);
  } finally {
    db.close();
  }
}
