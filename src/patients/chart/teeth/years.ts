import { latinDigits } from "../../../data/tables/latin-digits.ts";

/** Old copies of a patient's file may hold the age as it was typed, such as "٦". */
export function yearsOf(age: unknown): number | null {
  const years = typeof age === "string" && age.trim() !== "" ? Number(latinDigits(age)) : age;
  return typeof years === "number" && Number.isFinite(years) ? years : null;
}
