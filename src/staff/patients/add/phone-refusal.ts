// Says what is wrong with a typed phone number. An empty one is fine: a patient may have no phone.
import { type ParsedPhone, parsePhone } from "../../../data/tables/phones.ts";

/**
 * Taken from the parser's own failure type, so a key below that the parser doesn't know is a type
 * error.
 */
type Reason = Extract<ParsedPhone, { ok: false }>["reason"];
type Refusal = { en: string; ar: string };

const NOT_A_NUMBER: Refusal = {
  en: "Enter a real number, e.g. 0770 123 4567.",
  ar: "أدخل رقماً صحيحاً، مثل 0770 123 4567.",
};

/**
 * Partial on purpose of the lookup below: a reason without an entry gets the general text.
 */
const REFUSALS: Partial<Record<Reason, Refusal>> = {
  too_short: {
    en: "Too short — an Iraqi number is 07 followed by 9 digits (11 total).",
    ar: "الرقم قصير — رقم عراقي يبدأ بـ 07 ويتكوّن من 11 رقماً.",
  },
  too_long: {
    en: "Too long — an Iraqi number is 07 followed by 9 digits (11 total).",
    ar: "الرقم طويل — رقم عراقي يبدأ بـ 07 ويتكوّن من 11 رقماً.",
  },
  bad_local: {
    en: "Not an Iraqi mobile — it must start with 07.",
    ar: "ليس رقم موبايل عراقي — يجب أن يبدأ بـ 07.",
  },
};

/**
 * Null means that nothing stands in the way of saving. Spaces alone count as empty and never reach
 * the parser.
 */
export function phoneRefusalMessage(text: string, isAr: boolean): string | null {
  if (!text.trim()) return null;
  const phone = parsePhone(text);
  if (phone.ok) return null;
  // "0660 123 4567" gets the text about 07, while "none" has no entry of its own and falls back to
  // the request for a real number.
  return (REFUSALS[phone.reason] ?? NOT_A_NUMBER)[isAr ? "ar" : "en"];
}
