// The texts of an app, a file for each language. Only a language that somebody uses is downloaded.
import type { Lang } from "./language.ts";

export function lateTexts<Texts>(files: Record<Lang, () => Promise<{ texts: Texts }>>) {
  /** A language is missing until `loadTexts` has loaded it. */
  const STR: Partial<Record<Lang, Texts>> = {};

  /** Answers whether the language is loaded now. */
  async function loadTexts(lang: Lang): Promise<boolean> {
    try {
      STR[lang] ??= (await files[lang]()).texts;
      return true;
    } catch {
      return false; // no network just now
    }
  }
  return { STR, loadTexts };
}
