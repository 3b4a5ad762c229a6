/*
 * Checks by tables which verdict a list gets from its load state, failure, row count and signals,
 * and which errors count as no answer from the server. Both tables use the same network error and
 * the same refusal, so a list's "offline" and "error" rest on the distinction that the second
 * table tests.
 */
import { expect, test } from "vitest";
import { ApiNetworkError } from "../../requests/api-fetch.ts";
import { listReadVerdict } from "./list-read.ts";
import { isOfflineReadFailure, isServerRefusal, OfflineReadUnavailableError } from "./read-signals.ts";

const noNetwork = new ApiNetworkError("/", true, null);
const refusal = new Error("/api/staff/patients → 403");
const copy = { transportFailed: false, servedFromCache: true };
const part = { ...copy, missing: [{ from: "2025-03-09", to: "2025-03-10" }] };
const lost = { transportFailed: true, servedFromCache: false };

// A copy without rows reads as empty, but with a gap in its time it reads as offline, because the
// gap may hold rows. Three rows with the same gap are still shown.
test.each([
  [{ loaded: false, failure: noNetwork, count: 0 }, "loading", false],
  [{ loaded: true, failure: noNetwork, count: 0 }, "offline", false],
  [{ loaded: true, failure: refusal, count: 3 }, "error", false],
  [{ loaded: true, failure: null, count: 3 }, "rows", false],
  [{ loaded: true, failure: null, count: 3, signals: copy }, "rows", true],
  [{ loaded: true, failure: null, count: 0 }, "empty", false],
  [{ loaded: true, failure: null, count: 0, signals: lost }, "offline", false],
  [{ loaded: true, failure: null, count: 0, signals: copy }, "empty", true],
  [{ loaded: true, failure: null, count: 0, signals: { ...copy, transportFailed: true } }, "empty", true],
  [{ loaded: true, failure: null, count: 0, signals: part }, "offline", false],
  [{ loaded: true, failure: null, count: 3, signals: part }, "rows", true],
])("%j reads as %s, cached: %s", (read, kind, cached) => {
  expect(listReadVerdict(read)).toEqual({ kind, cached });
});

// Type and message must both fit: a TypeError about a function is no network failure, nor is a
// plain Error that says "Failed to fetch".
test.each([
  [noNetwork, true],
  [new OfflineReadUnavailableError("getStaff", noNetwork), true],
  [new TypeError("NetworkError when attempting to fetch resource."), true],
  [new TypeError("Load failed"), true],
  [new TypeError("undefined is not a function"), false],
  [new Error("Failed to fetch"), false],
  [refusal, false],
])("%s means that the server didn't answer: %s", (error, isOffline) => {
  expect(isOfflineReadFailure(error)).toBe(isOffline);
  expect(isServerRefusal(error)).toBe(!isOffline);
});

test("without an error there is neither an offline failure nor a refusal", () => {
  expect([isOfflineReadFailure(null), isServerRefusal(null)]).toEqual([false, false]);
});
