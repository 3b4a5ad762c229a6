// Keeps the text field in which somebody types above the on-screen keyboard.
import { type RefObject, useCallback, useEffect, useRef } from "react";
import { scrollBehavior } from "../scroll-behavior.ts";
import { useKeyboardOpen } from "./use-keyboard-open.ts";

const AIR_PX = 12;

/** Pass the returned handlers to the field that `field` refers to. */
export function useRevealFocusedOnKeyboard(field: RefObject<HTMLElement | null>) {
  const isFocused = useRef(false);
  const isKeyboardOpen = useKeyboardOpen();

  const reveal = useCallback(() => {
    const behavior = scrollBehavior();
    // A field that is drawn with the focus is in `field` only a moment later.
    queueMicrotask(() => field.current?.scrollIntoView({ block: "nearest", inline: "nearest", behavior }));
    requestAnimationFrame(() => {
      if (isFocused.current && field.current) liftAboveKeyboard(field.current, behavior);
    });
  }, [field]);

  useEffect(() => {
    if (isKeyboardOpen && isFocused.current) reveal();
  }, [isKeyboardOpen, reveal]);

  const onFocus = useCallback(() => {
    isFocused.current = true;
    reveal();
  }, [reveal]);
  const onBlur = useCallback(() => {
    isFocused.current = false;
  }, []);
  return { onFocus, onBlur };
}

/** Browsers may think that a field behind the keyboard is visible. */
function liftAboveKeyboard(field: HTMLElement, behavior: ScrollBehavior): void {
  const view = window.visualViewport;
  if (!view) return;
  const overflow = field.getBoundingClientRect().bottom - (view.offsetTop + view.height);
  if (overflow > 0) scrollerOf(field)?.scrollBy({ top: overflow + AIR_PX, behavior });
}

/** The part of the page that scrolls the field, or the page itself. */
export function scrollerOf(field: HTMLElement): Element | null {
  for (let around = field.parentElement; around; around = around.parentElement) {
    const scrolls = ["auto", "scroll"].includes(getComputedStyle(around).overflowY);
    if (scrolls && around.scrollHeight > around.clientHeight) return around;
  }
  return document.scrollingElement;
}
