// Says where a half-typed text is, for the question before it is lost. Its screen may have been left by then, and another
// language chosen.
import type { Patient } from "../../data/records/patients.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { docIsArabic } from "../../shell/boot/language.ts";
import { STR } from "./dictionary/dictionary.ts";
import { screenForPath } from "./screens/screen-table.ts";
import { screenTitle } from "./screens/screen-title.ts";

export type Named = Pick<Patient, "fullName" | "fullNameAr">;

const COPY = {
  en: { file: (name: string) => `the file of ${name}`, screen: (title: string) => `“${title}”` },
  ar: { file: (name: string) => `ملف ${name}`, screen: (title: string) => `«${title}»` },
};

/** `title` is for what doesn't belong to the screen at `path`. */
export function placeInWords(path: string, patient?: Named, title?: string): string | undefined {
  const isAr = docIsArabic();
  const lang = isAr ? "ar" : "en";
  if (title) return COPY[lang].screen(title);
  const screen = screenForPath(path);
  const name = inLanguage(patient?.fullName, patient?.fullNameAr, isAr);
  const alone = `\u2068${name}\u2069`;
  if (name && screen === "profiles") return COPY[lang].file(alone);
  const texts = STR[lang];
  const heading = texts && COPY[lang].screen(screenTitle(screen, texts));
  return heading && name ? `${heading} (${alone})` : heading;
}
