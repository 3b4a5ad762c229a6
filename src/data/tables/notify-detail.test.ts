/*
 * Checks what an alert still tells at each level of detail, and that unusable settings become the
 * defaults.
 */
import { expect, it } from "vitest";
import { normalizeNotifyPrefs, renderForDetail } from "./notify-detail.ts";

const alert = { title: "سارة علي", body: "09/03/2025 · 14:05" };

// Objects inherit "toString", so it reads as Alert only while the kind is looked up among own
// keys.
it.each([
  ["full", "booking_requested", "سارة علي", "09/03/2025 · 14:05"],
  ["brief", "booking_requested", "حجز جديد · New booking", ""],
  ["brief", undefined, "تنبيه · Alert", ""],
  ["brief", "toString", "تنبيه · Alert", ""],
  [
    "private",
    "reminder",
    "تافرين · Tavrin",
    "لديك تنبيه من تافرين — افتح التطبيق · You have an alert from Tavrin — open the app",
  ],
] as const)("an alert at the level %s of the kind %s reads %j", (detail, kind, title, body) => {
  expect(renderForDetail({ ...alert, kind }, detail)).toEqual({ title, body });
});

// A wrong value does not mean off: "no" leaves the popup on, and "BRIEF" fails the exact match.
it.each([[null], ["x"], [{ popup: "no", detail: "BRIEF" }]])("%j reads as the defaults", (stored) => {
  expect(normalizeNotifyPrefs(stored)).toEqual({ popup: true, sound: true, vibrate: true, detail: "full" });
});
