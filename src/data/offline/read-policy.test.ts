/*
 * Compares the keys that the read policy builds with literal strings, then checks which keys
 * belong to reads that are repeated while they are on the screen. Each function under test works
 * on its arguments alone, so no page, store or server is set up. The exact spelling matters,
 * separators included, because `isLongList` and `searchOfKey` take the keys apart again by
 * position.
 */
import { expect, test } from "vitest";
import type { ClinicData } from "../api/clinic-source.ts";
import { changesAllDay, invoicesKey, isPendingId, READ_POLICY } from "./read-policy.ts";

// A filter that is not set leaves its place empty, so a start date is told from an end date by
// position. A limit of 100 alone gives `listPatients|`, then `||||` for the four empty places,
// then `|100`: six bars in a row.
test.each<[keyof ClinicData, unknown[], string]>([
  ["getSession", [], "getSession"],
  ["getTeeth", ["p1"], "getTeeth|p1"],
  ["getPriceList", [], "getPriceList"],
  ["getStaff", [], "getStaff"],
  ["getStaff", [true], "getStaff|1"],
  ["listPatients", ["  سارة "], "listPatients|سارة"],
  ["listPatients", [undefined, {}], "listPatients|"],
  ["listPatients", ["", { from: "2025-03-01" }], "listPatients||||2025-03-01|"],
  ["listPatients", ["a", { filterId: "f1", to: "2025-03-09" }], "listPatients|a|f1|||2025-03-09"],
  ["listPatients", ["", undefined, 100], "listPatients||||||100"],
  ["listReservations", [], "listReservations||"],
  ["listReservations", [{ from: "a", to: "b" }], "listReservations|a|b"],
  ["listReservations", [{ status: "requested" }], "listReservations|||requested"],
  ["listInventoryUsage", [], "listInventoryUsage|pending"],
  ["listInventoryUsage", ["all"], "listInventoryUsage|all"],
  ["listInventoryItems", [], "listInventoryItems|0"],
  ["listInventoryItems", [true], "listInventoryItems|1"],
])("%s of %j is kept as %s", (method, args, key) => {
  const keyOf = READ_POLICY[method] as (...args: unknown[]) => string;
  expect(keyOf(...args)).toBe(key);
});

test("rooms and analytics are never stored on the device", () => {
  expect(READ_POLICY.listClinicRooms).toBeUndefined();
  expect(READ_POLICY.getAnalyticsBundle).toBeUndefined();
});

test("invoices have their own key, and the id of a record made on this device is recognised", () => {
  expect(invoicesKey("p1")).toBe("patientInvoices|p1");
  expect(["pending:7", "7", null].map(isPendingId)).toEqual([true, false, false]);
});

test("an open chart, the billing desk and a person's day are read again, but no long list and no settings", () => {
  const { getPatient, getRegimens, getMedia, getStaff, listReservations, listPatients } = READ_POLICY;
  const [from, to] = ["2026-03-08T21:00:00Z", "2026-03-09T21:00:00Z"];
  const repeated = [getPatient?.("p1"), getRegimens?.("p1"), invoicesKey("p1"), "getPriceList"];
  const ofBookings = [{ patientId: "p1" }, { from, to }].map((wanted) => listReservations?.(wanted));
  const rare = [getMedia?.("p1"), getStaff?.(), listPatients?.(), listReservations?.({ from })];
  // A key that came out undefined counts as not repeated, so a read that lost its policy would
  // leave fewer than the six expected below.
  const isRepeated = (key = "") => changesAllDay(key);
  expect([...repeated, ...ofBookings].filter(isRepeated)).toHaveLength(6);
  expect(rare.filter(isRepeated)).toEqual([]);
});
