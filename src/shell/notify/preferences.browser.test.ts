/*
 * Checks how preferences are kept per person in the device's storage, and whose count at the
 * moment. Each test starts with empty storage, and some write it directly to set up states that
 * the functions would not produce.
 */
import { beforeEach, expect, test } from "vitest";
import { DEFAULT_NOTIFICATION_PREFS, type NotifyPrefs } from "../../data/tables/notify-detail.ts";
import { adoptNotifyPrefs, readActiveNotifyPrefs, readNotifyPrefs, writeNotifyPrefs } from "./preferences.ts";

const quiet: NotifyPrefs = { popup: true, sound: false, vibrate: false, detail: "brief" };
const people = () => Object.keys(JSON.parse(localStorage.getItem("tvr_notify_prefs") ?? "{}"));

beforeEach(() => localStorage.clear());

test("each person has their own preferences, and those of the latest person on the device count", () => {
  writeNotifyPrefs(quiet, "dentist");
  expect(readActiveNotifyPrefs()).toEqual(quiet);
  expect(adoptNotifyPrefs("reception")).toEqual(DEFAULT_NOTIFICATION_PREFS);
  expect(readActiveNotifyPrefs()).toEqual(DEFAULT_NOTIFICATION_PREFS);
  expect(adoptNotifyPrefs("dentist")).toEqual(quiet);
  // Without an identity, the anonymous preferences are returned but the current person stays, so
  // the dentist's still count.
  expect(adoptNotifyPrefs()).toEqual(DEFAULT_NOTIFICATION_PREFS);
  expect(readActiveNotifyPrefs()).toEqual(quiet);
});

test("a person's first sign-in takes over the preferences chosen before it", () => {
  writeNotifyPrefs({ ...quiet, detail: "private" }, "dentist");
  // Stored for nobody in particular. Reception has no entry and gets a copy, while the dentist
  // keeps "private".
  writeNotifyPrefs(quiet);
  expect(adoptNotifyPrefs("reception")).toEqual(quiet);
  expect(adoptNotifyPrefs("dentist").detail).toBe("private");
});

test("the device keeps the preferences of eight people, and never deletes those being written", () => {
  for (let person = 1; person <= 9; person += 1) writeNotifyPrefs(quiet, `p${person}`);
  // The ninth write drops the first key, p1.
  expect(people()).toEqual(["p2", "p3", "p4", "p5", "p6", "p7", "p8", "p9"]);
  const nine = Object.fromEntries(["p1", ...people()].map((id) => [id, quiet]));
  localStorage.setItem("tvr_notify_prefs", JSON.stringify(nine));
  // p1 is now the oldest of nine and would be dropped, but it is the one being written, so all
  // nine stay.
  writeNotifyPrefs(quiet, "p1");
  expect(people()).toHaveLength(9);
});

test.each(["[]", "null", "{broken", '{"dentist":{"popup":"no","detail":"BRIEF"}}'])(
  "what is stored as %s reads as the defaults",
  (stored) => {
    localStorage.setItem("tvr_notify_prefs", stored);
    expect(readNotifyPrefs("dentist")).toEqual(DEFAULT_NOTIFICATION_PREFS);
  },
);
