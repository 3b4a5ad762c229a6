// What the text on a patient's allergies means. A warning that is missing can kill, one too many can't: so only a text
// that says nothing but "no allergy" is taken for that.
import { namesPenicillin } from "./allergies-to-penicillin.ts";
import { foldText } from "./search-text.ts";

/** "nkda": no known drug allergy. Every text that says anything else is shown as an allergy. */
export type AllergyState = "unrecorded" | "nkda" | "danger";

const NO_ALLERGY = [
  "(no|nil|denies)( any| known| history of| hx of)*( drugs?| medications?)? allerg(y|ies)",
  "not allergic",
  "و?(لا|لا ?[يت]وجد|لا [يت]عاني من|ماكو|بدون|عدم وجود|(ما|ليس) ?(عند|لدي|بي)(ه|ها)?) ?(أي )?(ال)?حساسي(ة|ات)",
].join("|");
const TO_ANYTHING = [
  " known| to( any)? (drugs?|medications?|medicines?)",
  " دوائية| معروفة| (من )?(ل?أي )?(ال|لل?)?(أدوية|دواء)",
].join("|");

/**
 * Nothing else may stand in the text. A warning on everybody's chart would be overlooked, so a plain "none" is enough.
 */
const NONE = [
  "none?|nill?|no|negative|nkd?a|(no|none|nil) known",
  "لا|كلا|لا ?[يت]وجد|ماكو",
  "(لا|لا ?[يت]وجد|ماكو) ?شيء?",
  // Many write "ما عده" as they say it. "ما عدا" means "except".
  "ما ?عن?د(ي|ه|ها) ?(شيء?|حساسية)",
  // "لا يوجد أدوية" alone says nothing of allergies.
  "لا ?[يت]وجد (أدوية|علاج|أمراض مزمنة) ولا حساسية",
  `(${NO_ALLERGY})(${TO_ANYTHING})*`,
].map(wholePhrase);

/** Dentists ask for this one first. It says nothing of other allergies, so the text is still shown as one. */
const NOT_TO_PENICILLIN = wholePhrase(`(${NO_ALLERGY}) (to|من) (penicillin|البنسلين)`);

/** The compared texts are folded too, so that it doesn't matter who writes "أ" or "ا". */
function wholePhrase(pattern: string): RegExp {
  return new RegExp(`^(${foldText(pattern)})$`);
}

const ANAPHYLAXIS = /ana(ph|f)[iy]la|انافي?لاك|(?<!\p{L})(ال)?تاق|صدمه (ال)?(تحسس|حساس)/u;

export function allergyStateOf(text: string | null | undefined): AllergyState {
  if (!text?.trim()) return "unrecorded";
  return saysOnly(text, NONE) ? "nkda" : "danger";
}

function saysOnly(text: string, phrases: RegExp[]): boolean {
  // "لا، توجد حساسية" says that there is one, so each part has to say it by itself.
  const parts = text.replace(/\bn\.k\.d\.a\b/i, "nkda").split(/[\p{P}\n]+/u);
  const said = parts.map((part) => foldText(part).trim()).filter(Boolean);
  const isDoubted = said.length === 0 || /[?؟]/.test(text);
  return !isDoubted && said.every((part) => phrases.some((phrase) => phrase.test(part)));
}

/** An allergy to a penicillin, which dentists prescribe most. */
export const isPenicillinAllergy = (text: string): boolean =>
  namesPenicillin(text) && !saysOnly(text, [...NONE, NOT_TO_PENICILLIN]);

/** An allergy whose warning nobody may make smaller. */
export const isGraveAllergy = (text: string): boolean =>
  isPenicillinAllergy(text) || (allergyStateOf(text) === "danger" && ANAPHYLAXIS.test(foldText(text)));

/**
 * Somebody who is allergic to one penicillin may be to all. `allergies` are the texts that may hold for the patient, and
 * `prescribed` the names of medicines, or texts that have some.
 */
export const isPenicillinRisk = (allergies: string[], prescribed: string[]): boolean =>
  allergies.some(isPenicillinAllergy) && prescribed.some(namesPenicillin);
