/*
 * Checks which of two neighbouring event names eventParts drops: the English one for Arabic
 * readers, the Arabic one for the others. A body without such a pair, as in the last row, comes
 * back whole for both.
 */
import { expect, test } from "vitest";
import { eventParts } from "./event-parts.ts";

test.each([
  [
    "سارة علي · تغيّر الموعد · moved · 30/12/2026 · 19:00",
    "سارة علي · تغيّر الموعد · 30/12/2026 · 19:00",
    "سارة علي · moved · 30/12/2026 · 19:00",
  ],
  ["Omar Fadhil · وصل · arrived", "Omar Fadhil · وصل", "Omar Fadhil · arrived"],
  ["Omar Fadhil · وصل", "Omar Fadhil · وصل", "Omar Fadhil · وصل"],
])("%s names its event in the reader's language", (body, arabic, english) => {
  expect(eventParts(body, true).join(" · ")).toBe(arabic);
  expect(eventParts(body, false).join(" · ")).toBe(english);
});
