// Keeps the place of people who use the keyboard. When the focused control disappears, because its row was cleared or
// moved or its reply was sent, the focus goes to the same control of the row, or else to the next row.
import { type FocusEvent, useLayoutEffect, useRef } from "react";

const ROW = "[data-notif-row]";
const CONTROLS = ["[data-notif-done]", "[data-notif-pin]", "[data-notif-reply-btn]"];

function controlOf(element: Element): string {
  if (element.closest("form")) return "[data-notif-reply-input]";
  return CONTROLS.find((control) => element.matches(control)) ?? "button";
}

/** Spread the answer on the element around the rows. */
export function useFocusPlace() {
  const ref = useRef<HTMLDivElement>(null);
  const place = useRef<{ id: string; control: string } | null>(null);
  /** The ids of the rows at the last render. */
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
      // Never the neighbour's clear button: a key that is held down would clear one row after another.
      const target =
        row?.querySelector<HTMLElement>(control) ??
        row?.querySelector<HTMLElement>("[data-notif-reply-btn]") ??
        neighbour?.querySelector("button");
      target?.focus({ preventScroll: true });
      // The list must not jump while somebody uses the mouse.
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
