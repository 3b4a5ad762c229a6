/*
 * Plays messages, closes and Tab presses against a toast store on a fake clock, and compares what
 * it shows and when. The store reads the count of presses and the last Tab press from another
 * module, which is replaced here by two variables that the tests set themselves.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { toastStore } from "./toast-store.ts";

/**
 * Not set back between tests: the store only compares the count with the one it noted when the
 * message was shown.
 */
let presses = 0;
let tabbed: number;
// Vitest moves this call above the imports. The two functions read the variables only when they
// are called, which is after those are set.
vi.mock("../touches.ts", () => ({ touches: () => presses, tabbedAt: () => tabbed }));

beforeEach(() => {
  vi.useFakeTimers();
  // As if Tab was never pressed: the time left for a message with a button is then below zero, so
  // it ends on time.
  tabbed = Number.NEGATIVE_INFINITY;
});
afterEach(() => vi.useRealTimers());

/**
 * By time in milliseconds: the messages that are given, and those that show. "!" marks a failure, "~" one that waits, "?" a
 * message with a button, "×" is a press on the close button, and "⇥" one on the Tab key.
 */
test.each<[string, Record<number, string>, Record<number, string | null>]>([
  [
    "a new message replaces the last, and shows for its full time",
    { 0: "Saved", 2000: "Sent" },
    { 0: "Saved", 2000: "Sent", 4600: null },
  ],
  ["a failure stays longer", { 0: "!Not saved" }, { 0: "!Not saved", 8000: null }],
  [
    "a failure that quotes a long text stays until it can be read",
    { 0: `!${"Filling. ".repeat(50)}` },
    { 0: `!${"Filling. ".repeat(50)}`, 27000: null },
  ],
  [
    "a message that waits for somebody comes back after others, until it is closed",
    { 0: "~Stopped", 60000: "Saved", 70000: "!Not sent", 90000: "×" },
    {
      ...{ 0: "!Stopped", 60000: "Saved", 62600: "!Stopped" },
      ...{ 70000: "!Not sent", 78000: "!Stopped", 90000: null },
    },
  ],
  [
    "of two messages that wait for somebody, each has to be closed",
    { 0: "~Stopped", 1000: "~No key", 20000: "×", 30000: "×" },
    { 0: "!Stopped", 1000: "!No key", 20000: "!Stopped", 30000: null },
  ],
  ["a failure can be closed", { 0: "!Not saved", 500: "×" }, { 0: "!Not saved", 500: null }],
  [
    "a failure replaces every message at once",
    { 0: "Saved", 100: "!Not booked", 200: "!Not saved" },
    { 0: "Saved", 100: "!Not booked", 200: "!Not saved", 8200: null },
  ],
  [
    "a success waits until a failure has shown for 4 seconds, and only the newest one is kept",
    { 0: "!Not booked", 100: "Saved", 200: "Sent" },
    { 0: "!Not booked", 4000: "Sent", 6600: null },
  ],
  [
    "after 4 seconds a success replaces a failure at once",
    { 0: "!Not saved", 5000: "Saved" },
    { 0: "!Not saved", 5000: "Saved", 7600: null },
  ],
  [
    "a waiting success shows as soon as the failure is closed",
    { 0: "!Not booked", 100: "Saved", 700: "×" },
    { 0: "!Not booked", 700: "Saved", 3300: null },
  ],
  [
    "a success also waits for a message with a button",
    { 0: "?Hidden", 100: "Saved" },
    { 0: "?Hidden", 4000: "Saved", 6600: null },
  ],
  [
    "a message with a button replaces an older one at once, and shows as long as a failure",
    { 0: "?Hidden", 100: "?Removed" },
    { 0: "?Hidden", 100: "?Removed", 8100: null },
  ],
  [
    "a message with a button stays while somebody goes there by keyboard, and other successes wait no longer for it",
    { 0: "?Hidden", 5000: "⇥", 12000: "⇥", 30000: "?Removed", 31000: "Saved", 33000: "⇥" },
    { 0: "?Hidden", 20000: null, 30000: "?Removed", 34000: "Saved", 36600: null },
  ],
])("%s", (_, said, expected) => {
  const { shown, showToast, showFailure, closeToast } = toastStore();
  const start = performance.now();
  const seen: typeof expected = {};
  // The store calls this within its write, so the time is exact. Showing the same message again
  // also adds an entry, so a needless one fails the row.
  shown.subscribe(() => {
    const toast = shown.read();
    seen[performance.now() - start] = toast && (toast.isFailure ? "!" : toast.action ? "?" : "") + toast.text;
  });
  // All of it is scheduled before the clock moves, so the times count from the start and not from
  // the message before.
  for (const [at, text] of Object.entries(said)) {
    const action = { label: "Undo", run: () => {} };
    const say: Record<string, (text: string) => void> = {
      "×": closeToast,
      "⇥": () => {
        // Pressed at 5000 and 12000, it moves the end from 8000 to 13000 and then to 20000, which
        // is the last press plus 8000.
        tabbed = performance.now();
      },
      "!": showFailure,
      "~": (text) => showFailure(text, { ...action, waits: true }),
      "?": (text) => showToast(text, action),
    };
    // Text without a mark falls to showToast. The mark is cut off first, so the long failure has
    // 450 characters, and at 60 ms for each it stays 27000 ms.
    setTimeout(() => (say[text.charAt(0)] ?? showToast)(text.replace(/^[!?~]/, "")), Number(at));
  }
  vi.runAllTimers();
  expect(seen).toEqual(expected);
});

test("a message that waits for somebody is out of the way of a dialog, and comes back when that closes or after the next one", () => {
  const { shown, showToast, showFailure, hideToast } = toastStore();
  showFailure("Not sent");
  // Neither has its turn yet when the next one comes.
  showToast("The bill stays there", { label: "Open", run: () => {}, waits: true });
  // It takes the waiting place from the bill, which the store still keeps as unclosed. "Sent"
  // shows at 4000 and ends at 6600, so the bill is back by 7000.
  showToast("Sent");
  vi.advanceTimersByTime(7000);
  expect(shown.read()?.text).toBe("The bill stays there");
  hideToast()();
  expect(shown.read()?.text).toBe("The bill stays there");
  const closeDialog = hideToast();
  expect(shown.read()).toBeNull();
  showToast("Saved");
  // "Saved" shows by now, so closing the dialog changes nothing, and the bill returns once that
  // has had its time.
  closeDialog();
  expect(shown.read()?.text).toBe("Saved");
  vi.runAllTimers();
  expect(shown.read()?.text).toBe("The bill stays there");
});

test("messages with one text about two things wait each for itself, and what doesn't hold any more closes alone", () => {
  const { shown, showToast, showFailure, closeToast, closeToastAbout } = toastStore();
  const tell = (about: string) =>
    showToast("The bill stays", { label: "Hand over", run: () => {}, waits: true, about });
  const about = () => shown.read()?.action?.about;
  for (const each of ["sara", "huda", "noor"]) tell(each);
  // The message about "noor" stays on show, and "huda" is dropped from those that come back, so
  // the next close leads to "sara".
  closeToastAbout("huda");
  expect(about()).toBe("noor");
  closeToast();
  expect(about()).toBe("sara");
  showFailure("Not sent");
  // It hasn't had its turn yet.
  tell("huda");
  for (const each of ["huda", "sara"]) closeToastAbout(each);
  expect(shown.read()?.text).toBe("Not sent");
  closeToast();
  expect(shown.read()).toBeNull();
});

test.each([
  ["replaces the failure of its own form at once when somebody has tried again", "same", true, "Saved"],
  ["waits when it was begun before that failure", "same", false, "No room"],
  ["waits for the failure of another form", "other", true, "No room"],
])("a success %s", (_, form, isTriedAgain, expected) => {
  const { shown, toastsOfForm } = toastStore();
  const { showToast, showFailure } = toastsOfForm();
  showFailure("No room");
  vi.advanceTimersByTime(1000);
  // A press since the failure tells the store that somebody has tried again. Only 1000 of the 4000
  // ms have passed, so without it the success waits.
  if (isTriedAgain) presses += 1;
  (form === "same" ? showToast : toastsOfForm().showToast)("Saved");
  expect(shown.read()?.text).toBe(expected);
});
