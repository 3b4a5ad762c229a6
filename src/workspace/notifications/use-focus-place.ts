// Whoever works by keyboard goes on from the same place when what had the focus is gone: its row was cleared or has
// moved to another section, or its reply was sent.
import { type FocusEvent, useLayoutEffect, useRef } from "react";

const ROW = "[data-notif-row]";
const CONTROLS = ["[data-notif-done]", "[data-notif-pin]", "[data-notif-reply-btn]"];

function controlOf(element: Element): string {
  if (element.closest("form")) return "[data-notif-reply-input]";
  return CONTROLS.find((control) => element.matches(control)) ?? "button";
}

/** For the element around the rows. */
export function useFocusPlace() {
  const ref = useRef<HTMLDivElement>(null);
  const place = useRef<{ id: string; control: string } | null>(null);
  /** The ids of the rows as they stood before. */
  const order = useRef<string[]>([]);

  useLayoutEffect(() => {
    const found = [...(ref.current?.querySelectorAll<HTMLElement>(ROW) ?? [])];
    const rows = new Map(found.map((row) => [row.dataset.notifRow ?? "", row]));
    if (place.current && document.activeElement === document.body) {
      const { id, control } = place.current;
      const row = rows.get(id);
      const at = order.current.indexOf(id);
      const nearest = [...order.current.slice(at + 1), ...order.current.slice(0, at).reverse()];
      const neighbour = rows.get(nearest.find((other) => rows.has(other)) ?? "");
      // never the neighbour's own clear button: a key that is held down would clear one after another
      const target =
        row?.querySelector<HTMLElement>(control) ??
        row?.querySelector<HTMLElement>("[data-notif-reply-btn]") ??
        neighbour?.querySelector("button");
      target?.focus({ preventScroll: true });
      // with a mouse in the hand the list must not jump
      if (target?.matches(":focus-visible")) target.scrollIntoView({ block: "nearest" });
    }
    order.current = [...rows.keys()];
  });

  const onFocus = ({ target }: FocusEvent) => {
    const id = target.closest<HTMLElement>(ROW)?.dataset.notifRow;
    place.current = id ? { id, control: controlOf(target) } : null;
  };
  return { ref, onFocus };
}
