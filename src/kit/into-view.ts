import { scrollBehavior } from "./scroll-behavior.ts";

/** For what unfolds below a button, also as its `ref`: on a phone it would open below the edge of the screen. */
export const intoView = (element: Element | null | undefined): void =>
  element?.scrollIntoView({ block: "nearest", behavior: scrollBehavior() });
