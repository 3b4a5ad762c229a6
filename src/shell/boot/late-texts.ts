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

/** Addresses of the texts that a page begins with. */
export type TextFiles = Record<Lang, string[]>;

/**
 * Runs in the head of the page, once its language is known: the texts come together with the scripts. They come as plain
 * files, which `load-module.ts` can ask for again when one fails.
 */
export function fetchTextsEarly(files: TextFiles): void {
  for (const href of files[document.documentElement.lang === "en" ? "en" : "ar"]) {
    const link = document.createElement("link");
    document.head.append(Object.assign(link, { rel: "preload", as: "fetch", crossOrigin: "", href }));
  }
}
