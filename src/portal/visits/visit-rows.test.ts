/*
 * Checks how a visit's record becomes what the patient reads: its state, whether it has begun, its
 * texts in one language, and the greeting. The times are given in UTC and the clinic is in
 * Baghdad, three hours ahead, so 9:30 there is 06:30Z.
 */
import { expect, test } from "vitest";
import type { PortalVisit } from "../../data/records/portal.ts";
import { texts as t } from "../dictionary/en.ts";
import { greeting, visitRow } from "./visit-rows.ts";
import { notConfirmed, visitState } from "./visit-state.ts";

// The status goes before the kind: "booked" wins over a kind of "requested", which counts only
// where there is no status.
test.each<[Partial<PortalVisit>, string]>([
  [{ status: "canceled" }, "declined"],
  [{ status: "requested" }, "requested"],
  [{ status: "booked", kind: "requested" }, "booked"],
  [{ status: "arrived" }, "booked"],
  [{ kind: "requested" }, "requested"],
  [{}, "booked"],
])("a visit with %j is shown as %s", (given, state) => {
  // One second before the start. At 06:30:00Z the two requests would already be "unanswered".
  const ahead = { dateKey: "2025-03-09", time: "9:30", ...given };
  expect(visitState(ahead, Date.parse("2025-03-09T06:29:59Z"), "Asia/Baghdad")).toBe(state);
});

test("a visit that was confirmed and then canceled isn't called a declined request", () => {
  const text = (kind: PortalVisit["kind"]) => notConfirmed({ kind, state: "declined" }, false, t);
  expect([text("called_off"), text(null)]).toEqual(["Canceled by the clinic", "Request declined"]);
});

/**
 * The Arabic title is empty on purpose, to show that the English one doesn't stand in for it.
 */
const visit: PortalVisit = {
  id: "v1",
  dateKey: "2025-03-09",
  time: "9:30",
  titleAr: "",
  titleEn: "Cleaning",
  withAr: "د. نور",
  withEn: "Dr Noor",
  status: "booked",
  slotMinutes: 20,
  declineReason: null,
};
/**
 * One moment serves as both the present and the time of reading, as if the clinic had just
 * answered.
 */
const rowAt = (now: string, isAr = false, more: Partial<PortalVisit> = {}) =>
  visitRow({ ...visit, ...more }, isAr, Date.parse(now), Date.parse(now), "Asia/Baghdad");

// The start itself counts as begun. An arrived patient's visit has begun even half an hour early.
test.each<[string, PortalVisit["status"], boolean]>([
  ["2025-03-09T06:29:59Z", "booked", false],
  ["2025-03-09T06:30:00Z", "booked", true],
  ["2025-03-09T06:00:00Z", "arrived", true],
])("at %s a visit at 9:30 in Baghdad, %s, has begun: %s", (now, status, hasBegun) => {
  expect(rowAt(now, false, { status }).hasBegun).toBe(hasBegun);
});

test("a visit is described in the page's language only, with the clinic's own date", () => {
  const row = rowAt("2025-03-08T12:00:00Z");
  expect(row).toMatchObject({
    title: "Cleaning",
    day: "9",
    month: "Mar",
    state: "booked",
  });
  // Tied to the end only, so whatever precedes the day is left open. The hour gains its zero:
  // "9:30" is read as "09:30".
  expect(row.meta).toMatch(/9 March · 09:30 · Dr Noor$/);
  expect(rowAt("2025-03-08T12:00:00Z", true)).toMatchObject({ title: "", day: "٩" });
});

// "عبد الرحمن" is one first name of two words and mustn't be cut at the space.
test.each([
  ["سارة كريم", true, "مرحبًا سارة"],
  ["عبد الرحمن علي", true, "مرحبًا عبد الرحمن"],
  ["", true, "مرحبًا"],
  ["Sara Karim", false, "Hi Sara"],
  [undefined, false, "Hello"],
])("%j is greeted, in Arabic: %j", (name, isAr, text) => {
  expect(greeting(name, isAr)).toBe(text);
});
