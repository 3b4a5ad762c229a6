// The clinic's owner may look at the app as a receptionist does. His choice lasts as long as the browser's tab and is
// nobody else's.
import { tabStorage } from "../data/device-storage.ts";
import type { Role } from "../data/records/session.ts";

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
