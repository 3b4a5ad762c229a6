/*
 * Checks which bookings lead to a reminder push, and when, by moving the clinic's clock and
 * running the periodic work with `doWhatIsDue`. `put` stores bookings for a patient with a
 * registered phone, and `reminded` reads their ids back from the tags of the pushes. That list
 * covers what was sent so far, so an unchanged list means that nothing was sent again. Times are
 * in UTC, three hours behind the clinic.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putBooking } from "../../records-fixture.ts";
import { clinics } from "../../seed/people.ts";
import { putPhone, sentPushes } from "../alerts/devices-fixture.ts";
import { putPortalPatient, signIn } from "../portal/patient-fixture.ts";

const HOUR = 60 * 60_000;

/** It is 11 o'clock at the clinic on March 9, and Sara has the portal on her phone. */
async function openWithPhone(settings = {}) {
  const clinic = openClinic(settings);
  const { platform } = clinic;
  const patientId = putPortalPatient(platform);
  const patient = await signIn(clinic);
  await putPhone(patient, "portal", "sara");
  const put = (slotStart: string, row = {}) =>
    putBooking(platform, { patientId, slotStart, dayKey: slotStart.slice(0, 10), ...row });
  return { ...clinic, patientId, patient, put };
}

/** The bookings that were reminded of. */
const reminded = ({ platform }: Pick<ReturnType<typeof openClinic>, "platform">) =>
  sentPushes(platform).flatMap(({ data }) => (data.kind === "reminder" ? data.tag : []));

test("a patient is reminded once, 24 hours before a confirmed visit", async () => {
  const clinic = await openWithPhone();
  const visit = clinic.put("2025-03-11T22:30:00.000Z");
  for (const status of ["requested", "canceled"]) clinic.put("2025-03-11T22:30:00.000Z", { status });
  // From 08:00 UTC on March 9, 38 hours lead to 22:00 on March 10, half an hour before the
  // reminder falls due.
  clinic.platform.clock.advance(38 * HOUR);
  clinic.doWhatIsDue();
  expect(reminded(clinic)).toEqual([]);
  // Booked for less than a day ahead.
  clinic.put("2025-03-11T08:00:00.000Z");
  // Runs at 22:30, 23:00 and 23:30. The first is exactly 24 hours before the visit, which already
  // counts as due. After it, `remindedAt` is no longer earlier than the due time, so the visit
  // stays out.
  for (let minutes = 0; minutes < 90; minutes += 30) {
    clinic.platform.clock.advance(HOUR / 2);
    clinic.doWhatIsDue();
  }
  expect(reminded(clinic)).toEqual([visit]);
  // Half past one at night at the clinic, on the next day.
  expect(sentPushes(clinic.platform)[0]?.notification.body).toContain("Wednesday 12 March · 01:30");
});

test("who booked in their portal for somebody else is reminded, as long as the visit has their phone number", async () => {
  const clinic = await openWithPhone();
  const forSon = { name: "Mazin", nameAr: "", patientId: null, bookedInPortalOf: clinic.patientId };
  const visit = clinic.put("2025-03-10T08:30:00.000Z", forSon);
  // The query finds this booking too, as `bookedInPortalOf` stands in for the missing file. Only
  // the phone number sets it apart from the one above.
  clinic.put("2025-03-10T08:30:00.000Z", { ...forSon, phoneKey: "9647705550000" });
  clinic.platform.clock.advance(HOUR);
  clinic.doWhatIsDue();
  expect(reminded(clinic)).toEqual([visit]);
  expect(sentPushes(clinic.platform)[0]?.notification.body).toContain("your appointment for Mazin: Monday");
});

test("a visit that was moved is reminded of at its new time, unless that is soon", async () => {
  const clinic = await openWithPhone();
  const visit = clinic.put("2025-03-10T08:30:00.000Z");
  const at = (now: string) => {
    clinic.platform.clock.set(Date.parse(now));
    clinic.doWhatIsDue();
    return reminded(clinic).length;
  };
  const move = (slotStart: string) =>
    clinic.as("reception")("PATCH", `/api/staff/reservations/${visit}`, { slotStart });
  expect(at("2025-03-09T08:31:00.000Z")).toBe(1);
  expect((await move("2025-03-13T08:30:00.000Z")).status).toBe(200);
  expect(at("2025-03-12T08:29:00.000Z")).toBe(1);
  // The first reminder, of March 9, is earlier than the new due time, 08:30 on March 12, so the
  // visit is due again.
  expect(at("2025-03-12T08:31:00.000Z")).toBe(2);
  // The move happens at 08:31, but the new due time was 07:00 on the same day, so no third
  // reminder follows.
  expect((await move("2025-03-13T07:00:00.000Z")).status).toBe(200);
  expect(at("2025-03-12T09:00:00.000Z")).toBe(2);
});

test("a patient isn't reminded again because the clinic was restored", async () => {
  const clinic = await openWithPhone();
  const visit = clinic.put("2025-03-10T08:30:00.000Z");
  const owner = clinic.as("owner");
  // The archive is made before the reminder goes out, so its copy of the booking can't say that
  // the patient was reminded.
  const asked = (await owner("POST", "/api/staff/exports", { scope: "full", format: "v4" })).body;
  await owner("POST", `/api/staff/exports/${asked.id}/resolve`);
  clinic.platform.clock.advance(HOUR);
  clinic.doWhatIsDue();
  const order = { jobId: asked.id, recoveryKey: asked.recoveryKey };
  expect((await clinic.as("owner")("POST", "/api/staff/import/v4", order)).status).toBe(200);
  clinic.doWhatIsDue();
  expect(reminded(clinic)).toEqual([visit]);
});

test("a clinic whose time zone nobody knows keeps no other one's patients from their reminders", async () => {
  const clinic = await openWithPhone();
  const { platform } = clinic;
  const visit = clinic.put("2025-03-10T08:30:00.000Z");
  const clinicId = clinics.dhifaf.id;
  // No zone has this name, so working out the visit's local time throws a RangeError, while the
  // other clinic's visit is due at the same moment.
  platform.store.update("clinics", clinicId, { timezone: "Asia/Bagdad" });
  const patientId = putPortalPatient(platform, { clinicId });
  putBooking(platform, { clinicId, patientId, slotStart: "2025-03-10T08:30:00.000Z", dayKey: "2025-03-10" });
  platform.clock.advance(HOUR);
  const tell = vi.spyOn(console, "error").mockReturnValue();
  clinic.doWhatIsDue();
  expect(tell).toHaveBeenCalledWith(expect.any(RangeError));
  tell.mockRestore();
  expect(reminded(clinic)).toEqual([visit]);
});

test("what fell due while the platform was stopped is sent at its start, unless the visit is over", async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), "tavrin-reminders-"));
  try {
    const first = await openWithPhone({ dataFolder });
    first.put("2025-03-10T09:00:00.000Z");
    const ahead = first.put("2025-03-11T09:00:00.000Z");
    await first.close();
    // At the first start, one visit is over and the other has been due for eleven hours. Opening
    // the platform sends its reminder without `doWhatIsDue`. The second start finds it reminded
    // and adds nothing.
    for (const startAt of ["2025-03-10T20:00:00.000Z", "2025-03-10T21:00:00.000Z"]) {
      const next = openClinic({ dataFolder, startAt });
      expect(reminded(next)).toEqual([ahead]);
      await next.close();
    }
  } finally {
    rmSync(dataFolder, { recursive: true });
  }
});
