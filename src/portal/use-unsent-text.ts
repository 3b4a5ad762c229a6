// What a patient is writing. They are asked before it goes with the page or a sign-out, and read it if their session's end took it.
import { useEffect } from "react";
import { watchLosses } from "../data/page-losses.ts";

export function useUnsentText(isUnsent: boolean): void {
  useEffect(() => (isUnsent ? watchLosses(() => ({ what: "text" })) : undefined), [isUnsent]);
}
