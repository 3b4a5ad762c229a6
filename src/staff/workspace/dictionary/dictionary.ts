// The texts of the staff screens, a file for each language. Only a language that somebody uses is downloaded.
import type { Lang } from "../../../shell/boot/language.ts";
import type { StaffTexts } from "./en.ts";

const FILES: Record<Lang, () => Promise<{ texts: StaffTexts }>> = {
  ar: () => import("./ar.ts"),
  en: () => import("./en.ts"),
};

/** A language is missing until `loadTexts` has loaded it. */
export const STR: Partial<Record<Lang, StaffTexts>> = {};

/** Answers whether the language is loaded now. */
export async function loadTexts(lang: Lang): Promise<boolean> {
  try {
    STR[lang] ??= (await FILES[lang]()).texts;
    return true;
  } catch {
    return false; // no network just now
  }
}
