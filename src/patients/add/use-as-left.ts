// Who comes back to the form by the browser's way back finds it as he left it: to look at another file, or to change the
// language, costs nothing that was typed. Who opens it anew gets an empty one, so that no patient gets another's history;
// only what could not be saved after he had left stands there again.
import { useEffect, useRef, useState } from "react";
import { forget, recall, remember } from "../../data/page-memory.ts";
import { useKept } from "../use-kept.ts";

const LIFETIME_MS = 30 * 60_000;
/** Later the form would be taken for an empty one. */
const UNSAVED_MS = 120_000;

/** Not every web view tells. */
const placeInHistory = () => window.navigation?.currentEntry?.key;

/** Gives what was left of this part of the form, and where to put what is to be kept of it now. */
export function useAsLeft<Part>(name: string) {
  const [place] = useState(placeInHistory);
  const anywhere = `add:${name}`;
  const here = `${anywhere}:${place}`;
  const left = useKept(() => recall<Part>(here, LIFETIME_MS) ?? recall<Part>(anywhere, UNSAVED_MS));
  const now = useRef<Part | null>(null);
  useEffect(() => {
    forget(here);
    forget(anywhere);
    return () => {
      if (now.current !== null && placeInHistory() !== place) remember(here, now.current);
    };
  }, [here, anywhere, place]);
  return { left, now, keepUnsaved: (part: Part) => remember(anywhere, part) };
}
