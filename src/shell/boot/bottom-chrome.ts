// What floats at the bottom of a staff screen, the lowest first: the phone's navigation bar, a question about alerts or
// an update, the sync chip, and a toast. This file decides where they lie, and how much room screens leave for them.
import { useLayoutEffect, useRef, useState } from "react";
import { subscribeSync } from "../../data/offline/sync-status.ts";
import { useCoveredHeight } from "../../kit/keyboard/use-covered-height.ts";
import { useKeyboardOpen } from "../../kit/keyboard/use-keyboard-open.ts";

/** The sizes with which the staff layout draws the navigation bar. */
export const NAV_BAR_PAD_V = 8;
export const NAV_ITEM_H = 57;
export const NAV_ICON_BOX = 22;
export const NAV_LABEL_H = 13;

/** Kept free for the navigation bar in the phone layout, also before it can be measured. */
export const BOTTOM_NAV_MIN_PX = 74;

const GAP_PX = 12;
const TOAST_OVER_KEYBOARD_PX = 16;
/** By then a moving bar or keyboard has come to rest. */
const SETTLED_MS = 320;

export type BottomChromeMetrics = { nav: number; sync: number; prompt: number; total: number };

const NOTHING: BottomChromeMetrics = { nav: 0, sync: 0, prompt: 0, total: 0 };

const NAV = '[data-role="bottom-nav"]';
const SYNC = "[data-sync-status]";
const PROMPTS = ["[data-push-prompt]", "[data-update-banner]"];

const find = (selector: string) => document.querySelector<HTMLElement>(selector);

/** The bar and the chip hide while the on-screen keyboard is open. */
export function measureBottomChrome(keyboardOpen: boolean): BottomChromeMetrics {
  const bar = keyboardOpen ? null : find(NAV);
  const chip = keyboardOpen ? null : find(`${SYNC}[data-sync-visible="1"]`);
  const nav = bar?.offsetHeight ?? 0;
  const sync = chip ? chip.offsetHeight + GAP_PX : 0;
  const prompt = Math.max(...PROMPTS.map((selector) => topOf(find(selector))));
  return { nav, sync, prompt, total: Math.max(nav + sync, prompt) };
}

/** The distance from its upper edge to the bottom of the window. */
function topOf(prompt: HTMLElement | null): number {
  if (!prompt?.offsetHeight) return 0;
  return prompt.offsetHeight + (Number.parseFloat(getComputedStyle(prompt).bottom) || 0);
}

/** The padding below scrolling content, in pixels. */
export function contentClearance({ sync, prompt, total }: BottomChromeMetrics, phoneLayout: boolean): number {
  const chipOverPrompt = prompt > 0 ? sync : 0;
  if (phoneLayout) return Math.max(BOTTOM_NAV_MIN_PX, total) + GAP_PX + chipOverPrompt;
  const floating = Math.max(sync, prompt);
  return floating > 0 ? floating + GAP_PX + chipOverPrompt : 0;
}

/** The bottom edge of the sync chip, as a CSS length. It lies above a prompt, so that it covers none of its buttons. */
export function chipBottomOffset({ nav, prompt }: BottomChromeMetrics, phoneLayout: boolean): string {
  const below = Math.max(phoneLayout ? BOTTOM_NAV_MIN_PX : 0, nav, prompt);
  return below > 0 ? `${below + GAP_PX}px` : "calc(env(safe-area-inset-bottom, 0px) + 18px)";
}

/** The bottom edge of a toast, in pixels: above all the others, or just above the on-screen keyboard. */
export function useToastOffset(): number {
  const isTyping = useKeyboardOpen();
  const chrome = useBottomChrome(true, isTyping);
  const covered = useCoveredHeight();
  return isTyping ? covered + TOAST_OVER_KEYBOARD_PX : contentClearance(chrome, true);
}

const observers = new Set<() => void>();

/** Called by whatever appears, disappears or moves without changing its size. */
export function notifyBottomChromeChange(): void {
  for (const schedule of observers) schedule();
}

/** Calls back after every change that may matter, at most once in a frame. Answers the function that stops it. */
export function observeBottomChrome(callback: () => void): () => void {
  let frame = 0;
  const schedule = () => {
    // A frame that was already requested covers this change too.
    frame ||= requestAnimationFrame(() => {
      frame = 0;
      attach();
      callback();
    });
  };
  const sizes = typeof ResizeObserver === "undefined" ? null : new ResizeObserver(schedule);
  const attached = new Map<string, Element>();
  const attach = () => {
    for (const selector of [NAV, SYNC, ...PROMPTS]) {
      const element = find(selector);
      const before = attached.get(selector);
      if (!element || element === before) continue;
      if (before) sizes?.unobserve(before);
      sizes?.observe(element);
      attached.set(selector, element);
    }
  };

  attach();
  observers.add(schedule);
  const leaveSync = subscribeSync(schedule);
  window.addEventListener("resize", schedule);
  window.visualViewport?.addEventListener("resize", schedule);
  return () => {
    cancelAnimationFrame(frame);
    sizes?.disconnect();
    observers.delete(schedule);
    leaveSync();
    window.removeEventListener("resize", schedule);
    window.visualViewport?.removeEventListener("resize", schedule);
  };
}

/** The layout doesn't change the measurements. Callers pass it to the functions above. */
export function useBottomChrome(_phoneLayout: boolean, keyboardOpen: boolean): BottomChromeMetrics {
  const [metrics, setMetrics] = useState(NOTHING);
  const held = useRef(NOTHING);
  // Before the first paint: otherwise the last row would jump.
  useLayoutEffect(() => {
    const measure = () => {
      const next = measureBottomChrome(keyboardOpen);
      const { nav, sync, prompt } = held.current;
      if (nav !== next.nav || sync !== next.sync || prompt !== next.prompt) setMetrics((held.current = next));
    };
    measure();
    const stop = observeBottomChrome(measure);
    const settled = setTimeout(notifyBottomChromeChange, SETTLED_MS);
    return () => {
      clearTimeout(settled);
      stop();
    };
  }, [keyboardOpen]);
  return metrics;
}
