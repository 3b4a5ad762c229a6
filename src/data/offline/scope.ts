// Whose copies and waiting writes this page may use. A scope is one clinic as one member of staff sees it. The device
// remembers the last one, but other people may use the same browser. So a scope only counts while its own person is
// signed in and, as long as the server can be asked, only after the server has named it to this page.
import { deviceStorage, readStoredObject, writeStoredObject } from "../device-storage.ts";
import type { Id, StaffSession } from "../records/session.ts";
import { isPageOfOther, isVisit } from "../requests/clinic-of-page.ts";
import { documentCookies } from "../requests/cookie-store.ts";
import { heldSessionId, readHeldSession } from "../requests/held-session.ts";

export type OfflineScope = {
  clinicId: Id;
  /** The staff member in whose seat the person works. */
  userId: Id;
  /** The operator's account, when it isn't their own seat. What they write there must not go out in that member's name. */
  visitorId?: Id | undefined;
  /** Name of the scope's database. */
  db: string;
};

const SCOPE_KEY = "tvr.offline.scope";
const DATABASES_KEY = "tvr.offline.dbs";
const DATABASES_MAX = 8;

/** Taken when a session read begins. The answer only counts when nobody has signed in or out since. */
export type ScopeMark = { account: Id | null; wipes: number };

type Owned = { scope: OfflineScope; account: Id | null };

/** The scope that the server last named to this page. */
let named: Owned | null = null;
/** How often somebody has signed out, here or in another tab. What began before a sign-out must do nothing after it. */
let wipes = 0;
const wipesAtBirth = new WeakMap<OfflineScope, number>();
/** The session that signed out last. It is still held for a moment, and its answers must not bring the scope back. */
let left: string | null = null;

type Ids = Omit<OfflineScope, "db">;

function scopeOf(ids: Ids): OfflineScope {
  const scope = { ...ids, db: databaseOf(scopeString(ids)) };
  wipesAtBirth.set(scope, wipes);
  return scope;
}

export const scopeString = ({ clinicId, userId, visitorId }: Ids) =>
  [clinicId, userId, visitorId].filter(Boolean).join(":");

/** From a scope string. */
export function scopeNamed(scope: string): OfflineScope {
  const [clinicId = "", userId = "", visitorId] = scope.split(":");
  return scopeOf({ clinicId, userId, visitorId });
}

/** The database's name, from a scope string. */
export const databaseOf = (scope: string) => `tvr-${scope.replaceAll(":", "-")}`;

export const countWipes = () => wipes;

/** What `countWipes` was when this scope was taken. */
const wipesWhenTaken = (scope: OfflineScope) => wipesAtBirth.get(scope) ?? wipes;

/** Whether somebody has signed out since this scope was taken. */
export const isOver = (scope: OfflineScope) => wipesWhenTaken(scope) !== wipes;

/** Names one person's stay, from sign-in to sign-out. What began before a sign-out does not count after it. */
export const stayOf = (scope: OfflineScope) => `${scope.db} ${wipesWhenTaken(scope)}`;

/** The account whose session this browser holds; every tab shares it. */
function heldAccount(): Id | null {
  return readHeldSession(documentCookies)?.user.id ?? null;
}

/**
 * The scope to which the server's answers belong: the one it has named to this page, while the same person is signed in
 * and no other tab has switched to another clinic.
 */
export function currentScope(): OfflineScope | null {
  if (!named || named.account !== heldAccount()) return null;
  return readStored()?.scope.db === named.scope.db ? named.scope : null;
}

/**
 * The scope whose copies this page reads and whose queue it fills: the one that the server has named to this page, even
 * when another tab has switched to another clinic. Before the server has named one, it is the one that the device
 * remembers.
 */
export function workingScope(): OfflineScope | null {
  const account = heldAccount();
  const stored = readStored();
  if (!account || !stored) return null;
  return [named, stored].find((owned) => owned?.account === account)?.scope ?? null;
}

/** The scope of the person who works here, or did until their session ended. Null once they have signed out. */
export function leavingScope(): OfflineScope | null {
  return heldAccount() ? workingScope() : (named?.scope ?? readScope());
}

/** The account of that person. */
export const leavingAccount = (): Id | undefined =>
  heldAccount() ?? (named ?? readStored())?.account ?? undefined;

/** To be taken before a session is read from the server. */
export function markScope(): ScopeMark {
  return { account: heldAccount(), wipes };
}

/**
 * Takes the scope that a session from the server names. Null when the session names none, when the person signed out or
 * changed while the answer was on its way, and when the page still shows the clinic that the operator has left elsewhere.
 */
export function nameScope(session: StaffSession, mark: ScopeMark): OfflineScope | null {
  const clinicId = session?.clinic?.id;
  const userId = session?.clinician?.id;
  if (!clinicId || !userId || !mark.account) return null;
  if (mark.wipes !== wipes || mark.account !== heldAccount()) return null;
  if (left && left === heldSessionId()) return null;
  if (isPageOfOther(clinicId)) return null;
  const scope = writeScope(clinicId, userId, isVisit(session) ? mark.account : undefined);
  named = { scope, account: mark.account };
  return scope;
}

/** After this no answer that is still on its way can bring the former scope back. */
export function forgetScope(): void {
  noteWipe();
  deviceStorage.remove(SCOPE_KEY);
}

function noteWipe(): void {
  endStay();
  left = heldSessionId();
}

function endStay(): void {
  named = null;
  wipes += 1;
}

globalThis.addEventListener?.("storage", ({ key }) => {
  if ((key === SCOPE_KEY || key === null) && !readStored()) noteWipe();
});

/** Names the time from one sign-out on this device to the next. Earlier versions noted none. */
const readStay = () => (readStoredObject(SCOPE_KEY) as { n?: string }).n;
let leftDuring: string | undefined;

// Safari tells a page that it kept frozen nothing of what happened meanwhile. This listener comes before those of the page's
// databases, which go on when the page is shown again.
globalThis.addEventListener?.("pagehide", () => {
  leftDuring = readStay();
});
globalThis.addEventListener?.(
  "pageshow",
  () => {
    if (leftDuring && leftDuring !== readStay()) endStay();
    leftDuring = undefined;
  },
  { capture: true },
);

/** The scope that the device remembers, whoever is signed in. */
export function readScope(): OfflineScope | null {
  return readStored()?.scope ?? null;
}

export function writeScope(clinicId: Id, userId: Id, visitorId?: Id): OfflineScope {
  const scope = scopeOf({ clinicId, userId, visitorId });
  const { s, n = crypto.randomUUID() } = readStoredObject(SCOPE_KEY);
  writeStoredObject(SCOPE_KEY, { c: clinicId, u: userId, v: visitorId, a: heldAccount(), s, n });
  const names = readDatabaseNames();
  if (!names.includes(scope.db)) writeDatabaseNames([...names, scope.db]);
  return scope;
}

/** Whether the session that the device last noted has ended, or another one begun. Earlier versions noted none. */
export function isNewSession(): boolean {
  const { s } = readStoredObject(SCOPE_KEY) as { s?: unknown };
  return s !== undefined && s !== heldSessionId();
}

export function noteSession(): void {
  if (readStored()) writeStoredObject(SCOPE_KEY, { ...readStoredObject(SCOPE_KEY), s: heldSessionId() });
}

/** The databases of the last scopes that this browser has seen. */
export function readDatabaseNames(): string[] {
  try {
    const names: unknown = JSON.parse(deviceStorage.read(DATABASES_KEY) ?? "");
    return Array.isArray(names) ? names.filter((name) => typeof name === "string") : [];
  } catch {
    return [];
  }
}

export function writeDatabaseNames(names: string[]): void {
  if (names.length) deviceStorage.write(DATABASES_KEY, JSON.stringify(names.slice(-DATABASES_MAX)));
  else deviceStorage.remove(DATABASES_KEY);
}

function readStored(): Owned | null {
  const { c, u, v, a } = readStoredObject(SCOPE_KEY) as { c?: Id; u?: Id; v?: Id; a?: Id | null };
  return c && u ? { scope: scopeOf({ clinicId: c, userId: u, visitorId: v }), account: a ?? null } : null;
}
