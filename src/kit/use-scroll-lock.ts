// Keeps the page where it is while a dialog is open over it.
import { useLayoutEffect } from "react";

// Dialogs may close in any order: the page is pinned for the first and let go after the last.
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
  // Where the staff layout's main pane scrolls instead of the page.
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

/** Answers the function that puts the element's own values back. */
function setStyle({ style }: HTMLElement, looks: Looks): () => void {
  const before = Object.fromEntries(Object.keys(looks).map((name) => [name, style[name as keyof Looks]]));
  Object.assign(style, looks);
  return () => void Object.assign(style, before);
}
