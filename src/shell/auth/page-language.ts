// The language of a page in front of the app. It opens in the one that the page was painted in, so that
// nothing flips once the code runs; a choice made here is kept for the surface and, in the cookie, for all.
import { useLayoutEffect, useState } from "react";
import { LANG_KEYS, type Lang, pickLang, type Surface, writeLangCookie } from "../boot/language.ts";

/** What a language button reads: the name of the other language, in that language. */
export const OTHER_LANGUAGE: Record<Lang, string> = { ar: "English", en: "العربية" };

function startLanguage(surface: Surface): Lang {
  let stored: string | null = null;
  try {
    stored = localStorage.getItem(LANG_KEYS[surface]);
  } catch {
    // reads as nothing stored
  }
  return pickLang(stored, document.documentElement.lang);
}

export function usePageLanguage(surface: Surface): [Lang, (lang: Lang) => void] {
  const [lang, setLang] = useState(() => startLanguage(surface));

  useLayoutEffect(() => {
    document.documentElement.lang = lang;
    document.documentElement.dir = lang === "ar" ? "rtl" : "ltr";
  }, [lang]);

  const chooseLang = (next: Lang) => {
    setLang(next);
    try {
      localStorage.setItem(LANG_KEYS[surface], next);
    } catch {
      // the cookie may still carry it
    }
    writeLangCookie(next);
  };
  return [lang, chooseLang];
}
