// What the text on a patient's allergies means. A warning that is missing can kill, one too many can't: so only a text
// that says nothing but "no allergy" is taken for that.

/** "nkda": no known drug allergy. Every text that says anything else is shown as an allergy. */
export type AllergyState = "unrecorded" | "nkda" | "danger";

/** These have to be the whole text. A warning on everybody's chart would be overlooked, so a plain "none" is enough. */
const NO_ALLERGY = [
  /^(none|nil|no|لا|كلا|لا (توجد|يوجد|شيء)|لايوجد|لاتوجد|ماكو)$/i,
  /^(nkda|(none|nil) known|no known( drug)?( allerg(y|ies))?|no( drug)? allergy|no drug allergies)$/i,
  /^و?(لا ?(توجد|يوجد)?|ليس لدي(ه|ها)|بدون) ?(أي )?حساسي[ةه]( (دوائي[ةه]|معروف[ةه]|للأدوية|من الأدوية|لأي دواء))*$/,
];

/** Also as people spell them in a hurry: Arabic without the hamza and with fewer vowels, one l in English. */
const PENICILLIN =
  /pen+ic+il+in|amox[iy]|augmentin|ampicil+in|بي?نسي?لي?ن|[أا]موكسي?سي?لي?ن|[أا]و[غكج]منتين|[أا]مبي?سي?لي?ن/i;
const ANAPHYLAXIS = /anaphyla(xis|ctic)|تأق/i;

export function allergyStateOf(text: string | null | undefined): AllergyState {
  const words = (text ?? "").replace(/[\s\p{P}]+/gu, " ").trim();
  if (!text?.trim()) return "unrecorded";
  return NO_ALLERGY.some((phrase) => phrase.test(words)) ? "nkda" : "danger";
}

/** An allergy to a penicillin, which dentists prescribe most. */
export const isPenicillinAllergy = (text: string): boolean =>
  allergyStateOf(text) === "danger" && PENICILLIN.test(text);

/** An allergy whose warning nobody may make smaller. */
export const isGraveAllergy = (text: string): boolean =>
  isPenicillinAllergy(text) || (allergyStateOf(text) === "danger" && ANAPHYLAXIS.test(text));
