// How a line of a prescription is printed: the name of the medicine, and what the patient does with it.
import type { Regimen } from "../records/chart.ts";
import { arabicDuration } from "./arabic-duration.ts";
import {
  NOTHING,
  REGIMEN_ROUTES,
  timingOf,
  type Vocabulary,
  type Words,
  withStrength,
  wordsFor,
} from "./regimens.ts";

const RX_FORMS: Vocabulary<Regimen["form"]> = {
  tablet: { en: "Tab.", ar: "قرص" },
  capsule: { en: "Cap.", ar: "كبسولة" },
  syrup: { en: "Syr.", ar: "شراب" },
  suspension: { en: "Mist.", ar: "معلّق" },
  rinse: { en: "Mouthwash", ar: "مضمضة" },
  gel: { en: "Gel", ar: "جل" },
  ointment: { en: "Oint.", ar: "مرهم" },
  drops: { en: "Gtt.", ar: "قطرة" },
  injection: { en: "Inj.", ar: "حقنة" },
  sachet: { en: "Sach.", ar: "كيس" },
  lozenge: { en: "Loz.", ar: "قرص استحلاب" },
  spray: { en: "Spray", ar: "بخّاخ" },
  other: NOTHING,
};

const RX_FREQUENCIES: Omit<Vocabulary<Regimen["frequency"]>, "OTHER"> = {
  OD: { en: "once daily", ar: "مرة يومياً" },
  BID: { en: "twice daily", ar: "مرتين يومياً" },
  TID: { en: "three times daily", ar: "ثلاث مرات يومياً" },
  QID: { en: "four times daily", ar: "أربع مرات يومياً" },
  Q4H: { en: "every 4 hours", ar: "كل 4 ساعات" },
  Q6H: { en: "every 6 hours", ar: "كل 6 ساعات" },
  Q8H: { en: "every 8 hours", ar: "كل 8 ساعات" },
  Q12H: { en: "every 12 hours", ar: "كل 12 ساعة" },
  EOD: { en: "every other day", ar: "يوماً بعد يوم" },
  WEEKLY: { en: "weekly", ar: "أسبوعياً" },
  ONCE: { en: "single dose", ar: "جرعة واحدة" },
  STAT: { en: "immediately", ar: "حالاً" },
};

const RX_TIMINGS: Vocabulary<Regimen["timing"]> = {
  before_meals: { en: "before meals", ar: "قبل الطعام" },
  after_meals: { en: "after meals", ar: "بعد الطعام" },
  with_meals: { en: "with meals", ar: "مع الطعام" },
  empty_stomach: { en: "on an empty stomach", ar: "على معدة فارغة" },
  bedtime: { en: "at bedtime", ar: "قبل النوم" },
  morning: { en: "in the morning", ar: "صباحاً" },
  anytime: NOTHING,
};

/** The same short names that staff choose from. */
const RX_ROUTES: Vocabulary<Regimen["route"]> = {
  ...REGIMEN_ROUTES,
  PO: NOTHING,
  oral_rinse: { en: "oral rinse", ar: "مضمضة فموية" },
  other: NOTHING,
};

const AS_NEEDED: Words = { en: "PRN", ar: "عند الحاجة" };

export type SigLine = {
  /** Empty, like `route`, when there is no word for it. */
  form: string;
  /** In Latin letters, with the strength. */
  name: string;
  /** Dose, frequency, timing and duration, as far as they are known. */
  sig: string[];
  route: string;
};

/** A code that no table has is left out. */
export function composeSigLine(regimen: Regimen, lang: keyof Words): SigLine {
  const { drugName, strength, doseQty, frequency, frequencyText, prn, duration } = regimen;
  return {
    form: wordsFor(RX_FORMS, lang, regimen.form),
    name: withStrength(drugName, strength),
    sig: [
      doseQty,
      frequency === "OTHER" ? frequencyText : wordsFor(RX_FREQUENCIES, lang, frequency),
      prn ? AS_NEEDED[lang] : "",
      wordsFor(RX_TIMINGS, lang, timingOf(regimen)),
      lang === "ar" ? arabicDuration(duration) : duration,
    ].filter((part) => part?.trim()),
    route: wordsFor(RX_ROUTES, lang, regimen.route),
  };
}
