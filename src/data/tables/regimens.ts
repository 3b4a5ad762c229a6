// What staff choose from when they write a line of a prescription, in the order of the lists. What is printed is in
// `regimens-on-paper.ts`, what patients read on their phone in `regimens-for-patients.ts`, since when a medicine is taken in
// `regimens-taken-since.ts`, and whether its time is over in `regimens-time-over.ts`.
import type { Regimen } from "../records/chart.ts";

export type Words = { en: string; ar: string };
/** By the code that is stored. */
export type Vocabulary<Code extends string> = Record<Exclude<Code, "">, Words>;

/** For a code of which nothing needs to be said. */
export const NOTHING: Words = { en: "", ar: "" };

/** Empty for a code that has no words. */
export const wordsFor = (words: Partial<Record<string, Words>>, lang: keyof Words, code = ""): string =>
  (Object.hasOwn(words, code) && words[code]?.[lang]) || "";

/**
 * The medicine with its strength, where text runs from left to right. The mark holds a strength together: after an Arabic
 * name, "300 mg" would have the name between its number and its unit.
 */
export const withStrength = (name: string, strength = ""): string =>
  [name, strength && /\p{Script=Arabic}/u.test(name) ? `\u200e${strength}` : strength]
    .filter(Boolean)
    .join(" ");

export const REGIMEN_FORMS: Vocabulary<Regimen["form"]> = {
  tablet: { en: "tablet", ar: "قرص" },
  capsule: { en: "capsule", ar: "كبسولة" },
  syrup: { en: "syrup", ar: "شراب" },
  suspension: { en: "suspension", ar: "معلّق" },
  rinse: { en: "rinse", ar: "مضمضة" },
  gel: { en: "gel", ar: "جل" },
  ointment: { en: "ointment", ar: "مرهم" },
  drops: { en: "drops", ar: "قطرات" },
  injection: { en: "injection", ar: "حقنة" },
  sachet: { en: "sachet", ar: "كيس" },
  lozenge: { en: "lozenge", ar: "قرص استحلاب" },
  spray: { en: "spray", ar: "بخّاخ" },
  other: { en: "other", ar: "أخرى" },
};

export const REGIMEN_FREQUENCIES: Vocabulary<Regimen["frequency"]> = {
  OD: { en: "once daily", ar: "مرة يومياً" },
  BID: { en: "twice daily", ar: "مرتين يومياً" },
  TID: { en: "three times daily", ar: "ثلاث مرات يومياً" },
  QID: { en: "four times daily", ar: "أربع مرات يومياً" },
  Q4H: { en: "every 4 h", ar: "كل 4 ساعات" },
  Q6H: { en: "every 6 h", ar: "كل 6 ساعات" },
  Q8H: { en: "every 8 h", ar: "كل 8 ساعات" },
  Q12H: { en: "every 12 h", ar: "كل 12 ساعة" },
  EOD: { en: "every other day", ar: "يوماً بعد يوم" },
  WEEKLY: { en: "weekly", ar: "أسبوعياً" },
  ONCE: { en: "once", ar: "مرة واحدة" },
  STAT: { en: "immediately", ar: "فوراً" },
  OTHER: { en: "other", ar: "أخرى" },
};

export const REGIMEN_TIMINGS: Vocabulary<Regimen["timing"]> = {
  before_meals: { en: "before meals", ar: "قبل الطعام" },
  after_meals: { en: "after meals", ar: "بعد الطعام" },
  with_meals: { en: "with meals", ar: "مع الطعام" },
  empty_stomach: { en: "empty stomach", ar: "على معدة فارغة" },
  bedtime: { en: "at bedtime", ar: "عند النوم" },
  morning: { en: "morning", ar: "صباحاً" },
  anytime: { en: "anytime", ar: "أي وقت" },
};

/**
 * When a line says to take the medicine. A frequency in words ("one hour before breakfast") says that itself, so the
 * timing that lines may have beside it doesn't count.
 */
export const timingOf = ({ frequency, timing }: Partial<Pick<Regimen, "frequency" | "timing">>) =>
  frequency === "OTHER" ? "" : (timing ?? "");

export const REGIMEN_ROUTES: Vocabulary<Regimen["route"]> = {
  PO: { en: "PO", ar: "فموي" },
  oral_rinse: { en: "oral rinse", ar: "مضمضة" },
  topical: { en: "topical", ar: "موضعي" },
  sublingual: { en: "sublingual", ar: "تحت اللسان" },
  IM: { en: "IM", ar: "عضلي" },
  IV: { en: "IV", ar: "وريدي" },
  SC: { en: "SC", ar: "تحت الجلد" },
  inhalation: { en: "inhalation", ar: "استنشاق" },
  intranasal: { en: "intranasal", ar: "أنفي" },
  ophthalmic: { en: "ophthalmic", ar: "عيني" },
  rectal: { en: "rectal", ar: "شرجي" },
  other: { en: "other", ar: "أخرى" },
};
