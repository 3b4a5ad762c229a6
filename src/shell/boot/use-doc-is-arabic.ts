// Whether the page is in Arabic, for parts that show on every page. It follows when the person switches the language.
import { useSyncExternalStore } from "react";
import { docIsArabic } from "./language.ts";

export const useDocIsArabic = (): boolean => useSyncExternalStore(watchLanguage, docIsArabic);

function watchLanguage(onChange: () => void): () => void {
  const watch = new MutationObserver(onChange);
  watch.observe(document.documentElement, { attributeFilter: ["lang"] });
  return () => watch.disconnect();
}
