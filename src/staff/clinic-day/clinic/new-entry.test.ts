/*
 * Runs readEntry on forms that should fail and on forms that should pass. A failing form must give
 * the name of its first problem, a passing one an entry with the expected fields. Both tables list
 * only what differs from EMPTY_FORM, so a row without a kind is a room, and one without a start
 * begins at 09:00.
 */
import { expect, test } from "vitest";
import { EMPTY_FORM, type EntryForm, readEntry } from "./new-entry.ts";

/**
 * Day and zone are fixed, so the expected UTC times can be written out.
 */
const read = (form: Partial<EntryForm>) =>
  readEntry({ ...EMPTY_FORM, ...form }, "2025-03-10", "Asia/Baghdad");

// Each form has every later problem too.
test.each<[string, Partial<EntryForm>]>([
  ["from", { kind: "equipment", from: "", to: "9:30", units: "0" }],
  ["to", { kind: "equipment", from: "09:00", to: "9:30", units: "0" }],
  ["order", { kind: "equipment", from: "09:00", to: "09:00", units: "0" }],
  ["order", { kind: "room", from: "23:00", to: "01:00" }],
  ["equipment", { kind: "equipment", subject: " ", units: "0" }],
  ["room", { kind: "room", subject: "Room 9" }],
  ["assistant", { kind: "assistant", roomId: "r" }],
  ...["0", "-2", "1.5", "two", "1.500"].map((units): [string, Partial<EntryForm>] => [
    "units",
    { kind: "equipment", itemId: "i", units },
  ]),
])("the first problem is %s in %j", (problem, form) => {
  expect(read(form)).toBe(problem);
});

test.each<[string, Partial<EntryForm>, object]>([
  ["a room by the clinic's clocks", { roomId: "r", to: "10:30" }, { endsAt: "2025-03-10T07:30:00.000Z" }],
  ["a typed assistant", { kind: "assistant", subject: " Aya " }, { subject: "Aya", staffId: null }],
  [
    "a chosen assistant, not the name that was typed before",
    { kind: "assistant", subject: "Aya", staffId: "s" },
    { subject: null, staffId: "s" },
  ],
  ["Arabic digits", { kind: "equipment", itemId: "i", units: "١٢" }, { units: 12 }],
  ["no units of a room", { roomId: "r", units: "3" }, { units: null }],
])("the clinic gets %s", (_what, form, fields) => {
  // Baghdad is three hours ahead of UTC, so the default 09:00 is 06:00Z in each row. Fields that a
  // row doesn't list aren't compared.
  expect(read(form)).toMatchObject({ startsAt: "2025-03-10T06:00:00.000Z", ...fields });
});
