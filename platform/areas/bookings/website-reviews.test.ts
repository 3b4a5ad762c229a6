/*
 * Runs the staff routes for web site bookings against a clinic that each test opens for itself.
 * Bookings are put straight into the store, and every change then goes through a request as
 * reception. The answers show what is confirmed, refused or moved, and the first test also reads
 * the journal.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putBooking } from "../../records-fixture.ts";
import { seats } from "../../seed/people.ts";

const tomorrow = { slotStart: "2025-03-10T08:00:00.000Z", dayKey: "2025-03-10" };
const online = { ...tomorrow, channel: "website" };
const later = "2025-03-10T09:00:00.000Z";
const path = (id: string, step: string) => `/api/staff/reservations/${id}/${step}`;

test("staff look at a booking from the web site, and correcting the name alone doesn't count as that", async () => {
  const { platform, as } = openClinic();
  const id = putBooking(platform, online);
  const reception = as("reception");
  const contact = { name: "Noor", mobilePhone: "9647705550000" };
  expect((await reception("POST", path(id, "contact"), contact)).body).toMatchObject({
    ...contact,
    nameAr: "",
    confirmedAt: null,
  });
  const [once, again] = [
    await reception("POST", path(id, "accept")),
    await reception("POST", path(id, "accept")),
  ];
  // A request without `slotStart` stands for the booking's own time, so both calls get past the
  // comparison. The second finds nothing waiting for an answer, which is why the journal has one
  // `reservation.confirm`.
  expect(once.body).toMatchObject({ id, status: "booked", confirmedAt: expect.any(String) });
  expect(again.body).toEqual(once.body);
  const journaled = platform.store.all("select action from activity order by rowid");
  expect(journaled).toEqual([{ action: "booking.edit_contact" }, { action: "reservation.confirm" }]);
  const canceled = putBooking(platform, { ...online, status: "canceled" });
  expect((await reception("POST", path(canceled, "accept"))).status).toBe(409);
});

test("a review confirms only the time that was seen", async () => {
  const { platform, as } = openClinic();
  const id = putBooking(platform, online);
  const accept = (slotStart: string) => as("reception")("POST", path(id, "accept"), { slotStart });
  const present = { id, slotStart: tomorrow.slotStart, confirmedAt: null };
  // 09:00 isn't the stored 08:00, so the refusal carries the booking as it is now. In the next
  // request 11:00 at +03:00 is the same instant as 08:00 UTC, and is accepted.
  expect(await accept(later)).toMatchObject({ status: 409, body: { error: "changed_meanwhile", present } });
  expect((await accept("2025-03-10T11:00:00+03:00")).body.confirmedAt).toEqual(expect.any(String));
});

test("it can be moved and given to another dentist, but not over another booking", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const id = putBooking(platform, online);
  putBooking(platform, { slotStart: later, dayKey: "2025-03-10" });
  // This one occupies the booking's own time, but for another dentist. It stands in the way only
  // when the booking is to go to that dentist.
  putBooking(platform, { ...tomorrow, assignedClinicianId: seats.secure.id });
  const toDentist = (dentist: keyof typeof seats) => ({
    assignedClinicianId: seats[dentist].id,
    shared: false,
  });

  const taken = { status: 409, body: { reason: "slot_taken" } };
  expect(await reception("POST", path(id, "reschedule"), { slotStart: later })).toMatchObject(taken);
  expect(await reception("POST", path(id, "reassign"), toDentist("secure"))).toMatchObject(taken);

  expect((await reception("POST", path(id, "reassign"), toDentist("owner"))).body).toMatchObject({
    ...toDentist("owner"),
    confirmedAt: expect.any(String),
  });
  const evening = "2025-03-10T19:30:00.000Z";
  const moved = { slotStart: evening, prevSlotStart: tomorrow.slotStart, confirmedAt: expect.any(String) };
  expect((await reception("POST", path(id, "reschedule"), { slotStart: evening })).body).toMatchObject(moved);
  // Repeated, because the first answer was lost. Its own old time doesn't stand in its way.
  expect((await reception("POST", path(id, "reschedule"), { slotStart: evening })).body).toMatchObject(moved);
});

test("a colleague learns that it was canceled meanwhile, also when its new time is taken", async () => {
  const { platform, as } = openClinic();
  const id = putBooking(platform, { ...online, status: "canceled" });
  putBooking(platform, { slotStart: later, dayKey: "2025-03-10" });
  // Two reasons to refuse meet here. The check for a taken time skips canceled bookings, so the
  // answer names the cancellation instead of `slot_taken`.
  expect(await as("reception")("POST", path(id, "reschedule"), { slotStart: later })).toMatchObject({
    status: 409,
    body: { error: "booking_is_canceled" },
  });
});
