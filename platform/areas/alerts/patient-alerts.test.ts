/*
 * Checks who learns of it when a portal booking is moved or canceled: the patient, the relative
 * who booked it, or neither. Each test opens a clinic with a son and his father, acts over HTTP as
 * one of them or as the desk, and then looks in two places. The portal's list shows what was
 * recorded and whether it counts as read, and the outbox shows what went to phones.
 */
import { expect, test } from "vitest";
import type { PatientAlert } from "../../../src/data/records/portal.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { readOutbox } from "../../core/outbox.ts";
import { putBooking } from "../../records-fixture.ts";
import { putPortalPatient, signIn } from "../portal/patient-fixture.ts";
import { putPhone, sentPushes } from "./devices-fixture.ts";

/** A son and his father, who share a phone number. Each has a portal of his own. */
async function openFamily() {
  const clinic = openClinic();
  const { platform } = clinic;
  const [name, nameAr] = ["Omar Ali", "عمر علي"];
  const patientId = putPortalPatient(platform, { username: "omar1", fullName: name, fullNameAr: nameAr });
  const parent = { username: "ali1", fullName: "Ali Hasan", fullNameAr: "علي حسن" };
  const fatherId = putPortalPatient(platform, parent);
  const [son, father] = [await signIn(clinic, "omar1"), await signIn(clinic, "ali1")];
  // A brief phone shows the title alone, while the father's has the default, full. The last test
  // relies on this.
  await putPhone(son, "portal", "son", "brief");
  await putPhone(father, "portal", "father");
  const slotStart = "2025-03-10T08:00:00.000Z";
  // 08:00 UTC is 11:00 at the clinic. The texts and the `hour` of a move use clinic time,
  // `slotStart` uses UTC.
  const booking = putBooking(platform, { patientId, slotStart, dayKey: "2025-03-10", name, nameAr });
  const alertsOf = async (ask: typeof son): Promise<PatientAlert[]> =>
    (await ask("GET", "/api/portal/notifications")).body;
  return { ...clinic, son, father, fatherId, booking, alertsOf };
}

test("whoever moves their own visit finds the new time in their list, already read, and nothing is sent", async () => {
  const { platform, son, father, booking, alertsOf, as } = await openFamily();
  const move = { op: "reschedule", reservationId: booking, dateKey: "2025-03-10", hour: 12 };
  // A repeated clientRef is a retry, and m2 asks anew for the time that the visit already has. All
  // three succeed, yet only the first may add an alert.
  for (const clientRef of ["m1", "m1", "m2"]) {
    const { status } = await son("POST", "/api/portal/booking", { ...move, clientRef });
    expect(status).toBe(200);
  }
  const moved = {
    kind: "system",
    subject: "booking_moved",
    body: "Your appointment for Omar Ali was moved to: Monday 10 March · 12:00 (before: Monday 10 March · 11:00)",
    bodyAr: "تغيّر موعد عمر علي إلى: الاثنين، ١٠ آذار · ١٢:٠٠ (كان: الاثنين، ١٠ آذار · ١١:٠٠)",
    readAt: expect.any(String),
  };
  expect(await alertsOf(son)).toEqual([expect.objectContaining(moved)]);
  expect(await alertsOf(father)).toEqual([]);
  // The son's phone is registered, so an empty outbox means that no push was made, not that it had
  // nowhere to go.
  expect(readOutbox(platform)).toEqual([]);

  // The desk confirms it as it is, and later moves it again.
  const change = (slotStart: string) =>
    as("reception")("PATCH", `/api/staff/reservations/${booking}`, { slotStart });
  // 09:00 UTC is the 12:00 that the son chose, so nothing changes and no alert is added. 10:00 UTC
  // is 13:00, a real move by somebody else.
  await change("2025-03-10T09:00:00.000Z");
  expect(await alertsOf(son)).toHaveLength(1);
  await change("2025-03-10T10:00:00.000Z");
  // The newest alert comes first: the desk's move is unread, and the son's own stays read.
  expect((await alertsOf(son)).map(({ readAt }) => Boolean(readAt))).toEqual([false, true]);
});

test("when a father moves the visit that he has booked for his son, only the son has yet to hear of it", async () => {
  const { platform, son, father, fatherId, booking, alertsOf } = await openFamily();
  platform.store.update("reservations", booking, { bookedInPortalOf: fatherId });
  const move = { op: "reschedule", reservationId: booking, dateKey: "2025-03-10", hour: 12 };
  expect((await father("POST", "/api/portal/booking", move)).status).toBe(200);
  const subject = "booking_moved";
  expect(await alertsOf(father)).toMatchObject([{ subject, readAt: expect.any(String) }]);
  expect(await alertsOf(son)).toMatchObject([{ subject, readAt: null }]);
  expect(readOutbox(platform)).toMatchObject([{ kind: "push", content: { token: "son" } }]);
});

test.each<[whose: string, row: object, ar: string, en: string]>([
  ["with the son's name", {}, "أُلغي موعد عمر علي:", "Your appointment for Omar Ali was canceled:"],
  [
    "with his father's name, who booked it",
    { name: "Ali Hasan", nameAr: "علي حسن" },
    "أُلغي موعدك:",
    "Your appointment was canceled:",
  ],
])(
  "when a son or his father cancels a visit %s, the other one hears it once",
  async (_whose, row, ar, en) => {
    const { platform, son, father, fatherId, booking, alertsOf } = await openFamily();
    // The row may replace the name on the booking. The wording follows that name and not the
    // reader, so both rounds expect the same text.
    platform.store.update("reservations", booking, { bookedInPortalOf: fatherId, ...row });
    const cancel = { op: "cancel", reservationId: booking };
    for (const [who, other] of [
      [son, father],
      [father, son],
    ] as const) {
      // The list starts empty in each round, but the outbox isn't cleared. The check after the
      // loop therefore sees one push from each round, the father's first.
      platform.store.run("delete from patientAlerts");
      // The first round leaves the visit canceled, so it has to be booked again before the father
      // can cancel it.
      platform.store.update("reservations", booking, { status: "booked" });
      // The first answer is lost.
      for (const clientRef of ["c1", "c1", "c2"]) {
        expect((await who("POST", "/api/portal/booking", { ...cancel, clientRef })).status).toBe(200);
      }
      // Unlike a move, a cancellation leaves no note in the list of whoever made it.
      expect(await alertsOf(who)).toEqual([]);
      expect(await alertsOf(other)).toMatchObject([
        {
          ...{ kind: "system", subject: "booking_canceled", readAt: null },
          ...{ bodyAr: `${ar} الاثنين، ١٠ آذار · ١١:٠٠`, body: `${en} Monday 10 March · 11:00` },
        },
      ]);
    }
    expect(sentPushes(platform).map(({ token }) => token)).toEqual(["father", "son"]);
  },
);

test("a son hears nothing when his father takes back what doesn't keep him from coming", async () => {
  const { son, father, fatherId, booking, platform, alertsOf } = await openFamily();
  const { patientId } = platform.store.get("select patientId from reservations") as { patientId: string };
  const put = (slotStart: string, status: string) =>
    putBooking(platform, { patientId, bookedInPortalOf: fatherId, slotStart, status });
  // The same visit twice, and a request of this morning.
  for (const reservationId of [
    put("2025-03-10T08:00:00.000Z", "booked"),
    put("2025-03-09T07:00:00.000Z", "requested"),
  ]) {
    const { status } = await father("POST", "/api/portal/booking", { op: "cancel", reservationId });
    expect(status).toBe(200);
  }
  expect(await alertsOf(son)).toEqual([]);
  // The visit that counts is still there: canceling its double at the same hour must not take it
  // along.
  expect((await son("GET", "/api/portal/upcoming")).body).toMatchObject([{ id: booking, status: "booked" }]);
});

test("where only its kind may show, a push says that the visit was moved", async () => {
  const { platform, booking, as } = await openFamily();
  const slotStart = "2025-03-10T10:00:00.000Z";
  await as("reception")("PATCH", `/api/staff/reservations/${booking}`, { slotStart });
  // The push kind is the general `notification`, so the title and `news` have to say what
  // happened.
  const shown = { title: "تغيّر الموعد · Appointment moved", body: "" };
  expect(sentPushes(platform)).toMatchObject([
    { token: "son", notification: shown, data: { ...shown, kind: "notification", news: "booking_moved" } },
  ]);
});
