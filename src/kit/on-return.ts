// Tells when somebody comes back to the page. It is visible or in front again, or the device has woken up. A desk's tablet
// shows the page for days: there it is the first touch after a minute without any.
import { onWake } from "./on-wake.ts";

/** In milliseconds. On the way back from another tab the page is visible first, and has the focus right after. */
const FOCUS_FOLLOWS = 300;
const ALONE_MS = 60_000;
const TOUCHES = ["pointermove", "pointerdown", "wheel", "keydown"];

const runs = new Set<() => void>();
let stopWatching = () => {};

function watch(): void {
  let shownAt = Number.NEGATIVE_INFINITY;
  let touchedAt = Date.now();
  const tell = () => {
    touchedAt = Date.now();
    tellReturn();
  };
  const onShown = () => {
    if (document.hidden) return;
    shownAt = performance.now();
    tell();
  };
  const onFocus = () => {
    if (!document.hidden && performance.now() - shownAt > FOCUS_FOLLOWS) tell();
  };
  const onTouch = () => {
    const aloneMs = Math.abs(Date.now() - touchedAt);
    touchedAt = Date.now();
    if (aloneMs > ALONE_MS) tell();
  };
  const listening = new AbortController();
  const { signal } = listening;
  window.addEventListener("focus", onFocus, { signal });
  document.addEventListener("visibilitychange", onShown, { signal });
  for (const touch of TOUCHES) {
    window.addEventListener(touch, onTouch, { signal, capture: true, passive: true });
  }
  const stopWaking = onWake(() => document.hidden || tell());
  stopWatching = () => {
    listening.abort();
    stopWaking();
  };
}

/** For somebody who presses an alert: the page may be in front already, without what the alert is about. */
export function tellReturn(): void {
  for (const run of [...runs]) run();
}

/** Calls `run` whenever somebody comes back to the page. Returns the function that ends it. */
export function onReturn(run: () => void): () => void {
  if (runs.size === 0) watch();
  const own = () => run();
  runs.add(own);
  return () => {
    if (runs.delete(own) && runs.size === 0) stopWatching();
  };
}
