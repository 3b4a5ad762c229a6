// In some browsers the window keeps its height behind the on-screen keyboard.
import { useSyncExternalStore } from "react";

/** How many pixels of the window the keyboard covers: 0 where the window itself gets smaller instead. */
export const useCoveredHeight = (): number => useSyncExternalStore(followView, coveredHeight);

function coveredHeight(): number {
  const view = window.visualViewport;
  if (!view) return 0;
  return Math.max(0, Math.round(document.documentElement.clientHeight - view.offsetTop - view.height));
}

function followView(onChange: () => void): () => void {
  const view = window.visualViewport;
  view?.addEventListener("resize", onChange);
  view?.addEventListener("scroll", onChange);
  return () => {
    view?.removeEventListener("resize", onChange);
    view?.removeEventListener("scroll", onChange);
  };
}
