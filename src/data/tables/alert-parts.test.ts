/*
 * Checks how alert texts in two languages are put together and taken apart again. The first table
 * reads whole alerts once for each language, the second builds the name that an alert begins with,
 * and the third reads such a name alone.
 */
import { expect, test } from "vitest";
import { ARRIVED_IN_OTHER_FILE, alertParts, nameFor, nameInAlert } from "./alert-parts.ts";

// Only the name, the first pair behind it and, after `ARRIVED_IN_OTHER_FILE`, the other person's
// name are reduced to one language. In the last row the event is the pair at index 2, so "سافرت ·
// moved" at index 4 stays whole for both readers.
test.each([
  [
    "سارة علي · Sara Ali · تغيّر الموعد · moved · 30/12/2026 · 19:00",
    "سارة علي · تغيّر الموعد · 30/12/2026 · 19:00",
    "Sara Ali · moved · 30/12/2026 · 19:00",
  ],
  ["سارة علي · وصل · arrived", "سارة علي · وصل", "سارة علي · arrived"],
  ["Omar Fadhil · وصل · arrived", "Omar Fadhil · وصل", "Omar Fadhil · arrived"],
  ["Omar Fadhil · وصل", "Omar Fadhil · وصل", "Omar Fadhil · وصل"],
  [
    `أحمد · Ahmed · ${ARRIVED_IN_OTHER_FILE} · مصطفى علي · Mustafa Ali`,
    "أحمد · وصل، والملف باسم آخر · مصطفى علي",
    "Ahmed · arrived, and the file has another name · Mustafa Ali",
  ],
  [
    `Ahmed · ${ARRIVED_IN_OTHER_FILE} · مصطفى علي`,
    "Ahmed · وصل، والملف باسم آخر · مصطفى علي",
    "Ahmed · arrived, and the file has another name · مصطفى علي",
  ],
  [
    "سارة · Sara · حذف الحساب · account deleted · سافرت · moved",
    "سارة · حذف الحساب · سافرت · moved",
    "Sara · account deleted · سافرت · moved",
  ],
])("%s names the person and the event in the reader's language", (body, arabic, english) => {
  expect(alertParts(body, true).join(" · ")).toBe(arabic);
  expect(alertParts(body, false).join(" · ")).toBe(english);
});

// Two Arabic spellings are no pair, so the second row keeps just the one given as Arabic.
test.each([
  ["Sara Ali", "سارة علي", "سارة علي · Sara Ali"],
  ["سارة علي", "سارة علي حسين", "سارة علي حسين"],
  ["Omar Fadhil", "", "Omar Fadhil"],
  ["", "سارة علي", "سارة علي"],
])("%j and %j stand in an alert as %s", (english, arabic, name) => {
  expect(nameInAlert(english, arabic)).toBe(name);
});

// "Braces · upper" has the separator but no Arabic, so nothing may be dropped from it.
test.each([
  ["سارة علي · Sara Ali", "سارة علي", "Sara Ali"],
  ["Braces · upper", "Braces · upper", "Braces · upper"],
])("%s is read whole in one language", (name, arabic, english) => {
  expect([nameFor(name, true), nameFor(name, false)]).toEqual([arabic, english]);
});
