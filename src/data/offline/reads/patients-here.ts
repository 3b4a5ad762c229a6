// Without a network a patient is looked for among all whom this device knows: the list that the clinic last told, and
// whoever was added here since.
import type { Patient } from "../../records/patients.ts";
import { isFound } from "../../tables/search-text.ts";
import { cacheGet } from "../device/stored-cache.ts";
import { READ_POLICY } from "../read-policy.ts";
import type { OfflineScope } from "../scope.ts";

const GROUP = "listPatients";

/** Null when nobody is found: the clinic may know more patients than the device. */
export async function findPatientsHere(scope: OfflineScope | null, typed: unknown, selection: unknown) {
  const everybody = READ_POLICY[GROUP]?.("") ?? "";
  // Whether a saved filter fits is for the server to say.
  if (!scope || typeof typed !== "string" || !typed.trim() || selection) return null;
  const copy = await cacheGet(scope, GROUP, everybody);
  const found = ((copy?.value ?? []) as Patient[]).filter((patient) => isFound(patient, typed));
  return copy && found.length > 0 ? { value: found, ts: copy.ts } : null;
}
