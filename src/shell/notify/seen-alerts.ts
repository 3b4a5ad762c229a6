// Which notifications this device has seen already, so that a poll raises alerts only for new ones.
import { readStoredObject, writeStoredObject } from "../../data/device-storage.ts";
import { ANON_IDENTITY } from "./preferences.ts";

const SEEN_KEY = "tvr_notify_seen";
const SEEN_MAX = 400;

/** Null before the person's first poll on this device. */
export function readSeenIds(identity?: string | null): string[] | null {
  const seen = readStoredObject(SEEN_KEY)[identity || ANON_IDENTITY];
  return Array.isArray(seen) ? seen.filter((id) => typeof id === "string") : null;
}

export function writeSeenIds(ids: string[], identity?: string | null): void {
  const all = readStoredObject(SEEN_KEY);
  writeStoredObject(SEEN_KEY, { ...all, [identity || ANON_IDENTITY]: ids.slice(0, SEEN_MAX) });
}

/** `fresh` are the new items, none on a first poll. `latch` are the ids to store as seen. */
export function selectNewForNotify<Item extends { id: string }>(
  items: Item[],
  seen: string[] | null,
): { fresh: Item[]; latch: string[] } {
  const known = new Set(seen);
  const latch = [...new Set([...items.map(({ id }) => id), ...known])].slice(0, SEEN_MAX);
  return { fresh: seen ? items.filter(({ id }) => !known.has(id)) : [], latch };
}

/** Nobody looks at the page: it is hidden, or another window is in front. */
export function appIsAway(): boolean {
  if (typeof document === "undefined") return false;
  try {
    return document.hidden || !document.hasFocus();
  } catch {
    return false;
  }
}
