/*
 * Plays a timetable of messages against a new toast store on a faked clock and compares every
 * change of what is shown, with its time, to the expected one. Each case is a row of data; one
 * test body turns its marks into calls and the store's state back into marks.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { toastStore } from "./toast-store.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/**
 * By time in milliseconds: what is said ("!" for a failure, "?" for what can be taken back, "×" for a press on the close
 * button), and what is shown.
 */
test.each<[string, Record<number, string>, Record<number, string | null>]>([
  [
    "a new message takes the place of the last, for a whole time of its own",
    { 0: "Saved", 2000: "Sent" },
    { 0: "Saved", 2000: "Sent", 4600: null },
  ],
  ["a failure stays longer", { 0: "!Not saved" }, { 0: "!Not saved", 8000: null }],
  ["a failure can be closed", { 0: "!Not saved", 500: "×" }, { 0: "!Not saved", 500: null }],
  [
    "a failure is shown at once",
    { 0: "Saved", 100: "!Not booked", 200: "!Not saved" },
    { 0: "Saved", 100: "!Not booked", 200: "!Not saved", 8200: null },
  ],
  [
    "what went well waits until the failure could be read",
    { 0: "!Not booked", 100: "Saved", 200: "Sent" },
    { 0: "!Not booked", 4000: "Sent", 6600: null },
  ],
  [
    "a failure that could be read makes way at once",
    { 0: "!Not saved", 5000: "Saved" },
    { 0: "!Not saved", 5000: "Saved", 7600: null },
  ],
  [
    "what waits comes as soon as the failure is closed",
    { 0: "!Not booked", 100: "Saved", 700: "×" },
    { 0: "!Not booked", 700: "Saved", 3300: null },
  ],
  [
    "what can be taken back stays as long as a failure, before what else went well",
    { 0: "?Hidden", 100: "Saved" },
    { 0: "?Hidden", 4000: "Saved", 6600: null },
  ],
  [
    "the newest offer to take something back counts",
    { 0: "?Hidden", 100: "?Removed" },
    { 0: "?Hidden", 100: "?Removed", 8100: null },
  ],
])("%s", (_, said, expected) => {
  // A store for each case, so that no waiting text or running timer comes over from the one
  // before.
  const { shown, showToast, showFailure, closeToast } = toastStore();
  const start = performance.now();
  const seen: typeof expected = {};
  shown.subscribe(() => {
    const toast = shown.read();
    // Keyed by the time since the start, so a second change in the same millisecond would replace
    // the first.
    seen[performance.now() - start] = toast && (toast.isFailure ? "!" : toast.action ? "?" : "") + toast.text;
  });
  for (const [at, text] of Object.entries(said)) {
    const action = { label: "Undo", run: () => {} };
    const say: Record<string, (text: string) => void> = {
      "×": closeToast,
      "!": showFailure,
      "?": (text) => showToast(text, action),
    };
    // The first character picks the call, and a text without a mark goes to showToast. The mark is
    // cut off before the text is handed over.
    setTimeout(() => (say[text.charAt(0)] ?? showToast)(text.replace(/^[!?]/, "")), Number(at));
  }
  // Also runs the timers that are set on the way. For a failure at 0 with "Saved" at 100 and
  // "Sent" at 200, the last wait is 4000 - 200 = 3800, so "Sent" comes at 4000 and goes 2600
  // later, at 6600.
  vi.runAllTimers();
  expect(seen).toEqual(expected);
});
