// How each person who signs in on this device wants alerts shown on it. Every read goes to the device's storage, so
// that a change counts everywhere at once.
import { deviceStorage, readStoredObject, writeStoredObject } from "../../data/device-storage.ts";
import { type NotifyPrefs, normalizeNotifyPrefs } from "../../data/tables/notify-detail.ts";

/** Whose preferences: a staff member's id, a portal user's id, or this before anybody has signed in. */
export const ANON_IDENTITY = "_";
type Identity = string | null;

const PREFS_KEY = "tvr_notify_prefs";
const CURRENT_KEY = "tvr_notify_identity";
const PEOPLE_KEPT = 8;

export function readNotifyPrefs(identity?: Identity): NotifyPrefs {
  return normalizeNotifyPrefs(readStoredObject(PREFS_KEY)[identity || ANON_IDENTITY]);
}

/** The person whose alerts this device gets now, or got last. */
export const readAlertedPerson = (): Identity => deviceStorage.read(CURRENT_KEY);

export const readActiveNotifyPrefs = (): NotifyPrefs => readNotifyPrefs(readAlertedPerson());

/** Returns what was written. */
export function writeNotifyPrefs(prefs: NotifyPrefs, identity?: Identity): NotifyPrefs {
  const key = identity || ANON_IDENTITY;
  const written = normalizeNotifyPrefs(prefs);
  const stored = readStoredObject(PREFS_KEY);
  stored[key] = written;
  for (const oldest of Object.keys(stored).slice(0, -PEOPLE_KEPT)) {
    if (oldest !== key) delete stored[oldest];
  }
  writeStoredObject(PREFS_KEY, stored);
  if (identity) deviceStorage.write(CURRENT_KEY, identity);
  return written;
}

/**
 * Call it when a person has signed in: from now on their preferences count. If they have none yet, they start with
 * those that were chosen before the sign-in.
 */
export function adoptNotifyPrefs(identity?: Identity): NotifyPrefs {
  if (!identity) return readNotifyPrefs();
  const stored = readStoredObject(PREFS_KEY);
  if (!Object.hasOwn(stored, identity) && Object.hasOwn(stored, ANON_IDENTITY)) {
    return writeNotifyPrefs(readNotifyPrefs(), identity);
  }
  deviceStorage.write(CURRENT_KEY, identity);
  return readNotifyPrefs(identity);
}

/** After a patient's sign-out this device says no more who they were. */
export function forgetNotifyPrefs(identity: string): void {
  const { [identity]: _, ...others } = readStoredObject(PREFS_KEY);
  writeStoredObject(PREFS_KEY, others);
  if (deviceStorage.read(CURRENT_KEY) === identity) deviceStorage.remove(CURRENT_KEY);
}
