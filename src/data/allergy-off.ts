// Which patients' allergy banners somebody has put out of sight: hidden on this device, or made smaller in this tab.
// That holds for the text they have read, and for nobody else: it goes when they sign out.
import { deviceStorage, tabStorage } from "./device-storage.ts";
import type { Id } from "./records/session.ts";

export const ALLERGY_OFF_PREFIX = "dc_allergy_off:";
/** Who it was. Somebody else may come without a sign-out, when a session has run out. */
const OWNER_KEY = `${ALLERGY_OFF_PREFIX}owner`;

/** "device" for hidden banners, "tab" for smaller ones. */
const PLACES = { device: deviceStorage, tab: tabStorage };
export type AllergyOffPlace = keyof typeof PLACES;

const listeners = new Set<() => void>();

export function onAllergyOff(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

const isOthers = (place: AllergyOffPlace, owner: string) =>
  (PLACES[place].read(OWNER_KEY) ?? owner) !== owner;

/** The text that the banner showed when it was put out of sight, or null. `owner` is the person, at one clinic. */
export const readAllergyOff = (place: AllergyOffPlace, owner: string, patientId: Id): string | null =>
  isOthers(place, owner) ? null : PLACES[place].read(ALLERGY_OFF_PREFIX + patientId);

/** `text` is null when the banner shows again. */
export function writeAllergyOff(
  place: AllergyOffPlace,
  owner: string,
  patientId: Id,
  text: string | null,
): void {
  const storage = PLACES[place];
  if (isOthers(place, owner)) storage.removeAll(ALLERGY_OFF_PREFIX);
  if (text === null) storage.remove(ALLERGY_OFF_PREFIX + patientId);
  else if (storage.write(ALLERGY_OFF_PREFIX + patientId, text)) storage.write(OWNER_KEY, owner);
  for (const listener of listeners) listener();
}

export function forgetAllergyOff(): void {
  for (const storage of Object.values(PLACES)) storage.removeAll(ALLERGY_OFF_PREFIX);
}
