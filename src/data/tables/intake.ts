// What the reception may write into a patient's history. It adds and corrects. To clear an entry, or to turn an allergy
// into none, is up to the dentist.
import { allergyStateOf } from "./allergies.ts";

/** The name of the dictionary's text that says why the reception can't replace `stored`; null when it can. */
export function intakeFault(
  field: string,
  stored: string,
  text: string,
): "recNoBlank" | "recNoDelabel" | null {
  if (stored.trim() && !text.trim()) return "recNoBlank";
  const isAllergy = (words: string) => allergyStateOf(words) === "danger";
  return field === "drugAllergy" && isAllergy(stored) && !isAllergy(text) ? "recNoDelabel" : null;
}
