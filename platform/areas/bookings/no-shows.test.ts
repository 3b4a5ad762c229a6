/*
 * Follows the marks that missed visits leave on patients' files, through the staff API: a booking
 * is reported as missed, taken back, renamed or moved to another file, and the files are read
 * again. `noShowFlaggedAt` tells of a miss, `scamRisk` warns of three. Each test has its own
 * clinic, but within a test the expectations build on the misses before them. The last test writes
 * old marks into the store itself and runs the tidy-up over them.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putBooking, putPatient } from "../../records-fixture.ts";

const path = (id: string) => `/api/staff/reservations/${id}/no-show`;

test("only a booked patient whose time has passed can be missing, and the third time within a year is a warning", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const patientId = putPatient(platform);
  const miss = async (row: Parameters<typeof putBooking>[1]) =>
    (await reception("POST", path(putBooking(platform, row)))).body;
  const readPatient = async () => (await reception("GET", `/api/staff/patients/${patientId}`)).body;

  // The clock stands at 08:00 UTC on this day, so the visit is still half an hour away. The next
  // patient has arrived. Neither can be missing.
  expect(await miss({ slotStart: "2025-03-09T08:30:00.000Z" })).toMatchObject({ ok: false });
  expect(await miss({ status: "arrived" })).toMatchObject({ ok: false });
  // Too long ago to count.
  putBooking(platform, { status: "no_show", slotStart: "2024-02-09T08:00:00.000Z" });
  // If the miss of February 2024 counted, this would be the second and the next one would already
  // bring the warning.
  expect(await miss({ slotStart: "2025-03-07T08:00:00.000Z" })).toEqual({ ok: true, scamFlagged: false });
  expect(await readPatient()).toMatchObject({ noShowFlaggedAt: expect.any(String), scamRisk: false });
  expect(await miss({ slotStart: "2025-03-08T08:00:00.000Z" })).toEqual({ ok: true, scamFlagged: false });
  // Somebody else's phone.
  expect(await miss({ mobilePhone: "07705550000", phoneKey: "9647705550000" })).toMatchObject({
    scamFlagged: false,
  });
  expect(await miss({ patientId })).toEqual({ ok: true, scamFlagged: true });
  expect(await readPatient()).toMatchObject({ scamRisk: true });
});

test("a no-show that is taken back leaves the patient only the marks of what they really missed", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const patientId = putPatient(platform);
  const times = ["2025-03-03", "2025-03-08", "2025-03-09"].map((day) => `${day}T07:00:00.000Z`);
  const missed = times.map((slotStart) => putBooking(platform, { slotStart }));
  for (const id of missed) await reception("POST", path(id));
  const takeBack = async (id?: string) =>
    (await reception("PATCH", `/api/staff/reservations/${id}`, { status: "booked" })).body.status;
  const marks = async () => {
    const { noShowFlaggedAt, scamRisk } = (await reception("GET", `/api/staff/patients/${patientId}`)).body;
    return [noShowFlaggedAt, scamRisk];
  };

  expect(await marks()).toEqual([expect.any(String), true]);
  // The second call finds the visit already booked, gives the same answer and logs nothing: in the
  // log below, a single undo follows the last no-show.
  expect([await takeBack(missed[2]), await takeBack(missed[2])]).toEqual(["booked", "booked"]);
  // The mark goes back to the start of the latest miss that is left, and two are too few for the
  // warning.
  expect(await marks()).toEqual([times[1], false]);
  const log = (await as("owner")("GET", "/api/staff/activity?limit=2")).body.rows;
  expect(log).toMatchObject([{ action: "undo.reservation.no_show" }, { action: "reservation.no_show" }]);
  for (const id of missed.slice(0, 2)) await takeBack(id);
  expect(await marks()).toEqual([null, false]);
  const here = putBooking(platform, { status: "arrived" });
  expect((await reception("PATCH", `/api/staff/reservations/${here}`, { status: "booked" })).status).toBe(
    409,
  );
});

test("what a patient missed under another phone still counts, and a miss that was somebody else's doesn't", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const patientId = putPatient(platform);
  const flaggedAt = async () =>
    (await reception("GET", `/api/staff/patients/${patientId}`)).body.noShowFlaggedAt;
  // The two phones differ, so only the file connects these misses.
  const [first, second] = ["2025-03-07T07:00:00.000Z", "2025-03-08T07:00:00.000Z"].map((slotStart, index) =>
    putBooking(platform, { patientId, slotStart, phoneKey: `964770000000${index}` }),
  ) as [string, string];
  for (const id of [first, second]) await reception("POST", path(id));
  await reception("PATCH", `/api/staff/reservations/${second}`, { status: "booked" });
  expect(await flaggedAt()).toBe("2025-03-07T07:00:00.000Z");
  // This name doesn't agree with the one on the file, so the patient loses the last miss they had.
  await reception("PATCH", `/api/staff/reservations/${first}`, { name: "Huda" });
  expect(await flaggedAt()).toBeNull();
});

test("a miss is marked in the file that the booking has after it got another name or file", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const sara = putPatient(platform);
  // Both files have the same phone, so the name has to decide between them. The Arabic one is
  // emptied to leave only the Latin name to compare.
  const huda = putPatient(platform, { fullName: "Huda Ali", fullNameAr: "" });
  const marked = async () => {
    const files = await Promise.all([sara, huda].map((id) => reception("GET", `/api/staff/patients/${id}`)));
    return files.map(({ body }) => [body.noShowFlaggedAt !== null, body.scamRisk]);
  };
  const [none, missed, suspicious] = [
    [false, false],
    [true, false],
    [true, true],
  ];
  const id = putBooking(platform);
  // `isSamePatient: false` says that the name is another person's and not a correction, so the
  // booking has to find its file anew.
  const rename = (name: string) =>
    reception("PATCH", `/api/staff/reservations/${id}`, { name, isSamePatient: false });
  await reception("POST", path(id));
  expect(await marked()).toEqual([missed, none]);
  await rename("Huda Ali");
  expect(await marked()).toEqual([none, missed]);
  await rename("Sara Ali");
  expect(await marked()).toEqual([missed, none]);
  // `instead` is the file that the booking has until then, so each call below depends on the one
  // before.
  const link = (choice: object) => reception("POST", `/api/staff/reservations/${id}/link-chart`, choice);
  const another = (await link({ isNew: true, instead: sara })).body.patient;
  expect(await marked()).toEqual([none, none]);
  await link({ patientId: sara, instead: another.id });
  for (const day of ["2025-03-07", "2025-03-08"]) {
    const slotStart = `${day}T07:00:00.000Z`;
    await reception("POST", path(putBooking(platform, { patientId: sara, slotStart })));
  }
  // Sara's file keeps two misses and Huda's gets the third. They share a phone, where misses on
  // three days count together, so both files get the warning.
  await link({ patientId: huda, instead: sara });
  expect(await marked()).toEqual([suspicious, suspicious]);
});

test("a family that misses one outing is no warning, unless its names may be made up", async () => {
  const { platform, as } = openClinic();
  const reception = as("reception");
  const family = ["Huda Ali", "Omar Ali", "Noor Ali", "Zaid Ali"];
  const outing = family.map((name) => putBooking(platform, { name, nameAr: "" }));
  const miss = async (id: string) => (await reception("POST", path(id))).body.scamFlagged;
  const warnings: boolean[] = [];
  // One after the other, since each answer depends on the misses before it. Without files, each
  // name counts for itself, and the third brings the warning.
  for (const id of outing) warnings.push(await miss(id));
  expect(warnings).toEqual([false, false, true, true]);

  // Once all have files, nobody is suspected any more.
  const files: string[] = [];
  const suspected = async () => {
    const read = await Promise.all(files.map((id) => reception("GET", `/api/staff/patients/${id}`)));
    return read.map(({ body }) => body.scamRisk);
  };
  const seen: boolean[][] = [];
  for (const id of outing) {
    const { patient } = (await reception("POST", `/api/staff/reservations/${id}/link-chart`, { isNew: true }))
      .body;
    files.push(patient.id);
    seen.push(await suspected());
  }
  // Patients with files count once for the same day, those without one each. One file makes 1 + 3
  // and two make 1 + 2, still enough for a warning. Three make 1 + 1, and the mark goes from all
  // files at once.
  expect(seen).toEqual([[true], [true, true], [false, false, false], [false, false, false, false]]);

  const again = (slotStart: string) =>
    miss(putBooking(platform, { patientId: files[0] as string, slotStart }));
  // In Baghdad, the second one is on the next day.
  expect(await again("2025-03-07T20:30:00.000Z")).toBe(false);
  // It is 00:30 on the 8th in Baghdad, after 23:30 on the 7th. With the outing that makes three
  // days; by UTC it would be only two.
  expect(await again("2025-03-07T21:30:00.000Z")).toBe(true);
});

test("families whom an earlier version has marked lose the mark, and whoever may be made up keeps it", () => {
  const { platform, tidyUp } = openClinic();
  // Goes past the API, which would work out the mark itself: here every file starts with the
  // warning, whether its misses are enough for it or not.
  const miss = (phone: string, day: string, hasFile = true) => {
    const patientId = hasFile ? putPatient(platform, { phoneKey: phone, scamRisk: true }) : null;
    const slotStart = `${day}T07:00:00.000Z`;
    putBooking(platform, { patientId, slotStart, phoneKey: phone, status: "no_show" });
    return patientId;
  };
  const outing = "2025-03-08";
  const family = [miss("1", outing), miss("1", outing), miss("1", outing)];
  // Three files again, but on three days, so they keep the mark. Phone 3 has one day, yet two of
  // its patients have no file: 1 + 2 is enough too.
  for (const day of ["2025-03-06", "2025-03-07", outing]) miss("2", day);
  for (const hasFile of [true, false, false]) miss("3", outing, hasFile);
  // The others no longer count.
  miss("4", outing);
  tidyUp();
  // Comparing the whole list also shows that nobody else lost the mark, not even the file with the
  // single miss of phone 4.
  const cleared = platform.store.all<{ id: string }>("select id from patients where not scamRisk");
  expect(cleared.map(({ id }) => id).sort()).toEqual(family.sort());
});
