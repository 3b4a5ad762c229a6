// How patients read a line of their prescription: whole phrases instead of the short labels that staff see.
import type { SharedRegimen } from "../records/portal.ts";
import { arabicDuration } from "./arabic-duration.ts";
import { NOTHING, timingOf, type Vocabulary, type Words, wordsFor } from "./regimens.ts";
import { foldText } from "./search-text.ts";
import { readTime, withoutFor } from "./typed-duration.ts";

/** Each text is empty when there is nothing to say. */
export type RegimenPhrases = {
  /**
   * Never translated: the name is passed on as it is stored, in both languages.
   */
  drug: string;
  strength: string;
  /**
   * Quantity and form together, as in "1 capsule". A form without a quantity says nothing, so this
   * is empty then.
   */
  dose: string;
  /**
   * The frequency, followed by "as needed" if that was ticked and the frequency doesn't say it
   * yet.
   */
  schedule: string;
  timing: string;
  route: string;
  duration: string;
  instructions: string;
};

/**
 * These words follow a quantity, as in "2 tablet". They aren't inflected for number.
 */
const PATIENT_FORM_WORDS: Vocabulary<SharedRegimen["form"]> = {
  tablet: { ar: "قرص", en: "tablet" },
  capsule: { ar: "كبسولة", en: "capsule" },
  syrup: { ar: "شراب", en: "syrup" },
  suspension: { ar: "معلّق", en: "suspension" },
  rinse: { ar: "غسول فموي", en: "mouthwash" },
  gel: { ar: "جل", en: "gel" },
  ointment: { ar: "مرهم", en: "ointment" },
  drops: { ar: "قطرات", en: "drops" },
  injection: { ar: "حقنة", en: "injection" },
  sachet: { ar: "كيس", en: "sachet" },
  lozenge: { ar: "قرص استحلاب", en: "lozenge" },
  spray: { ar: "بخاخ", en: "spray" },
  // Only the quantity is said.
  other: NOTHING,
};

/**
 * OTHER has no entry because its words are the free text of the regimen. The type leaves it out,
 * so any further frequency code must get a phrase here.
 */
const PATIENT_FREQUENCY_PHRASES: Omit<Vocabulary<SharedRegimen["frequency"]>, "OTHER"> = {
  OD: { ar: "مرة واحدة يومياً", en: "once daily" },
  BID: { ar: "مرتين يومياً", en: "twice daily" },
  TID: { ar: "ثلاث مرات يومياً", en: "three times daily" },
  QID: { ar: "أربع مرات يومياً", en: "four times daily" },
  Q4H: { ar: "كل 4 ساعات", en: "every 4 hours" },
  Q6H: { ar: "كل 6 ساعات", en: "every 6 hours" },
  Q8H: { ar: "كل 8 ساعات", en: "every 8 hours" },
  Q12H: { ar: "كل 12 ساعة", en: "every 12 hours" },
  EOD: { ar: "يوماً بعد يوم", en: "every other day" },
  WEEKLY: { ar: "مرة أسبوعياً", en: "once weekly" },
  ONCE: { ar: "جرعة واحدة", en: "a single dose" },
  STAT: { ar: "جرعة فورية واحدة", en: "a single immediate dose" },
};

const PATIENT_TIMING_PHRASES: Vocabulary<SharedRegimen["timing"]> = {
  before_meals: { ar: "قبل الطعام", en: "before meals" },
  after_meals: { ar: "بعد الطعام", en: "after meals" },
  with_meals: { ar: "مع الطعام", en: "with meals" },
  empty_stomach: { ar: "على معدة فارغة", en: "on an empty stomach" },
  bedtime: { ar: "عند النوم", en: "at bedtime" },
  morning: { ar: "في الصباح", en: "in the morning" },
  anytime: NOTHING,
};

const PATIENT_ROUTE_PHRASES: Vocabulary<SharedRegimen["route"]> = {
  // The medicine is swallowed.
  PO: NOTHING,
  oral_rinse: { ar: "مضمضة فموية", en: "as a mouth rinse" },
  topical: { ar: "موضعي", en: "topically" },
  sublingual: { ar: "تحت اللسان", en: "under the tongue" },
  IM: { ar: "حقنة عضلية", en: "intramuscular injection" },
  IV: { ar: "حقنة وريدية", en: "intravenous injection" },
  SC: { ar: "حقنة تحت الجلد", en: "subcutaneous injection" },
  inhalation: { ar: "استنشاقاً", en: "by inhalation" },
  intranasal: { ar: "في الأنف", en: "into the nose" },
  ophthalmic: { ar: "في العين", en: "into the eye" },
  rectal: { ar: "شرجياً", en: "rectally" },
  other: NOTHING,
};

/**
 * Used for the tick and for a typed duration alike, so that both read the same.
 */
const AS_NEEDED: Words = { ar: "عند الحاجة", en: "as needed" };

/** Staff may write this as the frequency and also tick it. Patients read it once. */
const SAYS_AS_NEEDED = { ar: /عند (الحاجه|اللزوم)/, en: /as needed/ };

/** What staff write in place of a length of time, and patients read in their language. */
const NO_LENGTHS: Words[] = [
  AS_NEEDED,
  { ar: "عند اللزوم", en: "as needed" },
  { ar: "جرعة واحدة", en: "single dose" },
  { ar: "حتى انتهائها", en: "until finished" },
  { ar: "مرة واحدة", en: "once" },
];

/** A field that is missing counts as empty. */
export function formatRegimen(regimen: Partial<SharedRegimen>, arabic: boolean): RegimenPhrases {
  const lang = arabic ? "ar" : "en";
  const { form, doseQty, frequency, frequencyText, prn, route, duration } = regimen;
  const { instructionsAr, instructionsEn } = regimen;
  // Free text counts only with the code OTHER; text left beside another code is ignored. It may be
  // missing or blank, and then only the tick can fill the schedule.
  const how =
    frequency === "OTHER" ? frequencyText?.trim() : wordsFor(PATIENT_FREQUENCY_PHRASES, lang, frequency);
  // The text is folded first because the Arabic pattern is written in folded spelling, with a
  // final ه in place of ة. Only the reader's language is tested: Arabic words for "as needed"
  // don't help an English reader, who gets the English ones too.
  const isOnlyTicked = prn && !SAYS_AS_NEEDED[lang].test(foldText(how ?? ""));
  return {
    drug: regimen.drugName ?? "",
    strength: regimen.strength ?? "",
    dose: doseQty ? `${doseQty} ${wordsFor(PATIENT_FORM_WORDS, lang, form)}`.trim() : "",
    schedule: [how, isOnlyTicked && AS_NEEDED[lang]].filter(Boolean).join(" "),
    timing: wordsFor(PATIENT_TIMING_PHRASES, lang, timingOf(regimen)),
    route: wordsFor(PATIENT_ROUTE_PHRASES, lang, route),
    duration: durationPhrase(duration ?? "", lang),
    instructions: (arabic ? instructionsAr || instructionsEn : instructionsEn || instructionsAr) ?? "",
  };
}

/**
 * Goes from the narrowest case to the widest: blank, "prn", a fixed phrase, a length of time, and
 * last any other text, which is returned trimmed but otherwise as typed.
 */
function durationPhrase(duration: string, lang: keyof Words): string {
  // Without this, "for 5 days" would come out as "for for 5 days". The original text is still
  // needed below for what isn't a length of time.
  const typed = withoutFor(duration).trim();
  // Folded words serve for comparing only. What the patient reads is built from the typed text, so
  // its spelling survives.
  const words = foldText(typed);
  if (!words) return "";
  if (words === "prn") return AS_NEEDED[lang];
  // The Arabic phrases are folded to compare them with the folded input; the English ones are
  // already in lower case. The first match wins, so "as needed" becomes عند الحاجة in Arabic,
  // while a typed عند اللزوم finds the second entry and keeps its own wording.
  const noLength = NO_LENGTHS.find(({ ar, en }) => words === foldText(ar) || words === en);
  if (noLength) return noLength[lang];
  // The pattern adds lengths that begin with a word, such as "a week". It is tied to the start of
  // the text only, so further words may follow.
  const isTime = readTime(typed) || /^(an?|one|two) (hour|day|week|month)/.test(words);
  // "For" would read wrong before "until the pain stops", and twice in "5 days for the pain".
  if (!isTime || / (for|و?لمده) /.test(words)) return duration.trim();
  // Arabic gets the length reworded, so "five to seven days" is told in figures. English only gets
  // "for" before the typed words.
  return lang === "ar" ? `لمدة ${arabicDuration(typed)}` : `for ${typed}`;
}
