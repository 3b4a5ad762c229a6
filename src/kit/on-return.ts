/** In milliseconds. On the way back from another tab the page is visible first, and has the focus right after. */
const FOCUS_FOLLOWS = 300;

/** Calls `run` whenever somebody comes back to the page. Returns the function that ends it. */
export function onReturn(run: () => void): () => void {
  let shownAt = Number.NEGATIVE_INFINITY;
  const onShown = () => {
    if (document.hidden) return;
    shownAt = performance.now();
    run();
  };
  const onFocus = () => {
    if (!document.hidden && performance.now() - shownAt > FOCUS_FOLLOWS) run();
  };
  window.addEventListener("focus", onFocus);
  document.addEventListener("visibilitychange", onShown);
  return () => {
    window.removeEventListener("focus", onFocus);
    document.removeEventListener("visibilitychange", onShown);
  };
}
