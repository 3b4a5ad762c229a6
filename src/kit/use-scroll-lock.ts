// Keeps the page from scrolling while a dialog is open.
import { useLayoutEffect } from "react";

// Several dialogs can be open and close in any order: the first one pins the page, the last one lets it go.
let locks = 0;
let letGo = () => {};

export function useScrollLock(active: boolean): void {
  useLayoutEffect(() => {
    if (!active) return;
    if (locks++ === 0) letGo = pinPage();
    return () => {
      if (--locks === 0) letGo();
    };
  }, [active]);
}

function pinPage(): () => void {
  const { scrollY } = window;
  const putBackBody = setStyle(document.body, {
    position: "fixed",
    top: `${-scrollY}px`,
    left: "0",
    right: "0",
    width: "100%",
    overflowY: "scroll",
  });
  // On phones the main pane of the staff layout scrolls instead of the page.
  const pane = document.querySelector<HTMLElement>(
    '[data-role="app-content"][data-app-scroll="one"] > [data-role="app-main"]',
  );
  const putBackPane = pane && setStyle(pane, { overflowY: "hidden" });
  return () => {
    putBackBody();
    window.scrollTo(0, scrollY);
    putBackPane?.();
  };
}

type Looks = Partial<Record<"position" | "top" | "left" | "right" | "width" | "overflowY", string>>;

/** Returns the function that restores the element's own values. */
function setStyle({ style }: HTMLElement, looks: Looks): () => void {
  const before = Object.fromEntries(Object.keys(looks).map((name) => [name, style[name as keyof Looks]]));
  Object.assign(style, looks);
  return () => void Object.assign(style, before);
}
