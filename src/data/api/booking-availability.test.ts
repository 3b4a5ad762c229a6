/*
 * Gives the read and the write of the booking hours the same scripted answer, row by row, and
 * compares what each resolves with. A rejection is turned into a word, so that failures fit in the
 * same table.
 */
import { afterEach, expect, test, vi } from "vitest";
import { json, scriptFetch, status } from "../requests/fetch-fixture.ts";
import { readBookingAvailability, writeBookingAvailability } from "./booking-availability.ts";

afterEach(() => vi.unstubAllGlobals());

const CHANGES = { team: [{ teamId: "t1", availability: null }] };
const FAILS = "fails";

// After the answer come the results of the read and of the write. Hours without `ok: true` satisfy
// only the read, and a 403 fails both although its body says `ok`.
test.each([
  ["the hours alone", () => json({ team: [] }), { team: [] }, FAILS],
  [
    "that they are stored",
    () => json({ team: [], ok: true }),
    { team: [], ok: true },
    { team: [], ok: true },
  ],
  ["a refusal", () => json({ ok: true }, 403), FAILS, FAILS],
  ["nothing readable", () => status(200), FAILS, FAILS],
  ["nothing", () => json(null), FAILS, FAILS],
  ["not at all", () => Promise.reject(new TypeError("failed")), FAILS, FAILS],
])("answered %s", async (_, answer, read, written) => {
  const sent = scriptFetch(answer);
  expect(await readBookingAvailability().catch(() => FAILS)).toEqual(read);
  expect(await writeBookingAvailability(CHANGES).catch(() => FAILS)).toEqual(written);
  expect(sent.slice(0, 2).map(({ method, init }) => [method, init?.body])).toEqual([
    ["GET", undefined],
    ["POST", JSON.stringify(CHANGES)],
  ]);
  expect(sent[1]?.headers.get("content-type")).toBe("application/json");
});
