// Reads what this page keeps in its memory for a screen, after dropping what belongs to another person or clinic.
import { useState } from "react";
import { scopeTo } from "../../data/page-memory.ts";
import { useStaff } from "./staff-context.tsx";

/** Calls `take` once, when the screen opens. */
export function useKept<Value>(take: () => Value): Value {
  const { clinic, clinician } = useStaff().session;
  const [kept] = useState(() => {
    scopeTo(clinic.id, clinician.id);
    return take();
  });
  return kept;
}
