// Keeps a half-typed patient while the person looks at another file or changes the language. The browser's Back button
// shows the form as it was left. A form that is opened anew is empty, so that no patient gets another's history, unless
// a save has failed after the person had left.
import { useEffect, useRef, useState } from "react";
import { forget, recall, remember } from "../../../data/page-memory.ts";
import { useKept } from "../use-kept.ts";

const LIFETIME_MS = 30 * 60_000;
/** For a failed save. After this long, people expect an empty form. */
const UNSAVED_MS = 120_000;

/** Undefined in web views that don't tell. */
const placeInHistory = () => window.navigation?.currentEntry?.key;

/** `left` is what was kept of this part of the form. Whatever `now` holds when the person leaves is kept. */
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
