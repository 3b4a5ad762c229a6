import { scrollerOf } from "./keyboard/use-reveal-focused.ts";

/** For a part that comes late, and pushes what is below it by `px`: what people already use there stays where it is. */
export function keepPlace(late: HTMLElement, px: number): void {
  const scroller = scrollerOf(late);
  // At the very top no browser keeps the place by itself, and Safari nowhere.
  if (scroller?.scrollTop && CSS.supports("overflow-anchor", "auto")) return;
  scroller?.scrollBy({ top: px, behavior: "instant" });
}
