// The portal's language: the one that the patient has chosen, and always Arabic at a clinic that offers no English. What an
// operator chooses in a preview holds only for them.
import { useCallback, useLayoutEffect, useRef, useState } from "react";
import { deviceStorage } from "../../data/device-storage.ts";
import type { ClinicBrand } from "../../data/records/portal.ts";
import { LANG_KEYS, type Lang, showLang, writeLangCookie } from "../../shell/boot/language.ts";
import { loadTexts } from "../dictionary/dictionary.ts";
import { englishEnabled } from "../portal-context.ts";

export function usePortalLanguage(firstLang: Lang, brand: ClinicBrand | null, isPreview: boolean) {
  const [chosen, setChosen] = useState(firstLang);
  const hasEnglish = englishEnabled(brand);
  const lang = hasEnglish ? chosen : "ar";
  const latest = useRef(chosen);
  latest.current = chosen;

  useLayoutEffect(() => showLang(lang), [lang]);

  const toggleLang = useCallback(async () => {
    if (!hasEnglish) return;
    const next = latest.current === "en" ? "ar" : "en";
    // Without a network the page stays in the language whose texts it has.
    if (!(await loadTexts(next))) return;
    setChosen(next);
    if (isPreview) return;
    deviceStorage.write(LANG_KEYS.portal, next);
    writeLangCookie(next);
  }, [hasEnglish, isPreview]);

  return { lang, toggleLang };
}
