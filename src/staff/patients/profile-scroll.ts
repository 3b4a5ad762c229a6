// Finds and moves the element that scrolls the patient screens: the main area on a phone, otherwise the document.

const ONE_SCROLLER = '[data-role="app-content"][data-app-scroll="one"] > [data-role="app-main"]';

/** Looked up each time, because it depends on the width of the window. */
export function profileScrollEl(): Element {
  const main = document.querySelector(ONE_SCROLLER);
  if (main && getComputedStyle(main).overflowY === "auto") return main;
  return document.scrollingElement ?? document.documentElement;
}

export const profileIsOneScroller = (): boolean => profileScrollEl() !== document.scrollingElement;

export const profileScrollTop = (): number => profileScrollEl().scrollTop;

/** Returns nothing, although newer browsers return a promise here, so that an effect can end with this call. */
export function profileScrollTo(top: number, behavior: ScrollBehavior = "instant"): void {
  profileScrollEl().scrollTo({ top: Math.max(0, top), behavior });
}
