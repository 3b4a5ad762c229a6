// Ends the launch intro. A staff page has the overlay in its static file, where it plays from the first paint. This
// component takes over that same element, so that the intro doesn't start again. When a staff page is entered from
// another page of the app, the component adds the overlay itself.
import { useEffect, useLayoutEffect, useRef } from "react";
import {
  INTRO_FLAG_ATTR,
  INTRO_FLAG_RUN,
  TAVRIN_INTRO_EXIT_MS,
  TAVRIN_INTRO_FLOOR_MS,
  TAVRIN_INTRO_READY_CAP_MS,
} from "./brand.ts";
import { introClockOrigin } from "./intro-flag.ts";
import { INTRO_OVERLAY } from "./intro-overlay.ts";

/** The intro shows at most once for each page load. */
let shown = false;

/** `ready`: the app behind the intro can be used. */
export function LaunchIntro({ ready }: { ready: boolean }): null {
  const frame = useRef<Element | null>(null);
  const intro = useRef<RunningIntro | null>(null);

  useLayoutEffect(() => {
    if (shown) return;
    shown = true;
    frame.current = document.querySelector("[data-app-intro-frame]") ?? putUpOverlay();
  }, []);

  // Not in the layout effect above, because the staff gate decides only after it whether the intro runs.
  useEffect(() => {
    if (!frame.current) return;
    intro.current = runIntro(frame.current);
    return () => intro.current?.stop();
  }, []);

  useEffect(() => {
    if (ready) intro.current?.appIsReady();
  }, [ready]);

  return null;
}

function putUpOverlay(): Element | null {
  document.body.insertAdjacentHTML("afterbegin", INTRO_OVERLAY);
  return document.body.firstElementChild;
}

type RunningIntro = { appIsReady(): void; stop(): void };

export function runIntro(frame: Element): RunningIntro {
  let ready = false;
  let floorReached = false;
  let leaving = false;
  const timers: ReturnType<typeof setTimeout>[] = [];

  const stop = () => {
    for (const timer of timers) clearTimeout(timer);
    frame.remove();
  };
  const leave = () => {
    if (leaving) return;
    leaving = true;
    if (prefersReducedMotion()) return stop();
    frame.querySelector("[data-app-intro]")?.setAttribute("data-app-intro-exit", "");
    timers.push(setTimeout(stop, TAVRIN_INTRO_EXIT_MS));
  };

  if (document.documentElement.getAttribute(INTRO_FLAG_ATTR) !== INTRO_FLAG_RUN) {
    leaving = true;
    stop();
  } else {
    const elapsed = performance.now() - introClockOrigin();
    const atFloor = () => {
      floorReached = true;
      if (ready) leave();
    };
    timers.push(setTimeout(atFloor, Math.max(0, TAVRIN_INTRO_FLOOR_MS - elapsed)));
    timers.push(setTimeout(leave, Math.max(0, TAVRIN_INTRO_READY_CAP_MS - elapsed)));
  }

  return {
    appIsReady() {
      ready = true;
      if (floorReached) leave();
    },
    stop,
  };
}

function prefersReducedMotion(): boolean {
  try {
    return matchMedia("(prefers-reduced-motion: reduce)").matches;
  } catch {
    return false;
  }
}
