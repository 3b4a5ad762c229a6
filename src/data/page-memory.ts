// What screens keep for a moment, so that somebody who comes back finds things as they were. It is one person's at one
// clinic, lives in this page only, and is gone when he signs out.
import type { Id } from "./records/session.ts";

type Entry = { value: unknown; at: number };

const entries = new Map<string, Entry>();
let owner: string | null = null;
/** After a sign-out: what is still under way must leave nothing for the next person. */
let isClosed = false;

/** To be called before anything is recalled. */
export function scopeTo(clinicId: Id | null | undefined, staffId: Id | null | undefined): void {
  if (!clinicId && !staffId) return;
  const next = JSON.stringify([clinicId, staffId]);
  if (owner !== null && owner !== next) entries.clear();
  owner = next;
  isClosed = false;
}

export function remember(key: string, value: unknown): void {
  if (!isClosed) entries.set(key, { value, at: Date.now() });
}

/** Null when there is nothing, or nothing so young. */
export function recall<Value>(key: string, lifetimeMs: number): Value | null {
  const entry = entries.get(key);
  if (!entry) return null;
  if (Date.now() - entry.at <= lifetimeMs) return entry.value as Value;
  entries.delete(key);
  return null;
}

export const forget = (key: string): void => void entries.delete(key);

export function forgetPageMemory(): void {
  entries.clear();
  owner = null;
  isClosed = true;
}
