// The elements that the Tab key reaches within an element, in order.
const FOCUSABLE =
  "a[href], button, input, select, textarea, summary, audio[controls], video[controls], [contenteditable], [tabindex]";

export function tabStops(element: Element): HTMLElement[] {
  return [...element.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (stop) =>
      stop.tabIndex >= 0 &&
      !stop.matches(":disabled") &&
      !stop.closest("[inert]") &&
      stop.getClientRects().length > 0 &&
      getComputedStyle(stop).visibility === "visible",
  );
}
