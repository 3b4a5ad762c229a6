/*
 * Measures when the overlay leaves the page, with a clock that the tests move by hand. `pageClock`
 * says how late `runIntro` starts, and the fake timers count on from there. Only the last test may
 * render `LaunchIntro`: the module remembers between tests that the intro was shown, so the others
 * call `runIntro` directly.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { INTRO_OVERLAY } from "./intro-overlay.ts";
import { LaunchIntro, runIntro } from "./LaunchIntro.ts";

const root = document.documentElement;
let pageClock = 0;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  vi.spyOn(performance, "now").mockImplementation(() => pageClock);
  root.setAttribute("data-tvr-intro", "run");
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  root.removeAttribute("data-tvr-intro");
  root.removeAttribute("data-tvr-intro-at");
  for (const frame of document.querySelectorAll("[data-app-intro-frame]")) frame.remove();
});

function standingOverlay(): Element {
  document.body.insertAdjacentHTML("afterbegin", INTRO_OVERLAY);
  return document.body.firstElementChild as Element;
}

function askForReducedMotion(matches: boolean): void {
  vi.spyOn(window, "matchMedia").mockReturnValue({ matches } as MediaQueryList);
}

// Floor and cap count from the page's start, not from the takeover: at 300 ms a floor of 860
// leaves 560, and a cap of 1600 leaves 1300. At 5000 both have passed, so the timers get 0. In the
// in-app case the count starts at 9000, so 40 ms are gone and 820 remain.
test.each([
  { name: "ready before the floor", now: 300, readyAfter: 100, exit: 560 },
  { name: "ready between floor and cap", now: 300, readyAfter: 900, exit: 900 },
  { name: "never ready", now: 300, readyAfter: Infinity, exit: 1300 },
  { name: "code that loaded after the cap", now: 5000, readyAfter: Infinity, exit: 0 },
  { name: "entered in-app", now: 9040, armedAt: 9000, readyAfter: 0, exit: 820 },
])("$name: the intro ends $exit ms after the app took over", ({ now, armedAt, readyAfter, exit }) => {
  askForReducedMotion(false);
  pageClock = now;
  if (armedAt) root.setAttribute("data-tvr-intro-at", String(armedAt));
  const frame = standingOverlay();
  const leaving = () => frame.querySelector("[data-app-intro-exit]") !== null;
  const intro = runIntro(frame);
  // Browsers take a delay of Infinity as 0, so "never ready" must set no timer at all.
  if (readyAfter !== Infinity) setTimeout(intro.appIsReady, readyAfter);

  if (exit > 0) vi.advanceTimersByTime(exit - 1);
  expect(leaving()).toBe(false);
  vi.advanceTimersByTime(1);
  expect(leaving()).toBe(true);
  // The fade takes 240 ms. With an exit at 0 the clock is already 1 ms past it, so the two checks
  // fall at 239 and 241, otherwise at 238 and 240.
  vi.advanceTimersByTime(238);
  expect(frame.isConnected).toBe(true);
  vi.advanceTimersByTime(2);
  expect(frame.isConnected).toBe(false);
});

test("with reduced motion the intro ends without a fade, and without the flag it never shows", () => {
  askForReducedMotion(true);
  pageClock = 0;
  const frame = standingOverlay();
  runIntro(frame).appIsReady();
  // The app was ready before the floor, so the floor's timer removes the frame, with no 240 ms of
  // fade after it.
  vi.advanceTimersByTime(860);
  expect(frame.isConnected).toBe(false);

  root.setAttribute("data-tvr-intro", "off");
  const unwanted = standingOverlay();
  runIntro(unwanted);
  expect(unwanted.isConnected).toBe(false);
});

test("the static page's intro plays on when the app takes over, and never shows a second time", async () => {
  askForReducedMotion(false);
  pageClock = 0;
  const frame = standingOverlay();
  const mark = frame.querySelector("[data-app-intro-mark]") as Element;
  const [entry] = mark.getAnimations();

  const first = await render(<LaunchIntro ready={false} />);
  expect(document.querySelectorAll("[data-app-intro]")).toHaveLength(1);
  // The same Animation object means that the element was kept and its animation didn't start
  // again.
  expect(mark.getAnimations()[0]).toBe(entry);
  await first.rerender(<LaunchIntro ready />);
  vi.advanceTimersByTime(860 + 240);
  expect(frame.isConnected).toBe(false);

  await first.unmount();
  await render(<LaunchIntro ready={false} />);
  expect(document.querySelector("[data-app-intro]")).toBeNull();
});
