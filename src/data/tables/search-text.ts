// Patients are found however their names were typed. The platform and the copies on a device search by these rules,
// so that a patient who was added without a network is found like all others.
import type { Patient } from "../records/patients.ts";
import { phoneDigits, phoneKey } from "./phones.ts";

/** Letters that people type for one another, and that look alike. */
const SAME_LETTERS: Record<string, string> = { ٱ: "ا", ى: "ي", ی: "ي", ة: "ه", ک: "ك" };

/**
 * What is compared: without upper case, vowel marks, hamzas on their letters, accents, stretched lines and invisible
 * marks, with the digits 0 to 9 and single blanks. Two texts with a line break between them never run into each other.
 */
export function foldText(text: string): string {
  return text
    .normalize("NFKD")
    .toLowerCase()
    .replace(/[\p{M}\p{Cf}ـ]/gu, "")
    .replace(/[ٱىیةک]/g, (letter) => SAME_LETTERS[letter] ?? letter)
    .replace(/[٠-٩۰-۹]/g, phoneDigits)
    .replace(/[\s\p{Cc}]+/gu, " ");
}

export type PatientSearch = {
  /** Anywhere in a name, folded. */
  name: string;
  /** Digits in the canonical phone: anywhere, or as it begins when dialled here or from abroad. Null for too few. */
  phone: { part: string; beginning: string } | null;
};

export function readSearch(typed: string): PatientSearch {
  const part = phoneDigits(typed);
  const beginning = part.replace(/^0(?!0)/, "964").replace(/^00/, "");
  return { name: foldText(typed).trim(), phone: part.length < 3 ? null : { part, beginning } };
}

/** Whether the platform finds the patient by what was typed. */
export function isFound(
  { fullName, fullNameAr, mobilePhone }: Pick<Patient, "fullName" | "fullNameAr" | "mobilePhone">,
  typed: string,
): boolean {
  const { name, phone } = readSearch(typed);
  const key = phoneKey(mobilePhone);
  return (
    [fullName, fullNameAr].some((text) => foldText(text).includes(name)) ||
    (phone !== null && key !== null && (key.includes(phone.part) || key.startsWith(phone.beginning)))
  );
}
