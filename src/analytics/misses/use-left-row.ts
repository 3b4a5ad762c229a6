// Staff work through the list from one patient to the next. So the way back from "Book again" leads to the row that they
// left. The browser's history keeps its id with the page.
import { useEffect, useState } from "react";
import type { Id } from "../../data/records/session.ts";

export const noteLeftRow = (id: Id): void => history.replaceState({ missedId: id }, "");

/** Its place in the list; -1 for somebody who hasn't come back from there. */
export function useLeftRow(rows: { id: Id }[]): number {
  const [left] = useState(() => rows.findIndex(({ id }) => id === history.state?.missedId));
  useEffect(() => {
    if (left < 0) return;
    history.replaceState(null, "");
    // The browser restores a position of its own first.
    requestAnimationFrame(() => {
      const row = document.querySelectorAll("[data-anx-miss-row]")[left];
      row?.scrollIntoView({ block: "center" });
      row?.querySelector("button")?.focus({ preventScroll: true });
    });
  }, [left]);
  return left;
}
