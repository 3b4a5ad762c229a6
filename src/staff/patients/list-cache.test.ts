/*
 * Checks how long the list, the filters and the preview of a patient are kept in the page, and for
 * whom. Each test starts with an empty memory that belongs to one person in one clinic, and moves
 * a faked clock to see what has expired.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { forgetPageMemory, scopeTo } from "../../data/page-memory.ts";
import type { Patient } from "../../data/records/patients.ts";
import {
  dropFilterChips,
  type PatientListSnapshot,
  putFilterChips,
  putPatientsList,
  putPreview,
  takeFilterChips,
  takePatientsList,
  takePreview,
} from "./list-cache.ts";

const START = Date.parse("2025-03-09T08:00:00Z");
const LIST = { search: "علي", scrollTop: 900 } as PatientListSnapshot;
const CHIPS = { filters: [], sections: [], migrationPending: false };
const ALI = { id: "p1", fullName: "Ali Hassan", fullNameAr: "" } as Patient;
/**
 * Counts from START and not from the last call, so after(9) following after(8) is one second
 * later.
 */
const after = (seconds: number) => vi.setSystemTime(START + seconds * 1000);

beforeEach(() => {
  // Only the date is faked. Timers go on running as usual.
  vi.useFakeTimers({ now: START, toFake: ["Date"] });
  forgetPageMemory();
  scopeTo("clinic", "zainab");
});
afterEach(() => vi.useRealTimers());

test("the list and its filters are kept for two minutes, the preview of a patient for eight seconds", () => {
  putPatientsList(LIST);
  putFilterChips(CHIPS);
  putPreview(ALI);
  after(8);
  expect(takePreview("p1")).toEqual({ patient: ALI, baseline: null });
  expect(takePreview("p2")).toBeNull();
  after(9);
  expect(takePreview("p1")).toBeNull();
  after(119);
  // Taken twice, since taking the list doesn't remove it.
  expect([takePatientsList(), takePatientsList(), takeFilterChips()]).toEqual([LIST, LIST, CHIPS]);
  after(121);
  expect([takePatientsList(), takeFilterChips()]).toEqual([null, null]);
  // The clock goes back to a time at which the list was still valid. It stays away, so expiry has
  // deleted it and not just hidden it.
  after(1);
  expect(takePatientsList()).toBeNull();
});

test("whoever comes back from a patient's file finds there also what they have corrected in it", () => {
  const sara = { ...ALI, id: "p2", fullName: "Sara" };
  putPreview(ALI);
  putPatientsList({ ...LIST, rows: [sara, ALI] });
  const corrected = { ...ALI, fullName: "Ali Hussein" };
  // Also replaces the row with the same id in the kept list. The other row and the scroll position
  // stay.
  putPreview(corrected);
  after(60);
  expect(takePatientsList()).toEqual({ ...LIST, rows: [sara, corrected] });
});

test("filters can be dropped, and a patient without a name is not kept", () => {
  putFilterChips(CHIPS);
  dropFilterChips();
  putPreview({ ...ALI, fullName: " " });
  expect([takeFilterChips(), takePreview("p1")]).toEqual([null, null]);
});

// Another person or another clinic clears the memory. A scope without ids, before anybody is
// known, leaves it as it is.
test.each([
  ["another person", "clinic", "hani", null],
  ["another clinic", "other", "zainab", null],
  ["the same person again", "clinic", "zainab", LIST],
  ["nobody yet", undefined, undefined, LIST],
])("%s finds what is theirs", (_, clinicId, staffId, found) => {
  putPatientsList(LIST);
  scopeTo(clinicId, staffId);
  expect(takePatientsList()).toEqual(found);
});

test("an answer that comes after the sign-out leaves nothing for the next person", () => {
  putPatientsList(LIST);
  forgetPageMemory();
  // Comes between the sign-out and the next scope, so it belongs to nobody and isn't found
  // afterwards. Once "hani" is set, the same call works again.
  putFilterChips(CHIPS);
  scopeTo("clinic", "hani");
  expect([takePatientsList(), takeFilterChips()]).toEqual([null, null]);
  putFilterChips(CHIPS);
  expect(takeFilterChips()).toEqual(CHIPS);
});
