// The clinic's owner can see the app as a dentist or a receptionist sees it. The choice ("lens") counts only for that
// person, until the browser's tab is closed.
import { tabStorage } from "../../data/device-storage.ts";
import type { Role } from "../../data/records/session.ts";

const LENS_KEY = "dc_lens";
const OWNER_KEY = "dc_lens_owner";

export function readStoredLens(personId: string): Role | null {
  if (!personId || tabStorage.read(OWNER_KEY) !== personId) return null;
  const lens = tabStorage.read(LENS_KEY);
  return lens === "clinician" || lens === "receptionist" ? lens : null;
}

export function storeLens(lens: Role, personId: string): void {
  tabStorage.write(LENS_KEY, lens);
  tabStorage.write(OWNER_KEY, personId);
}

export function clearStoredLens(): void {
  tabStorage.remove(LENS_KEY);
  tabStorage.remove(OWNER_KEY);
}
