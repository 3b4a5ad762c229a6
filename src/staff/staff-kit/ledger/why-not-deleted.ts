import { isRetryable, statusOf } from "../../../data/requests/request-errors.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import { wordsOfRefusal } from "../../workspace/words-of-refusal.ts";

const UNCLEAR = {
  en: "The clinic hasn’t confirmed the deletion. Check the connection and try again.",
  ar: "لم يتأكّد الحذف — تحقّق من الاتصال وأعد المحاولة.",
};

/** What to tell somebody whose deletion failed. `refused` stands before the clinic's own words, if it has any. */
export function whyNotDeleted(error: unknown, lang: Lang, refused = ""): string {
  if (isRetryable(statusOf(error))) return UNCLEAR[lang];
  return [refused, wordsOfRefusal(error, lang)].join(" ").trim() || UNCLEAR[lang];
}
