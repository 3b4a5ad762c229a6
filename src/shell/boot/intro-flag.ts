// Whether the launch intro runs: not after going back or forward in the browser's history. On a staff page that is
// loaded, an inline script (`stampIntro`) decides it before the first paint. On one that is entered from another page
// of the app, the app decides it (`armIntroClientSide`), and the intro's time starts then.
import { INTRO_FLAG_ATTR, INTRO_FLAG_RUN } from "./brand.ts";

const STARTED_AT_ATTR = "data-tvr-intro-at";

/** Throws when the browser has no record of the navigation. */
function cameThroughHistory(): boolean {
  const [navigation] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
  return (navigation as PerformanceNavigationTiming).type === "back_forward";
}

/** Runs at the start of every staff page's body. */
export function stampIntro(): void {
  let flag = "off";
  try {
    if (!cameThroughHistory()) flag = INTRO_FLAG_RUN;
  } catch {
    // better no intro than one that never ends
  }
  document.documentElement.setAttribute(INTRO_FLAG_ATTR, flag);
}

export function armIntroClientSide(): "already" | "off" | "stamped" {
  const root = document.documentElement;
  if (root.hasAttribute(INTRO_FLAG_ATTR)) return "already";
  let throughHistory = false;
  try {
    throughHistory = cameThroughHistory();
  } catch {
    // counts as a fresh launch
  }
  root.setAttribute(INTRO_FLAG_ATTR, throughHistory ? "off" : INTRO_FLAG_RUN);
  if (throughHistory) return "off";
  root.setAttribute(STARTED_AT_ATTR, String(Math.round(performance.now())));
  return "stamped";
}

/** The time, on the page's clock, at which the intro started. */
export function introClockOrigin(): number {
  const startedAt = Number(document.documentElement.getAttribute(STARTED_AT_ATTR));
  return Number.isFinite(startedAt) && startedAt > 0 ? startedAt : 0;
}
