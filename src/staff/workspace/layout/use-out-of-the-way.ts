// What floats over a screen (messages, the sync chip, notices) never lies over what the patient is allergic to, over a field
// for a number, nor over what people need next, which screens mark with `data-kept-clear`. It moves beside that, wherever it
// stands, also while the screen scrolls.
import { type RefObject, useLayoutEffect } from "react";
import { everyWhileVisible } from "../../../kit/use-visible-interval.ts";

const KEPT_CLEAR = [
  "[data-allergy-state]",
  // It may have moved to where messages show.
  "[data-sync-chip]",
  // The message may say that the number can't be read.
  "[inputmode=decimal], [inputmode=numeric], [type=tel]",
  "[data-kept-clear]",
  // A question in the page itself, with its answers.
  "[role=alertdialog]",
  // The buttons of a dialog that was opened while the message shows.
  ".layer-foot",
].join();
const GAP_PX = 8;
/** What is kept clear also moves without a scroll, when something arrives above it. */
const LOOK_AGAIN_MS = 250;

type Way = "up" | "down";

/** `shown` is what it shows; nothing while that is falsy. */
export function useOutOfTheWay(floating: RefObject<HTMLElement | null>, shown: unknown, way: Way): void {
  useLayoutEffect(() => {
    const element = floating.current;
    if (!element || !shown) return;
    let moved = 0;
    const move = () => {
      const next = distanceTo(way, boxOf(element, moved), keptClearOf(element));
      if (next !== moved) element.style.translate = `0 ${next}px`;
      moved = next;
    };
    move();
    const stopLooking = everyWhileVisible(move, LOOK_AGAIN_MS);
    document.addEventListener("scroll", move, { capture: true, passive: true });
    return () => {
      stopLooking();
      document.removeEventListener("scroll", move, { capture: true });
      element.style.translate = "";
    };
  }, [floating, shown, way]);
}

/** Where it would be if it hadn't moved. Its own height is 0 when what is in it is positioned. */
function boxOf(element: HTMLElement, moved: number): DOMRect {
  const { x, y, width } = element.getBoundingClientRect();
  return new DOMRect(x, y - moved, width, element.scrollHeight);
}

/** What lies under a dialog is covered anyway. */
const keptClearOf = (floating: HTMLElement): DOMRect[] =>
  [...document.querySelectorAll(KEPT_CLEAR)]
    .filter((element) => !floating.contains(element) && !element.closest("[inert]"))
    .map((element) => element.getBoundingClientRect());

/** How far the box has to move; 0 also when there is no room. */
function distanceTo(way: Way, box: DOMRect, boxes: DOMRect[]): number {
  const isUp = way === "up";
  const inOrder = boxes.toSorted((one, other) => (isUp ? other.bottom - one.bottom : one.top - other.top));
  let { top } = box;
  for (const one of inOrder) {
    const isBeside = one.right <= box.left || one.left >= box.right;
    if (isBeside || one.top >= top + box.height || one.bottom <= top) continue;
    top = isUp ? one.top - GAP_PX - box.height : one.bottom + GAP_PX;
  }
  return top < 0 || top + box.height > window.innerHeight ? 0 : top - box.top;
}
