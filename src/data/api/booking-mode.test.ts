/*
 * Checks that neither the read nor the write of the booking mode ever rejects in these cases: the
 * read falls back to null, and the write to a result with the status, or null when no answer came.
 */
import { afterEach, expect, test, vi } from "vitest";
import { json, lines, scriptFetch, status } from "../requests/fetch-fixture.ts";
import { readBookingMode, writeBookingMode } from "./booking-mode.ts";

afterEach(() => vi.unstubAllGlobals());

const noNetwork = () => Promise.reject(new TypeError("failed"));

test.each([
  ["instant", () => json({ mode: "instant" }), "instant", { ok: true, mode: "instant" }],
  ["a word it does not know", () => json({ mode: "Instant" }), null, { ok: false, status: 200 }],
  ["nothing readable", () => status(200), null, { ok: false, status: 200 }],
  ["a refusal", () => json({ mode: "instant" }, 403), null, { ok: false, status: 403 }],
  ["not at all", noNetwork, null, { ok: false, status: null }],
])("answered %s", async (_, answer, read, written) => {
  const sent = scriptFetch(answer);
  expect(await readBookingMode()).toBe(read);
  expect(await writeBookingMode("instant")).toEqual(written);
  // The set drops repeats, so a request that is sent again doesn't fail the row.
  expect([...new Set(lines(sent))]).toEqual(["GET /api/staff/booking-mode", "PATCH /api/staff/booking-mode"]);
  expect(sent[1]?.init?.body).toBe('{"mode":"instant"}');
});
