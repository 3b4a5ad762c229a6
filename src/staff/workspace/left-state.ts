// What a screen was showing when somebody left it: the browser's Back shows it again. A screen that is opened anew begins
// afresh. Filters and searches may name patients, so they lie in the page's memory. What names nobody, such as a day, lies in
// the browser's history with the page, also when it is loaded anew.
import { useEffect, useRef, useState } from "react";
import { recall, remember, scopeTo } from "../../data/page-memory.ts";
import type { Id } from "../../data/records/session.ts";
import { useStaff } from "./staff-context.tsx";

const LIFETIME_MS = 30 * 60_000;

/** Like `useState`, in the page's memory. `name` tells the states of all screens apart. */
export function useLeftState<Value>(name: string, atStart: Value) {
  const { clinic, clinician } = useStaff().session;
  // Web views that don't tell the place in their history keep nothing.
  const [place] = useState(() => window.navigation?.currentEntry?.key);
  const key = `${name}:${place}`;
  const [value, setValue] = useState<Value>(() => {
    scopeTo(clinic.id, clinician.id);
    return recall<Value>(key, LIFETIME_MS) ?? atStart;
  });
  const latest = useRef(value);
  latest.current = value;
  useEffect(() => () => void (place && remember(key, latest.current)), [place, key]);
  return [value, setValue] as const;
}

export const keepWithPage = (name: string, value: unknown): void =>
  history.replaceState({ ...history.state, [name]: value }, "");

export const keptWithPage = <Value>(name: string): Value | null => history.state?.[name] ?? null;

const ROW = "leftRow";
export const noteLeftRow = (id: Id | null): void => keepWithPage(ROW, id);

/**
 * Staff work through a list from one patient to the next, so the way back leads to the row that they left. Answers the row's
 * place in the list; -1 for somebody who hasn't come back from there. To be called by what mounts when the rows are known.
 * `mark` is the attribute that names the row on its button.
 */
export function useLeftRow(placeOf: (id: Id) => number, mark: string): number {
  const [left] = useState(() => {
    const id = keptWithPage<Id>(ROW);
    return { id, place: id ? placeOf(id) : -1 };
  });
  useEffect(() => {
    if (!left.id || left.place < 0) return;
    noteLeftRow(null);
    const selector = `[${mark}="${CSS.escape(left.id)}"]`;
    // The browser restores a position of its own first.
    requestAnimationFrame(() => {
      const button = document.querySelector<HTMLElement>(selector);
      button?.scrollIntoView({ block: "center" });
      button?.focus({ preventScroll: true });
    });
  }, [left, mark]);
  return left.place;
}
