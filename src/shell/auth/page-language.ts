// The language of a page outside the app. It starts as the one that the page was first painted in, so that nothing
// flips when the code runs. A choice is kept for this surface and, in the cookie, for every page.
import { useCallback, useLayoutEffect, useState } from "react";
import { deviceStorage } from "../../data/device-storage.ts";
import {
  LANG_KEYS,
  type Lang,
  pickLang,
  readStoredLang,
  type Surface,
  showLang,
  writeLangCookie,
} from "../boot/language.ts";

export function usePageLanguage(surface: Surface): [Lang, (lang: Lang) => void] {
  const [lang, setLang] = useState(() => pickLang(readStoredLang(surface), document.documentElement.lang));

  useLayoutEffect(() => showLang(lang), [lang]);

  const chooseLang = useCallback(
    (next: Lang) => {
      setLang(next);
      deviceStorage.write(LANG_KEYS[surface], next);
      writeLangCookie(next);
    },
    [surface],
  );
  return [lang, chooseLang];
}
