// What a refusal says to people. The staff's first page loads this, so it stands apart from the forms.
import { statusOf, wordsOf } from "../../data/requests/request-errors.ts";
import type { Lang } from "../../shell/boot/language.ts";

/** A proxy in front of the clinic's server may take less than the clinic does. It has no words for people. */
const TOO_LARGE = {
  en: "This is too large for the clinic’s server. Tell whoever runs it.",
  ar: "الحجم أكبر مما يقبله خادم العيادة. أبلغ المسؤول عنه.",
};

/** Undefined when the clinic only refuses. */
export function wordsOfRefusal(error: unknown, lang: Lang): string | undefined {
  const { messageAr, messageEn } = wordsOf(error);
  const words = lang === "ar" ? messageAr : messageEn;
  return words || (statusOf(error) === 413 ? TOO_LARGE[lang] : undefined);
}
