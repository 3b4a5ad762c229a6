// Whoever types looks at the field. So when something comes or goes above it by itself, the page scrolls by as much, and the field
// stays where it is on the screen. Browsers keep only what stands at the top of the screen in its place, and Safari nothing.
import { isPressed } from "./is-pressed.ts";
import { scrollerOf } from "./keyboard/use-reveal-focused.ts";
import { scrolledAround } from "./moved-rows.ts";

const TYPED_IN = "textarea, input:not([type=checkbox], [type=radio], [type=file])";

/** The `ref` of an element around fields and what comes above them. */
export function keepTypedPlace(box: HTMLElement | null) {
  if (!box) return;
  let typed: { field: Element; top: number; scrolled: number } | null = null;
  const note = () => {
    const field = document.activeElement;
    const isTypedIn = field && box.contains(field) && field.matches(TYPED_IN) && isOnScreen(field);
    typed = isTypedIn ? { field, top: topOf(field), scrolled: scrolledAround(field) } : null;
    // Otherwise the browser would scroll as well.
    box.style.overflowAnchor = typed ? "none" : "";
  };
  const look = () => {
    if (!typed) return;
    const { field, top, scrolled } = typed;
    const scroller = scrollerOf(box);
    const by = scrolledAround(field) - scrolled;
    // A page that has become shorter may have scrolled back by itself, to its end.
    const isScrolled = by > 0 || (by < 0 && !isAtEnd(scroller));
    const px = isScrolled || isPressed() || !field.isConnected ? 0 : topOf(field) - top;
    if (px) scroller?.scrollBy({ top: px, behavior: "instant" });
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

const topOf = (field: Element): number => field.getBoundingClientRect().top;

const isOnScreen = (field: Element): boolean =>
  topOf(field) < innerHeight && field.getBoundingClientRect().bottom > 0;

const isAtEnd = (scroller: Element | null): boolean =>
  scroller !== null && scroller.scrollTop + scroller.clientHeight >= scroller.scrollHeight - 1;
