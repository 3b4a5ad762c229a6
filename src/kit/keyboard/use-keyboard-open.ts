// Whether the on-screen keyboard is open. Browsers don't tell, so it counts as open when a text field has the focus and
// the viewport has lost more height than the browser's own bars take. All users share one measurement.
import { useSyncExternalStore } from "react";

const OPEN_DROP_PX = 150;
const CLOSED_DROP_PX = 40;
/** A keyboard slides in over several resizes. */
const SETTLED_MS = 160;

const NO_TEXT = new Set([
  "checkbox",
  "radio",
  "button",
  "submit",
  "reset",
  "range",
  "color",
  "file",
  "image",
]);

let isOpen = false;
/** The viewport's height without the keyboard. */
let fullHeight = 0;
let isFollowing = false;
let settling: ReturnType<typeof setTimeout> | undefined;
const subscribers = new Set<() => void>();

export const useKeyboardOpen = (): boolean =>
  useSyncExternalStore(
    subscribe,
    () => isOpen,
    () => false,
  );

function subscribe(onChange: () => void): () => void {
  if (!isFollowing) follow();
  subscribers.add(onChange);
  return () => subscribers.delete(onChange);
}

function follow(): void {
  isFollowing = true;
  fullHeight = viewportHeight();
  document.addEventListener("focusin", focusCame, true);
  document.addEventListener("focusout", evaluateSoon, true);
  window.visualViewport?.addEventListener("resize", evaluateSoon);
  window.addEventListener("resize", evaluateSoon);
}

function focusCame({ target, relatedTarget }: FocusEvent): void {
  if (!isTextField(target)) return;
  // coming from another field, the keyboard may just be sliding in, and the height is not the full one
  if (!isOpen && !isTextField(relatedTarget)) fullHeight = viewportHeight();
  evaluateSoon();
}

function evaluateSoon(): void {
  clearTimeout(settling);
  settling = setTimeout(evaluate, SETTLED_MS);
}

function evaluate(): void {
  const height = viewportHeight();
  const isTyping = isTextField(document.activeElement);
  if (!isTyping) fullHeight = height;
  const drop = fullHeight - height;
  if (drop >= CLOSED_DROP_PX && drop <= OPEN_DROP_PX) return;
  const next = drop > OPEN_DROP_PX;
  if (next === isOpen) return;
  isOpen = next;
  for (const notify of subscribers) notify();
}

const viewportHeight = () => window.visualViewport?.height ?? window.innerHeight;

function isTextField(target: EventTarget | null): boolean {
  if (target instanceof HTMLInputElement) return !NO_TEXT.has(target.type);
  if (target instanceof HTMLTextAreaElement) return true;
  return (
    target instanceof HTMLElement && ["", "true"].includes(target.getAttribute("contenteditable") ?? "no")
  );
}
