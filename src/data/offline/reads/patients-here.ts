// Without a network, patients are searched among all whom this device knows: those of the clinic's last full list, and
// those added here since.
import { hasLongList } from "../../long-values/pieces.ts";
import { nextTask } from "../../next-task.ts";
import type { Patient } from "../../records/patients.ts";
import { searchFor } from "../../tables/search-text.ts";
import { cacheGet } from "../device/stored-cache.ts";
import { NEWEST_PATIENTS, READ_POLICY, searchOfKey } from "../read-policy.ts";
import type { OfflineScope } from "../scope.ts";
import { type Copy, copyWithWaiting } from "./waiting-here.ts";

const GROUP = "listPatients";
export const EVERYBODY = READ_POLICY[GROUP]?.("") ?? "";
const NEWEST = READ_POLICY[GROUP]?.("", undefined, NEWEST_PATIENTS) ?? "";
/** Comparing more names at once would hold up somebody who is typing. */
const NAMES_AT_ONCE = 500;

/**
 * What a read of patients finds in the list of all. Null when that is nobody, because the clinic may know more, and when the
 * list is not newer than `after`.
 */
export async function findPatientsHere(
  scope: OfflineScope,
  method: string,
  [asked, selection, limit]: unknown[],
  after?: number,
): Promise<Copy | null> {
  const isSearch = method === GROUP;
  // Only the server can apply a filter.
  if (!(isSearch || method === "getPatient") || typeof asked !== "string" || selection) return null;
  // The list of all is found by its own key.
  if (!(asked.trim() || limit)) return null;
  const place = { group: GROUP, key: EVERYBODY };
  const copy = await copyWithWaiting(scope, place, () => everybodyHere(scope, after));
  const everybody = (copy?.value ?? []) as Patient[];
  const found = isSearch ? await search(everybody, asked) : everybody.find(({ id }) => id === asked);
  return copy && found ? { value: found, ts: copy.ts } : null;
}

/**
 * The copy of the list of all, if it is newer than `after`. The newest patients are read more often, so those whom the device
 * has learned of since then are put into it.
 */
export async function everybodyHere(scope: OfflineScope, after?: number): Promise<Copy | null> {
  const copy = await cacheGet(scope, GROUP, EVERYBODY, after);
  const newer = copy && (await cacheGet(scope, GROUP, NEWEST, copy.ts));
  if (!newer) return copy;
  const [all, newest] = [copy.value, newer.value] as [Patient[], Patient[]];
  // A list that is left as it came isn't sent again.
  if (JSON.stringify(all.slice(0, newest.length)) === JSON.stringify(newest)) return copy;
  const ids = new Set(newest.map(({ id }) => id));
  return { ...copy, value: [...newest, ...all.filter(({ id }) => !ids.has(id))] };
}

async function search(everybody: Patient[], typed: string): Promise<Patient[] | null> {
  const isFound = searchFor(typed);
  const found: Patient[] = [];
  for (const [place, patient] of everybody.entries()) {
    if (place % NAMES_AT_ONCE === NAMES_AT_ONCE - 1) await nextTask();
    if (isFound(patient)) found.push(patient);
  }
  return found.length > 0 ? found : null;
}

/** Whether the answer needs no copy: half a name finds thousands of patients, and the search above finds them too. */
export const isFoundHere = (key: string, answer: unknown): boolean =>
  Boolean(searchOfKey(key)) && hasLongList(answer);
