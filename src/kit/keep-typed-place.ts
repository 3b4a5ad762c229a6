// Whoever types looks at the field. So when something comes or goes above it by itself, the page scrolls by as much, and the field
// stays where it is on the screen. Browsers keep only what stands at the top of the screen in its place, and Safari nothing.
import { isPressed } from "./is-pressed.ts";
import { scrollerOf } from "./keyboard/use-reveal-focused.ts";
import { scrolledAround } from "./moved-rows.ts";

const TYPED_IN = "textarea:focus, input:not([type=checkbox], [type=radio], [type=file]):focus";

/** The `ref` of an element around fields and what comes above them. */
export function keepTypedPlace(box: HTMLElement | null) {
  if (!box) return;
  let typed: { field: HTMLElement; top: number; scrolled: number } | null = null;
  const note = () => {
    const field = box.querySelector<HTMLElement>(TYPED_IN);
    const { top = 0, bottom = 0 } = field?.getBoundingClientRect() ?? {};
    const isSeen = bottom > 0 && top < innerHeight;
    typed = field && isSeen ? { field, top, scrolled: scrolledAround(field) } : null;
    // Otherwise the browser would scroll too.
    box.style.overflowAnchor = typed ? "none" : "";
  };
  const look = () => {
    if (!typed) return;
    const { field, top, scrolled } = typed;
    const isStill = field.isConnected && !isPressed() && scrolledAround(field) === scrolled;
    const px = isStill ? field.getBoundingClientRect().top - top : 0;
    if (px) scrollerOf(field)?.scrollBy({ top: px, behavior: "instant" });
    note();
  };
  const changes = new MutationObserver(look);
  changes.observe(box, { childList: true, subtree: true });
  const sizes = new ResizeObserver(look);
  sizes.observe(box);
  const listening = new AbortController();
  const { signal } = listening;
  box.addEventListener("focusin", note, { signal });
  box.addEventListener("focusout", () => queueMicrotask(note), { signal });
  document.addEventListener("scroll", note, { signal, capture: true, passive: true });
  return () => {
    listening.abort();
    changes.disconnect();
    sizes.disconnect();
  };
}
