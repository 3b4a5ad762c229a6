// The page's language for what stands beside it: follows when the person chooses the other one.
import { useSyncExternalStore } from "react";
import { docIsArabic } from "./language.ts";

export const useDocIsArabic = (): boolean => useSyncExternalStore(watchLanguage, docIsArabic);

function watchLanguage(onChange: () => void): () => void {
  const watch = new MutationObserver(onChange);
  watch.observe(document.documentElement, { attributeFilter: ["lang"] });
  return () => watch.disconnect();
}
