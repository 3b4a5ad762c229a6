// Lets tests empty the device, look into its databases, and open more tabs on it.
import { onTestFinished } from "vitest";
import { encodeBase64url } from "../../requests/base64url.ts";
import { documentCookies } from "../../requests/cookie-store.ts";
import { dropHeldSession, holdSession } from "../../requests/held-session.ts";
import { sessionFixture } from "../../requests/session-fixture.ts";
import type { QueuedWrite } from "../queued-write.ts";

export const WEEK_MS = 604_800_000;

export const queuedWrite = (label: string): QueuedWrite => ({
  op: "addAnnotation",
  args: [],
  createdAt: 1,
  label,
});

/** Signs an account in. Each call is a session of its own. */
export function signIn(id: string): void {
  const session = sessionFixture(id);
  const claims = encodeBase64url(JSON.stringify({ session_id: crypto.randomUUID() }));
  holdSession(documentCookies, {
    ...session,
    access_token: `header.${claims}.signature`,
    user: { ...session.user, id },
  });
}

export async function clearDevice(): Promise<void> {
  dropHeldSession(documentCookies);
  localStorage.clear();
  for (const name of await databaseNames()) await answerOf(indexedDB.deleteDatabase(name));
  for (const name of await caches.keys()) await caches.delete(name);
}

export const databaseNames = async () =>
  (await indexedDB.databases()).flatMap(({ name }) => name ?? []).sort();

/** A connection that stays open when the database is to be deleted or upgraded. */
export const openStubbornly = (name: string, version?: number) => answerOf(indexedDB.open(name, version));

export async function rowsOf(db: IDBDatabase): Promise<Record<string, unknown>[]> {
  const rows = [...db.objectStoreNames].map((store) =>
    answerOf(db.transaction(store).objectStore(store).getAll()),
  );
  return (await Promise.all(rows)).flat();
}

function answerOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

/** Another connection has a transaction that goes on until `goOn` is called. All others wait for it. */
export async function holdUpStore(name: string) {
  const db = await openStubbornly(name);
  const [first = "", ...others] = db.objectStoreNames;
  const store = db.transaction([first, ...others], "readwrite").objectStore(first);
  let isOver = false;
  const ask = () => {
    if (isOver) db.close();
    else store.count().onsuccess = ask;
  };
  ask();
  const goOn = () => {
    isOver = true;
  };
  onTestFinished(goOn);
  return goOn;
}

/** The browser keeps the page as it is while somebody is on others. The test's page isn't frozen. */
export const leavePage = () => dispatchEvent(new PageTransitionEvent("pagehide", { persisted: true }));
export const comeBack = () => dispatchEvent(new PageTransitionEvent("pageshow", { persisted: true }));

/** Holds up the page's next sealing or opening of a value, or making of a key, until `goOn` is called. */
export function delayNext(page: Window & typeof globalThis, method: "encrypt" | "decrypt" | "importKey") {
  const { subtle } = page.crypto;
  const reached = Promise.withResolvers<void>();
  const released = Promise.withResolvers<void>();
  Object.defineProperty(subtle, method, {
    configurable: true,
    async value(...args: unknown[]) {
      Reflect.deleteProperty(subtle, method);
      reached.resolve();
      await released.promise;
      return Reflect.apply(subtle[method], subtle, args);
    },
  });
  return { reached: reached.promise, goOn: released.resolve };
}

const FILES = {
  cache: "data/offline/device/stored-cache.ts",
  queue: "data/offline/device/stored-queue.ts",
  scope: "data/offline/scope.ts",
  keys: "data/offline/device/device-key.ts",
};
type Modules = {
  cache: typeof import("./stored-cache.ts");
  queue: typeof import("./stored-queue.ts");
  scope: typeof import("../scope.ts");
  keys: typeof import("./device-key.ts");
};
export type Tab = Modules & {
  window: Window & typeof globalThis;
  /** A module of that page. `file`: below `src`. */
  load<Module>(file: string): Promise<Module>;
  close(): void;
};

/** Another page on the same device, with its own modules and the test's clock. */
export async function openTab(): Promise<Tab> {
  const frame = document.createElement("iframe");
  document.body.append(frame);
  const window = frame.contentWindow as Tab["window"];
  Object.defineProperty(window, "Date", { get: () => Date });
  // By the address that modules have for each other. By another one the page would load them twice.
  const load: Tab["load"] = (file) => window.eval(`import("${location.origin}/src/${file}")`);
  const modules = await Promise.all(
    Object.entries(FILES).map(async ([name, file]) => [name, await load(file)]),
  );
  return { ...Object.fromEntries(modules), window, load, close: () => frame.remove() };
}
