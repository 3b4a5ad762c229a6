// Without a network a patient is looked for among all whom this device knows: the list that the clinic last told, and
// whoever was added here since.
import { nextTask } from "../../long-values/next-task.ts";
import { hasLongList } from "../../long-values/pieces.ts";
import type { Patient } from "../../records/patients.ts";
import { searchFor } from "../../tables/search-text.ts";
import { cacheGet } from "../device/stored-cache.ts";
import { READ_POLICY, searchOfKey } from "../read-policy.ts";
import type { OfflineScope } from "../scope.ts";

const GROUP = "listPatients";
/** To compare more names at once would hold up whoever types on. */
const NAMES_AT_ONCE = 500;

/** What a read of patients finds here. Null when that is nobody: the clinic may know more patients than the device. */
export async function findPatientsHere(scope: OfflineScope, method: string, [asked, selection]: unknown[]) {
  const isSearch = method === GROUP;
  // Whether a saved filter fits is for the server to say.
  if (!(isSearch || method === "getPatient") || typeof asked !== "string" || !asked.trim() || selection)
    return null;
  const copy = await cacheGet(scope, GROUP, READ_POLICY[GROUP]?.("") ?? "");
  const everybody = (copy?.value ?? []) as Patient[];
  const found = isSearch ? await search(everybody, asked) : everybody.find(({ id }) => id === asked);
  return copy && found ? { value: found, ts: copy.ts } : null;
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

/** Whether a copy of its own would be a waste: half a name finds thousands, and they are found above. */
export const isFoundHere = (key: string, answer: unknown): boolean =>
  Boolean(searchOfKey(key)) && hasLongList(answer);
