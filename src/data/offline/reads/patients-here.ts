// Without a network a patient is looked for among all whom this device knows: the list that the clinic last told, and
// whoever was added here since.

import { nextTask } from "../../long-values/next-task.ts";
import { hasLongList } from "../../long-values/pieces.ts";
import type { Patient } from "../../records/patients.ts";
import { isFound } from "../../tables/search-text.ts";
import { cacheGet } from "../device/stored-cache.ts";
import { READ_POLICY } from "../read-policy.ts";
import type { OfflineScope } from "../scope.ts";

const GROUP = "listPatients";
/** To compare more names at once would hold up whoever types on. */
const NAMES_AT_ONCE = 500;

/** Null when nobody is found: the clinic may know more patients than the device. */
export async function findPatientsHere(scope: OfflineScope | null, typed: unknown, selection: unknown) {
  const everybody = READ_POLICY[GROUP]?.("") ?? "";
  // Whether a saved filter fits is for the server to say.
  if (!scope || typeof typed !== "string" || !typed.trim() || selection) return null;
  const copy = await cacheGet(scope, GROUP, everybody);
  const found: Patient[] = [];
  for (const [place, patient] of ((copy?.value ?? []) as Patient[]).entries()) {
    if (place % NAMES_AT_ONCE === NAMES_AT_ONCE - 1) await nextTask();
    if (isFound(patient, typed)) found.push(patient);
  }
  return copy && found.length > 0 ? { value: found, ts: copy.ts } : null;
}

/**
 * Whether a copy of its own would be a waste: half a name finds thousands, and they are found above. A key with further
 * bars has a filter.
 */
export const isFoundHere = (key: string, answer: unknown): boolean =>
  /^listPatients\|[^|]+$/.test(key) && hasLongList(answer);
