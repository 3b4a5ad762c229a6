// Who comes back to the form by the browser's way back finds it as he left it: to look at another file, or to change the
// language, costs nothing that was typed. Who opens it anew gets an empty one, so that no patient gets another's history.
import { useEffect, useRef, useState } from "react";
import { forget, recall, remember, scopeTo } from "../../data/page-memory.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

const LIFETIME_MS = 30 * 60_000;

/** Not every web view tells. */
const placeInHistory = () => window.navigation?.currentEntry?.key;

/** Gives what was left of this part of the form, and where to put what is to be kept of it now. */
export function useAsLeft<Part>(name: string) {
  const { clinic, clinician } = useStaff().session;
  const [place] = useState(placeInHistory);
  const key = `add:${name}:${place}`;
  const [left] = useState(() => {
    scopeTo(clinic.id, clinician.id);
    return recall<Part>(key, LIFETIME_MS);
  });
  const now = useRef<Part | null>(null);
  useEffect(() => {
    forget(key);
    return () => {
      if (now.current !== null && placeInHistory() !== place) remember(key, now.current);
    };
  }, [key, place]);
  return { left, now };
}
