/*
 * Runs `bookSlot` against scripted answers, once with every POST failing and once with the time
 * already held. The count of unanswered writes shows that the whole booking counts as one.
 */
import { expect, test } from "vitest";
import { createClinicSource } from "../../../data/api/clinic-source.ts";
import { unansweredWrites } from "../../../data/requests/api-fetch.ts";
import { json, scriptFetch } from "../../../data/requests/fetch-fixture.ts";
import { bookSlot, type SlotBooking, SlotTakenError } from "./book-slot.ts";

const booking = {
  ...{ patientId: "p1", clientRef: "1", assignedClinicianId: "rand" },
  ...{ slotStart: "2025-03-10T06:00:00.000Z", slotMinutes: 30 },
} as SlotBooking;

test("a booking is one unsent change, from the question who has the time to the look whether it was booked", async () => {
  // Each entry is a method with the number of unanswered writes at that moment.
  const unsent: string[] = [];
  scriptFetch(async ({ method }) => {
    await Promise.resolve();
    // Read before the push, so it is true from the fourth request on: the look after the question
    // and two POSTs.
    const isSent = unsent.length > 2;
    unsent.push(`${method} ${unansweredWrites().length}`);
    if (method === "POST") throw new TypeError("Failed to fetch");
    return json(isSent ? [{ ...booking, id: "r1", status: "booked" }] : []);
  });
  expect(await bookSlot(createClinicSource(), booking)).toMatchObject({ id: "r1" });
  expect(unsent).toEqual(["GET 1", "POST 1", "POST 1", "GET 1"]);
  expect(unansweredWrites()).toEqual([]);
});

test("the clinic says whether there is room", async () => {
  const sent = scriptFetch(({ method }) =>
    json(method === "GET" ? [{ id: "r2", assignedClinicianId: null }] : {}),
  );
  // A booking without a dentist blocks every dentist's time, so r2 is a conflict for "rand".
  await expect(bookSlot(createClinicSource(), booking)).rejects.toThrow(SlotTakenError);
  expect(sent.map(({ url }) => new URL(url, "http://x").searchParams.get("clinician"))).toEqual(["rand"]);
});
