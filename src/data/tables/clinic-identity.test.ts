/*
 * Checks the letter that stands where a logo would: a leading kind of place, its article and
 * digits are skipped, else "C".
 */
import { expect, test } from "vitest";
import { clinicIdentity } from "./clinic-identity.ts";

test.each([
  ["عيادة النخلة لطب الأسنان", "ن"],
  ["مركز بغداد", "ب"],
  ["24 ساعة", "س"],
  ["عيادة", "ع"],
  ["nakhla", "N"],
  ["24/7", "C"],
])("the letter of the clinic %s is %s, as in the rest of the app", (nameAr, letter) => {
  const clinic = { name: "", nameAr, city: "", cityAr: "" };
  expect(clinicIdentity(undefined, clinic, true).letter).toBe(letter);
});
