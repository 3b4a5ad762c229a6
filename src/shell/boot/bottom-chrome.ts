// What floats at the bottom of a staff screen: the navigation bar of the phone layout, the chip of the sync status,
// and what is asked there: about alerts, or an update. Screens keep their last rows and their buttons clear of it by what is measured here.
import { useLayoutEffect, useRef, useState } from "react";
import { subscribeSync } from "../../data/offline/sync-status.ts";

/** The measures of the navigation bar, by which the staff layout draws it. */
export const NAV_BAR_PAD_V = 8;
export const NAV_ITEM_H = 57;
export const NAV_ICON_BOX = 22;
export const NAV_LABEL_H = 13;

/** Kept free for the navigation bar in the phone layout, also while it is not there to be measured. */
export const BOTTOM_NAV_MIN_PX = 74;

const GAP_PX = 12;
/** Until then a bar or a keyboard that was moving has come to rest. */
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

/** Above the bottom of the window. */
function topOf(prompt: HTMLElement | null): number {
  if (!prompt?.offsetHeight) return 0;
  return prompt.offsetHeight + (Number.parseFloat(getComputedStyle(prompt).bottom) || 0);
}

/** The padding below scrolling content, in pixels. */
export function contentClearance({ sync, prompt, total }: BottomChromeMetrics, phoneLayout: boolean): number {
  if (phoneLayout) return Math.max(BOTTOM_NAV_MIN_PX, total) + GAP_PX;
  const floating = Math.max(sync, prompt);
  return floating > 0 ? floating + GAP_PX : 0;
}

/** The bottom edge of a floating chip, as a length for its style. */
export function chipBottomOffset({ nav }: BottomChromeMetrics, phoneLayout: boolean): string {
  return phoneLayout
    ? `${Math.max(BOTTOM_NAV_MIN_PX, nav) + GAP_PX}px`
    : "calc(env(safe-area-inset-bottom, 0px) + 18px)";
}

const observers = new Set<() => void>();

/** For whatever appears, goes or moves without changing its size. */
export function notifyBottomChromeChange(): void {
  for (const schedule of observers) schedule();
}

/** Calls back after every change that may matter, once in a frame. Answers the function that stops it. */
export function observeBottomChrome(callback: () => void): () => void {
  let frame = 0;
  const schedule = () => {
    // The frame that is already asked for serves this change as well.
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

/** The layout makes no difference to what is measured; callers hand it on to the functions above. */
export function useBottomChrome(_phoneLayout: boolean, keyboardOpen: boolean): BottomChromeMetrics {
  const [metrics, setMetrics] = useState(NOTHING);
  const held = useRef(NOTHING);
  // Before the first paint, so that the last row doesn't jump.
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
