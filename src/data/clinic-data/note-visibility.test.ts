/*
 * Checks how staff notes are chosen, ordered and dated, with fixed times so that the results don't
 * depend on today.
 */
import { expect, test } from "vitest";
import type { Note } from "../records/chart.ts";
import { highlightedNotes, isMine, noteBucket, noteOlderThanWeek } from "./note-visibility.ts";

const note = (id: string, visibility: Note["visibility"], createdAt?: string) =>
  ({ id, visibility, createdAt, authorId: "hani" }) as Note;

test("highlighted notes: the pinned ones, then the newest; a note without a time comes last", () => {
  const notes = [
    note("timeless", "shared"),
    note("closed", "private", "2025-03-12T09:00:00.000Z"),
    note("monday", "shared", "2025-03-10T09:00:00.000Z"),
    note("tuesday", "shared", "2025-03-11T09:00:00.000Z"),
    note("sunday", "pinned", "2025-03-09T09:00:00.000Z"),
  ];
  // The private note is left out although it is the newest, and the pinned one leads although it
  // is the oldest.
  expect(highlightedNotes(notes).map(({ id }) => id)).toEqual(["sunday", "tuesday", "monday", "timeless"]);
});

test("a note belongs to its author", () => {
  expect(["hani", "noor", "", null].map((id) => isMine(note("n", "private"), id))).toEqual([
    true,
    false,
    false,
    false,
  ]);
});

// Exactly seven days still count as the current week, and one millisecond more doesn't. An
// unreadable time parses to `NaN`, which fails both comparisons: previous, yet not older.
test.each([
  ["2025-03-02T09:00:00.000Z", "current", false],
  ["2025-03-02T08:59:59.999Z", "previous", true],
  ["unreadable", "previous", false],
])("a week ends after seven days: %s", (createdAt, bucket, isOlder) => {
  const now = Date.parse("2025-03-09T09:00:00.000Z");
  expect([noteBucket(createdAt, now), noteOlderThanWeek(createdAt, now)]).toEqual([bucket, isOlder]);
});
