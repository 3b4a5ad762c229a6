// What the text on a patient's allergies means. A warning that is missing can kill, one too many can't: so only a text
// that says nothing but "no allergy" is taken for that.
import { namesPenicillin } from "./allergies-to-penicillin.ts";

/** "nkda": no known drug allergy. Every text that says anything else is shown as an allergy. */
export type AllergyState = "unrecorded" | "nkda" | "danger";

/**
 * Nothing else may stand in the text. A warning on everybody's chart would be overlooked, so a plain "none" is enough.
 */
const NO_ALLERGY = [
  /^(none|nil|no|لا|كلا|لا (توجد|يوجد|شيء)|لايوجد|لاتوجد|ماكو)$/i,
  /^(nkd?a|(none|nil) known|no known( drug)?( allerg(y|ies))?|no( drug)? allerg(y|ies))$/i,
  /^و?(لا ?(توجد|يوجد)?|ليس لدي(ه|ها)|بدون) ?(أي )?حساسي[ةه]( (دوائي[ةه]|معروف[ةه]|للأدوية|من الأدوية|لأي دواء))*$/,
];

const ANAPHYLAXIS = /anaphyla(xis|ctic)|تأق/i;

export function allergyStateOf(text: string | null | undefined): AllergyState {
  if (!text?.trim()) return "unrecorded";
  // "لا، توجد حساسية" says that there is one, so each part has to say it by itself.
  const parts = text.split(/[\p{P}\n]+/u).map((part) => part.trim().replace(/\s+/g, " "));
  const said = parts.filter(Boolean);
  const isDoubted = said.length === 0 || /[?؟]/.test(text);
  return !isDoubted && said.every(saysNoAllergy) ? "nkda" : "danger";
}

const saysNoAllergy = (part: string): boolean => NO_ALLERGY.some((phrase) => phrase.test(part));

/** An allergy to a penicillin, which dentists prescribe most. */
export const isPenicillinAllergy = (text: string): boolean =>
  allergyStateOf(text) === "danger" && namesPenicillin(text);

/** An allergy whose warning nobody may make smaller. */
export const isGraveAllergy = (text: string): boolean =>
  isPenicillinAllergy(text) || (allergyStateOf(text) === "danger" && ANAPHYLAXIS.test(text));

/**
 * Somebody who is allergic to one penicillin may be to all. `allergies` are the texts that may hold for the patient, and
 * `prescribed` the names of medicines, or texts that have some.
 */
export const isPenicillinRisk = (allergies: string[], prescribed: string[]): boolean =>
  allergies.some(isPenicillinAllergy) && prescribed.some(namesPenicillin);
