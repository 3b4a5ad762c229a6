// How each person who signs in on this device wants alerts shown on it. Every read goes to device storage, so that a
// change holds everywhere at once.
import { type NotifyPrefs, normalizeNotifyPrefs } from "../../data/tables/notify-detail.ts";
import { readStoredObject, writeStoredObject } from "./stored-object.ts";

/** Whose preferences: a staff member's id, a portal user's id, or this before anybody has signed in. */
export const ANON_IDENTITY = "_";
type Identity = string | null;

const PREFS_KEY = "tvr_notify_prefs";
const CURRENT_KEY = "tvr_notify_identity";
const PEOPLE_KEPT = 8;

export function readNotifyPrefs(identity?: Identity): NotifyPrefs {
  return normalizeNotifyPrefs(readStoredObject(PREFS_KEY)[identity || ANON_IDENTITY]);
}

/** Of the person whose alerts the device gets now. */
export function readActiveNotifyPrefs(): NotifyPrefs {
  let current: Identity = null;
  try {
    current = localStorage.getItem(CURRENT_KEY);
  } catch {
    // nothing else can be read either
  }
  return readNotifyPrefs(current);
}

/** Answers what was written. */
export function writeNotifyPrefs(prefs: NotifyPrefs, identity?: Identity): NotifyPrefs {
  const key = identity || ANON_IDENTITY;
  const written = normalizeNotifyPrefs(prefs);
  const stored = readStoredObject(PREFS_KEY);
  stored[key] = written;
  for (const oldest of Object.keys(stored).slice(0, -PEOPLE_KEPT)) {
    if (oldest !== key) delete stored[oldest];
  }
  writeStoredObject(PREFS_KEY, stored);
  if (identity) makeCurrent(identity);
  return written;
}

/** The person is here now. Whoever has no preferences yet begins with those chosen before the sign-in. */
export function adoptNotifyPrefs(identity?: Identity): NotifyPrefs {
  if (!identity) return readNotifyPrefs();
  const stored = readStoredObject(PREFS_KEY);
  if (!Object.hasOwn(stored, identity) && Object.hasOwn(stored, ANON_IDENTITY)) {
    return writeNotifyPrefs(readNotifyPrefs(), identity);
  }
  makeCurrent(identity);
  return readNotifyPrefs(identity);
}

function makeCurrent(identity: string): void {
  try {
    localStorage.setItem(CURRENT_KEY, identity);
  } catch {
    // whoever asks for the current preferences gets the defaults
  }
}
