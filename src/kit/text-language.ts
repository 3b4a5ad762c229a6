// The language of what people have typed. It may be another one than the page's, and Arabic also stands in fields that
// are meant for English.
import type { Lang } from "../data/tables/in-language.ts";

/** The direction in which a text runs. Its first letter decides, not the page. */
export const directionOf = (text: string): "rtl" | "ltr" =>
  /^\P{L}*[\p{Script=Arabic}\p{Script=Hebrew}]/u.test(text) ? "rtl" : "ltr";

/** For the element that shows the text, so that it is read aloud and set as it was written. */
export function asWritten(text: string): { lang?: Lang; dir?: "rtl" | "ltr" } {
  if (!/\p{L}/u.test(text)) return {};
  const dir = directionOf(text);
  return { lang: dir === "rtl" ? "ar" : "en", dir };
}
