// On a phone, what opens below a button would lie below the edge of the screen or behind its navigation bar. These bring
// it into view, with as little scrolling as possible. Style sheets say how much room the bars need.
import { isPressed } from "./is-pressed.ts";
import { scrollBehavior } from "./scroll-behavior.ts";

export const intoView = (element: Element | null | undefined): void =>
  element?.scrollIntoView({ block: "nearest", behavior: scrollBehavior() });

/** The `ref` of what a press opens. What is still open when somebody comes back to its screen moves nothing. */
export const openedIntoView = (element: Element | null): void => {
  if (isPressed()) intoView(element);
};

/** Called by the button of a part that unfolds, for parts that may be open from the start. */
export const unfoldedIntoView = (part: Element | null | undefined): void =>
  void requestAnimationFrame(() => intoView(part));
