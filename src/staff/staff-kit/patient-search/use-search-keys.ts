// In the search field, Enter opens the only hit and the down arrow moves to the first one. Both wait for the answer to
// what was typed, because until then the list still shows the hits of the search before.
import { type RefObject, useEffect, useState } from "react";
import type { Patient } from "../../../data/records/patients.ts";

export type SearchKey = "Enter" | "ArrowDown";

type Search = {
  field: RefObject<HTMLInputElement | null>;
  hits: Patient[];
  isLoading: boolean;
  /** The hits are a copy from this device, and the server's answer is on its way. */
  isCopy: boolean;
  onOpen: (patient: Patient) => void;
  onEnterList: (first: Patient) => void;
};

/** Returns the function to call with each key, and with null when the person types on. */
export function useSearchKeys({ field, hits, isLoading, isCopy, onOpen, onEnterList }: Search) {
  const [pressed, press] = useState<SearchKey | null>(null);
  useEffect(() => {
    if (!pressed || isLoading || (pressed === "Enter" && isCopy)) return;
    press(null);
    const [first] = hits;
    const hasLeftField = ![field.current, document.body].includes(document.activeElement as HTMLInputElement);
    if (!first || hasLeftField) return;
    if (pressed === "ArrowDown") onEnterList(first);
    else if (hits.length === 1 && field.current?.value.trim()) onOpen(first);
  });
  return press;
}
