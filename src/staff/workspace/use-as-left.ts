// What a screen was showing when somebody left it: the browser's Back shows it again. A screen that is opened anew begins
// afresh.
import { useCallback, useEffect, useRef, useState } from "react";
import { forget, recall, remember } from "../../data/page-memory.ts";
import type { Id } from "../../data/records/session.ts";
import { useKept } from "./use-kept.ts";

const LIFETIME_MS = 30 * 60_000;

/** Undefined in web views that don't tell. In these nothing is kept in memory. */
const placeInHistory = () => window.navigation?.currentEntry?.key;

const keepInHistory = (name: string, value: unknown): void =>
  history.replaceState({ ...history.state, [name]: value }, "");

/**
 * `left` is what was kept when somebody left, or null. `keep` takes what to show when they come back. `name` tells apart what
 * the screens keep. It may name patients, so it lies in the page's memory. What names nobody, such as a day, lies in the
 * browser's history with the page, also when that is loaded anew.
 */
export function useAsLeft<Value>(name: string, namesNobody = false) {
  const [place] = useState(placeInHistory);
  const key = `${name}:${place}`;
  const left = useKept<Value | null>(() =>
    namesNobody
      ? (history.state?.[name] ?? null)
      : (recall<{ current: Value | null }>(key, LIFETIME_MS)?.current ?? null),
  );
  const latest = useRef(left);
  useEffect(() => {
    if (namesNobody || !place) return;
    forget(key);
    // Kept with its ref: a save that ends after the person has left still takes out what is saved.
    return () => void (placeInHistory() === place || remember(key, latest));
  }, [namesNobody, place, key]);
  const keep = useCallback(
    (value: Value | null) => {
      latest.current = value;
      if (namesNobody) keepInHistory(name, value);
    },
    [name, namesNobody],
  );
  return { left, keep };
}

/** `useState` for what is shown as it was left. */
export function useLeftState<Value>(name: string, atStart: Value) {
  const { left, keep } = useAsLeft<Value>(name);
  const [value, setValue] = useState<Value>(left ?? atStart);
  useEffect(() => keep(value), [keep, value]);
  return [value, setValue] as const;
}

const ROW = "leftRow";
export const noteLeftRow = (id: Id): void => keepInHistory(ROW, id);

/**
 * Staff work through a list from one patient to the next, so the way back leads to the row that they left. Answers the row's
 * place in the list; -1 for somebody who hasn't come back from there. To be called by what mounts when the rows are known.
 * `mark` is the attribute that names the row on its button.
 */
export function useLeftRow(placeOf: (id: Id) => number, mark: string): number {
  const { left: id, keep } = useAsLeft<Id>(ROW, true);
  const [place] = useState(() => (id ? placeOf(id) : -1));
  useEffect(() => {
    if (!id || place < 0) return;
    keep(null);
    const selector = `[${mark}="${CSS.escape(id)}"]`;
    // The browser restores a position of its own first.
    requestAnimationFrame(() => {
      const button = document.querySelector<HTMLElement>(selector);
      button?.scrollIntoView({ block: "center" });
      button?.focus({ preventScroll: true });
    });
  }, [id, place, keep, mark]);
  return place;
}
