// Finds patients by what staff type: a part of the name in either language, or of the phone number. Runs on every
// key press over all of a clinic's patients.
import { phoneDigits } from "../../src/data/tables/phones.ts";

/** A condition on the table `patients`, with the `searchValues` of the text for its four question marks. */
export const PATIENT_MATCHES = `(
  patients.fullName glob ? or patients.fullNameAr glob ? or patients.phoneKey glob ? or patients.phoneKey glob ?
)`;

export function searchValues(typed: string): (string | null)[] {
  const name = anywhereInAnyCase(typed.trim());
  const digits = phoneDigits(typed);
  if (digits.length < 3) return [name, name, null, null];
  // A number typed from its beginning: as it is dialled here, or with the country code.
  const beginning = digits.replace(/^0(?!0)/, "964").replace(/^00/, "");
  return [name, name, `*${digits}*`, `${beginning}*`];
}

/** SQLite's own comparisons know upper and lower case of a–z only, and names have more letters than these. */
function anywhereInAnyCase(text: string): string {
  const letters = [...text.slice(0, 200)].map((letter) => {
    const cases = letter.toLowerCase() + letter.toUpperCase();
    return cases !== letter + letter || "*?[".includes(letter) ? `[${cases}]` : letter;
  });
  return `*${letters.join("")}*`;
}
