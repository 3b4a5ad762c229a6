// Staff work through a list from one patient to the next. So the way back from a patient leads to the row that they left.
// The browser's history keeps its id with the page.
import { useEffect, useState } from "react";
import type { Id } from "../../data/records/session.ts";

export const noteLeftRow = (id: Id | null): void =>
  history.replaceState({ ...history.state, leftRow: id }, "");

/**
 * The row's place in the list; -1 for somebody who hasn't come back from there. To be called by what mounts when the rows
 * are known. `mark` is the attribute that names the row on its button.
 */
export function useLeftRow(placeOf: (id: Id) => number, mark: string): number {
  const [left] = useState(() => {
    const id: Id | null = history.state?.leftRow ?? null;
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
