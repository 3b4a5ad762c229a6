// What scrolls the patient screens: on a phone the main area, else the document.

const ONE_SCROLLER = '[data-role="app-content"][data-app-scroll="one"] > [data-role="app-main"]';

/** Found anew each time: it changes with the width of the window. */
export function profileScrollEl(): Element {
  const main = document.querySelector(ONE_SCROLLER);
  if (main && getComputedStyle(main).overflowY === "auto") return main;
  return document.scrollingElement ?? document.documentElement;
}

export const profileIsOneScroller = (): boolean => profileScrollEl() !== document.scrollingElement;

export const profileScrollTop = (): number => profileScrollEl().scrollTop;

/** Gives nothing, so that an effect may end with it: newer browsers answer a scroll with a promise. */
export function profileScrollTo(top: number, smooth = false): void {
  profileScrollEl().scrollTo({ top: Math.max(0, top), behavior: smooth ? "smooth" : "instant" });
}
