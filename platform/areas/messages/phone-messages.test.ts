/*
 * Checks how messages to patients' phones are counted in the usage report that an owner can read.
 * The first test changes bookings through the reservations route, so that messages arise as in
 * real use, and compares the outbox with the counts for each dentist. The second puts rows with
 * chosen times into the store and checks where each period begins.
 */
import { expect, test } from "vitest";
import type { DentistUsage, MessageCounts } from "../../../src/data/records/message-usage.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { readOutbox } from "../../core/outbox.ts";
import { putBooking } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";

const path = "/api/staff/whatsapp/usage?period=";
/**
 * Puts the counters in a fixed order, so the rows expected below read attempted, sent, delivered,
 * read, failed.
 */
const counts = ({ attempted, sent, delivered, read, failed }: MessageCounts) => [
  attempted,
  sent,
  delivered,
  read,
  failed,
];

test("messages about online bookings count for the dentist who has the booking now", async () => {
  const { platform, as } = openClinic();
  const { store } = platform;
  const [owner, reception] = [as("owner"), as("reception")];
  const change = async (id: string, changes: object) =>
    expect((await reception("PATCH", `/api/staff/reservations/${id}`, changes)).status).toBe(200);
  const online = (row: object) => putBooking(platform, { channel: "website", ...row });
  const slotStart = "2025-03-11T09:00:00.000Z";

  // Moved while it is the owner's, then handed to the dentist and canceled. Both messages count
  // for the dentist, and the owner is left with zeros.
  const referred = online({ assignedClinicianId: seats.owner.id });
  await change(referred, { slotStart });
  await change(referred, { assignedClinicianId: seats.dentist.id });
  await change(referred, { status: "canceled" });
  // Neither phone can be written to: these two count as attempted and failed, and never reach the
  // outbox.
  for (const mobilePhone of ["", "01 7901234"]) await change(online({ mobilePhone }), { slotStart });
  await change(online({ assignedClinicianId: null, shared: true }), { slotStart });
  await change(online({ assignedClinicianId: seats.secure.id }), { slotStart });
  // Not booked online, so its change adds nothing to the counts.
  await change(putBooking(platform), { slotStart });
  // Only `readAt` is set, yet the report counts these two as delivered as well.
  store.run("update phoneMessages set readAt = sentAt where reservationId = ?", referred);

  const sent = readOutbox(platform).filter(({ kind }) => kind === "message");
  expect(sent.map(({ recipient }) => recipient)).toEqual(Array(4).fill("9647701234567"));
  // Times are told in the clinic's zone: 09:00 UTC is 12:00 in Baghdad.
  expect(sent[0]?.content).toEqual({
    body: "تغيّر موعد سارة علي إلى: الثلاثاء، ١١ آذار · ١٢:٠٠ (كان: الأحد، ٩ آذار · ١١:٠٠)\nYour appointment for Sara Ali was moved to: Tuesday 11 March · 12:00 (before: Sunday 9 March · 11:00)",
  });

  // Whoever has left keeps their messages, so that the sum is right.
  store.update("seats", seats.secure.id, { archivedAt: platform.clock.iso() });
  const { status, body } = await owner("GET", `${path}day`);
  expect(status).toBe(200);
  expect(body.dentists.map((dentist: DentistUsage) => [dentist.fullName, counts(dentist)])).toEqual([
    [seats.owner.fullName, [0, 0, 0, 0, 0]],
    [seats.dentist.fullName, [4, 2, 2, 2, 2]],
    [seats.secure.fullName, [1, 1, 0, 0, 0]],
  ]);
  // The shared booking has no dentist, so its message is counted here. The totals are then 4 + 1 +
  // 1 = 6 attempted, of which 2 failed and 4 were sent.
  expect(counts(body.unattributed)).toEqual([1, 1, 0, 0, 0]);
  expect(counts(body.totals)).toEqual([6, 4, 2, 2, 2]);

  expect((await as("secondOwner")("GET", `${path}all`)).body.totals.attempted).toBe(0);
  for (const ask of [as("dentist"), reception]) expect((await ask("GET", `${path}day`)).status).toBe(403);
  expect((await owner("GET", `${path}decade`)).status).toBe(400);
});

test("a period begins at midnight in the clinic, and a week on Saturday", async () => {
  // Half past midnight on Sunday 9 March in Baghdad.
  const { platform, as } = openClinic({ startAt: "2025-03-08T21:30:00.000Z" });
  const reservationId = putBooking(platform);
  const put = (time: number) =>
    platform.store.insert("phoneMessages", {
      id: crypto.randomUUID(),
      clinicId: clinics.nakhla.id,
      ...{ reservationId, phone: "07701234567", body: "", createdAt: new Date(time).toISOString() },
    });
  // Baghdad is three hours ahead of UTC, so its midnight is 21:00 UTC on the day before. The order
  // from short to long matters for the sums below.
  const periods = [
    ["day", "2025-03-09", "2025-03-08T21:00:00.000Z"],
    ["week", "2025-03-08", "2025-03-07T21:00:00.000Z"],
    ["month", "2025-03-01", "2025-02-28T21:00:00.000Z"],
    ["year", "2025-01-01", "2024-12-31T21:00:00.000Z"],
  ] as const;
  // One message at the first moment of each period, and one just before.
  for (const [, , start] of periods) for (const early of [0, 1]) put(Date.parse(start) - early);

  const counted = [];
  for (const period of [...periods.map(([name]) => name), "all"]) {
    const { totals, fromDayKey, toDayKey, timezone } = (await as("owner")("GET", path + period)).body;
    expect([toDayKey, timezone]).toEqual(["2025-03-09", "Asia/Baghdad"]);
    counted.push([period, fromDayKey, totals.attempted]);
  }
  // Each longer period holds both messages of the shorter ones and the first of its own: 1, 3, 5
  // and 7. Only `all` also has the one before the year, which makes 8, and it has no first day.
  const expected = periods.map(([period, day], place) => [period, day, 1 + 2 * place]);
  expect(counted).toEqual([...expected, ["all", "", 8]]);
});
