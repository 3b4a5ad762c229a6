// What screens keep for a moment, so that people who come back to them find things as they were. It belongs to one
// person at one clinic, lives in this page only, and is forgotten when they sign out.
import type { Id } from "./records/session.ts";
import { signedInPerson } from "./requests/held-session.ts";

type Entry = { value: unknown; at: number };

const entries = new Map<string, Entry>();
let owner: string | null = null;
/** Who has signed in. When the platform's operator sits in a dentist's seat, person and clinic are the dentist's. */
let account: Id | undefined;
/** True after a sign-out: requests that are still running must leave nothing for the next person. */
let isClosed = false;
let life = new AbortController();

/** Aborted when all this is forgotten, for what still runs in this person's name. */
export const untilForgotten = (): AbortSignal => life.signal;

function forgetAll(): void {
  entries.clear();
  life.abort();
  life = new AbortController();
}

/** To be called before `recall`: forgets everything when the person or the clinic has changed. */
export function scopeTo(clinicId: Id | null | undefined, staffId: Id | null | undefined): void {
  if (!clinicId && !staffId) return;
  // Nobody is signed in while a session has run out. It still was the same person.
  account = signedInPerson() ?? account;
  const next = JSON.stringify([clinicId, staffId, account]);
  if (owner !== null && owner !== next) forgetAll();
  owner = next;
  isClosed = false;
}

export function remember(key: string, value: unknown): void {
  if (!isClosed) entries.set(key, { value, at: Date.now() });
}

/** Null when nothing was kept, or when it is older than `lifetimeMs`. */
export function recall<Value>(key: string, lifetimeMs: number): Value | null {
  const entry = entries.get(key);
  if (!entry) return null;
  if (Date.now() - entry.at <= lifetimeMs) return entry.value as Value;
  entries.delete(key);
  return null;
}

/** What was kept under `from` is found under `to` from now on. */
export function moveMemory(from: string, to: string): void {
  const entry = entries.get(from);
  if (!entry) return;
  entries.delete(from);
  entries.set(to, entry);
}

export const forget = (key: string): void => void entries.delete(key);

export function forgetPageMemory(): void {
  forgetAll();
  owner = null;
  isClosed = true;
}
