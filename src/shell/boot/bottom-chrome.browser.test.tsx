import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { render } from "vitest-browser-react";
import { pulseQueued } from "../../data/offline/sync-status.ts";
import {
  type BottomChromeMetrics,
  chipBottomOffset,
  contentClearance,
  measureBottomChrome,
  notifyBottomChromeChange,
  observeBottomChrome,
  useBottomChrome,
} from "./bottom-chrome.ts";

const floor = document.createElement("div");

beforeEach(() => document.body.append(floor));
afterEach(() => {
  floor.remove();
  floor.replaceChildren();
});

const nav = (height: number) => `<nav data-role="bottom-nav" style="height:${height}px"></nav>`;
const chip = (height: number, visible = true) =>
  `<p data-sync-status data-sync-visible="${visible ? 1 : 0}" style="margin:0;height:${height}px"></p>`;
const prompt = (height: number, bottom: string) =>
  `<div data-push-prompt style="position:fixed;bottom:${bottom};height:${height}px"></div>`;

/**
 * Its upper edge lies at height + 84, so 50 gives 134. A height of 0 counts as absent, despite the
 * offset.
 */
const update = (height: number) =>
  `<div data-update-banner style="position:fixed;bottom:84px;height:${height}px"></div>`;

/**
 * Frame callbacks run in the order they were requested, so awaiting this after a trigger resumes
 * once the observer's callback for that frame has run.
 */
const frame = () => new Promise(requestAnimationFrame);
/** Waits until the observer has reported the sizes that it finds at its start. */
async function atRest(callback: ReturnType<typeof vi.fn>) {
  await vi.waitFor(() => expect(callback).toHaveBeenCalled());
  await frame();
  await frame();
  callback.mockClear();
}

// In the row with chip and bar, 40 + 12 gives 52, and 64 + 52 gives 116: phones get 116 + 12 =
// 128, wide screens 52 + 12 = 64. Over a prompt the chip is added on top: 136 + 12 + 52 = 200. The
// frequent 86 is the minimum of 74 plus the gap of 12.
it.each<[string, string, Partial<BottomChromeMetrics>, phone: number, wide: number, chipAt: string]>([
  ["nothing", "", { total: 0 }, 86, 0, "86px"],
  ["a low bar", nav(60), { nav: 60, total: 60 }, 86, 0, "86px"],
  ["a high bar", nav(90), { nav: 90, total: 90 }, 102, 0, "102px"],
  ["a chip above the bar", nav(64) + chip(40), { nav: 64, sync: 52, total: 116 }, 128, 64, "86px"],
  ["a hidden chip", nav(64) + chip(40, false), { sync: 0, total: 64 }, 86, 0, "86px"],
  ["an update below a prompt", prompt(120, "16px") + update(50), { prompt: 136 }, 148, 148, "148px"],
  ["an update above a prompt", prompt(20, "16px") + update(50), { prompt: 134 }, 146, 146, "146px"],
  ["an update that is hidden", update(0), { prompt: 0 }, 86, 0, "86px"],
  ["a prompt over the bar", nav(64) + prompt(120, "16px"), { prompt: 136, total: 136 }, 148, 148, "148px"],
  ["a chip above a prompt", chip(40) + prompt(120, "16px"), { sync: 52, prompt: 136 }, 200, 200, "148px"],
])("%s at the bottom", (_what, html, measured, phone, wide, chipAt) => {
  floor.innerHTML = html;
  const metrics = measureBottomChrome(false);
  expect(metrics).toMatchObject(measured);
  expect([contentClearance(metrics, true), contentClearance(metrics, false)]).toEqual([phone, wide]);
  expect(chipBottomOffset(metrics, true)).toBe(chipAt);
});

// A static prompt has `auto` as its computed bottom, which parses to no number and counts as 0,
// leaving the bare 120.
it("ignores bar and chip while the keyboard is open, and counts the height of a prompt within the page", () => {
  floor.innerHTML =
    nav(64) + chip(40) + prompt(120, "16px").replace("fixed", "static").replace("16px", "auto");
  expect(measureBottomChrome(true)).toEqual({ nav: 0, sync: 0, prompt: 120, total: 120 });
});

it("calls back at most once in a frame, and never after it was stopped", async () => {
  floor.innerHTML = nav(64);
  const callback = vi.fn();
  const stop = observeBottomChrome(callback);
  await atRest(callback);

  const triggers = [
    notifyBottomChromeChange,
    pulseQueued,
    () => window.dispatchEvent(new Event("resize")),
    () => window.visualViewport?.dispatchEvent(new Event("resize")),
  ];
  for (const trigger of triggers) {
    trigger();
    await frame();
    expect(callback, String(trigger)).toHaveBeenCalledOnce();
    callback.mockClear();
  }
  for (const trigger of triggers) trigger();
  await frame();
  expect(callback).toHaveBeenCalledOnce();

  // Stopping has to cancel the frame that this call requested. The mock isn't cleared before, so
  // the one call counted below is still that of the burst above.
  notifyBottomChromeChange();
  stop();
  for (const trigger of triggers) trigger();
  await frame();
  expect(callback).toHaveBeenCalledOnce();
});

const drawn = vi.fn();
function Screen() {
  const { nav } = useBottomChrome(true, false);
  drawn();
  return <p>{`clear of ${nav}`}</p>;
}

it("draws the screen anew only when a bar appears, grows or is replaced", async () => {
  const screen = await render(<Screen />);
  const bar = () => floor.firstElementChild as HTMLElement;
  // Nothing observes the first bar when it appears, so a notification makes the observer look it
  // up. The 5 pixels added afterwards need none, because the bar itself is observed by then.
  for (const height of [80, 90]) {
    floor.innerHTML = nav(height);
    notifyBottomChromeChange();
    await expect.element(screen.getByText(`clear of ${height}`)).toBeVisible();
    bar().style.height = `${height + 5}px`;
    await expect.element(screen.getByText(`clear of ${height + 5}`)).toBeVisible();
  }
  const times = drawn.mock.calls.length;
  notifyBottomChromeChange();
  await frame();
  await frame();
  expect(drawn).toHaveBeenCalledTimes(times);
});
