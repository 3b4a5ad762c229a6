/*
 * Checks that a patient's age grows by itself with the clinic's calendar, and that typing,
 * correcting, archiving and restoring keep it right. The tests put patients into a clinic with a
 * set clock, move that clock with `setTime` and read the number straight from the store. Moving
 * the clock alone changes no age: the tidy-up that follows it does. Where people type an age, the
 * test goes through the staff API, so that the activity log is written as well.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { expect, onTestFinished, test, vi } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { storeFile } from "../../core/store.ts";
import { putPatient } from "../../records-fixture.ts";
import { clinics } from "../../seed/people.ts";
import { type Archive, archiveOf, download, send } from "../exports/archive-fixture.ts";

type Clinic = ReturnType<typeof openClinic>;

/** It is this time now, and the hour's work is done. */
function setTime({ platform, tidyUp }: Clinic, instant: string): void {
  // The clock has to move first, because the tidy-up reckons with the clinic's day at that moment.
  platform.clock.set(Date.parse(instant));
  tidyUp();
}

/**
 * Undefined if there is no such patient and null if the age isn't known, so a test can tell the
 * two apart.
 */
const ageIn = ({ platform }: Clinic, id = "noor") =>
  platform.store.get<{ age: number | null }>("select age from patients where id = ?", id)?.age;

/**
 * The members have to be downloaded beforehand. They are uploaded first, and the import then
 * refers to them by `stageId`.
 */
async function restore(
  clinic: Clinic,
  { recoveryKey }: Archive,
  members: Map<string, Buffer>,
): Promise<void> {
  const owner = clinic.as("owner");
  const order = { stageId: await send(members, owner), recoveryKey };
  expect((await owner("POST", "/api/staff/import/v4", order)).body).toMatchObject({ outcome: "ok" });
}

// Full years are the difference of the days written as numbers, divided by 10000 and cut off. From
// 20270310 to 20280309 that is 9999, so 0 years; a minute later it is 10000, so 1. From 20280229
// to 20290228 it is 9999 again, and to 20290301 it is 10072. From 20270310 to 20300601 it is
// 30291, so the age of 5 grows by 3 at once.
test.each([
  // The clinic's midnight is 21:00 in UTC.
  ["on the evening before the year is full", 5, "2027-03-10T09:00Z", "2028-03-09T20:59Z", 5],
  ["from that midnight on", 5, "2027-03-10T09:00Z", "2028-03-09T21:00Z", 6],
  ["when the file was made after midnight", 5, "2027-03-09T22:00Z", "2028-03-09T20:59Z", 5],
  ["after the platform was off for years", 5, "2027-03-10T09:00Z", "2030-06-01T09:00Z", 8],
  ["of a baby", 0, "2027-03-10T09:00Z", "2028-03-10T09:00Z", 1],
  ["since 29 February, a year later on the 28th", 5, "2028-02-29T09:00Z", "2029-02-28T09:00Z", 5],
  ["and on 1 March", 5, "2028-02-29T09:00Z", "2029-03-01T09:00Z", 6],
  ["in the next leap year", 5, "2028-02-29T09:00Z", "2032-02-29T09:00Z", 9],
  ["that is the highest", 150, "2027-03-10T09:00Z", "2028-03-10T09:00Z", 150],
  ["that nobody knows", null, "2027-03-10T09:00Z", "2028-03-10T09:00Z", null],
])("a patient's age %s", (_when, age, made, now, expected) => {
  const clinic = openClinic({ startAt: made });
  putPatient(clinic.platform, { id: "noor", age });
  // This notes the day for noor. The file of ali is made after it, so that day is only worked out
  // at the later tidy-up, from the time when the file was made. Both ways must give the same age.
  clinic.tidyUp();
  // The platform was off from the moment on when this file was made.
  putPatient(clinic.platform, { id: "ali", age });
  setTime(clinic, now);
  // The second tidy-up at the same time must change nothing: the first one has moved `ageSince` on
  // by the years that it added.
  setTime(clinic, now);
  expect([ageIn(clinic), ageIn(clinic, "ali")]).toEqual([expected, expected]);
});

test("a typed age counts from its own day, and the log knows only what people have typed", async () => {
  const clinic = openClinic({ startAt: "2027-03-10T09:00Z" });
  const { store } = clinic.platform;
  putPatient(clinic.platform, { id: "noor", age: 5 });
  const type = (age: number) => clinic.as("reception")("PATCH", "/api/staff/patients/noor", { age });
  setTime(clinic, "2027-09-01T09:00Z");
  await type(7);
  // A year after the file was made, but only half a year after 7 was typed: 20280310 less 20270901
  // is 9409, so no full year.
  setTime(clinic, "2028-03-10T09:00Z");
  expect(ageIn(clinic)).toBe(7);
  setTime(clinic, "2028-09-01T09:00Z");
  expect(ageIn(clinic)).toBe(8);
  await type(30);
  // The growth from 7 to 8 has no entry of its own. It shows only in the second one, which starts
  // from 8 although 7 was the last number typed.
  expect(store.all("select changes from activity where entityId = 'noor' order by rowid")).toEqual([
    { changes: { age: { before: 5, after: 7 } } },
    { changes: { age: { before: 8, after: 30 } } },
  ]);
});

test("whoever has seen the age before it grew may correct it, but not a colleague's correction", async () => {
  const clinic = openClinic({ startAt: "2027-03-10T09:00Z" });
  putPatient(clinic.platform, { id: "noor", age: 5 });
  setTime(clinic, "2029-03-10T09:00Z");
  const correct = (seen: number, age: number) =>
    clinic.as("reception")("PATCH", "/api/staff/patients/noor", { age, seen: { age: [seen] } });
  // The age has grown from 5 to 7 and nobody has typed one, so 5 still counts as seen. After this
  // correction only numbers from 10 on do, and 7 is refused.
  expect(await correct(5, 10)).toMatchObject({ status: 200, body: { age: 10 } });
  expect(await correct(7, 9)).toMatchObject({ status: 409, body: { present: { age: 10 } } });
  setTime(clinic, "2030-03-10T09:00Z");
  expect(await correct(9, 8)).toMatchObject({ status: 409, body: { present: { age: 11 } } });
  // By now 10 has grown to 11. The writer saw 10, the colleague's own number, so this is no
  // conflict, whereas 9 is from before it.
  expect(await correct(10, 12)).toMatchObject({ status: 200, body: { age: 12 } });
});

test("an age that grows has no texts read again for the search", () => {
  const clinic = openClinic({ startAt: "2027-03-10T09:00Z" });
  putPatient(clinic.platform, { id: "noor", age: 5 });
  setTime(clinic, "2027-03-10T10:00Z");
  // Emptied, so that a row in it after the next tidy-up would show that the growing age had the
  // texts read again.
  clinic.platform.store.run("delete from patientTexts");
  setTime(clinic, "2028-03-10T09:00Z");
  expect(ageIn(clinic)).toBe(6);
  expect(clinic.platform.store.all("select rowid from patientTexts")).toEqual([]);
});

test("an age that grew this morning comes back with its day, also when it was corrected since", async () => {
  const clinic = openClinic({ startAt: "2027-03-10T09:00Z" });
  putPatient(clinic.platform, { id: "noor", age: 5 });
  setTime(clinic, "2030-03-10T05:00Z");
  const archive = await archiveOf(clinic);
  await clinic.as("owner")("PATCH", "/api/staff/patients/noor", { age: 9 });
  clinic.tidyUp();
  await restore(clinic, archive, await download(clinic, archive));
  expect(ageIn(clinic)).toBe(8);
  // The archive held 8 together with 2030-03-10. Had the day been taken from the making of the
  // file in 2027 instead, 8 would now grow by four years to 12.
  setTime(clinic, "2031-03-10T05:00Z");
  expect(ageIn(clinic)).toBe(9);
});

test("ages that an earlier version stored are right from the first start on, and after a restore", async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), "tavrin-ages-"));
  onTestFinished(() => rmSync(dataFolder, { recursive: true }));
  const before = openClinic({ dataFolder, startAt: "2027-03-10T09:00Z" });
  putPatient(before.platform, { id: "noor", age: 5 });
  putPatient(before.platform, { id: "ali", age: 5 });
  before.platform.clock.set(Date.parse("2028-03-01T09:00Z"));
  await before.as("reception")("PATCH", "/api/staff/patients/ali", { age: 7 });
  // Makes the store look as it did before ages had a day. The trigger has to go first, since
  // SQLite drops no column that a trigger still uses.
  before.platform.store.exec("drop trigger ageChanged; alter table patients drop column ageSince");
  const archive = await archiveOf(before);
  const members = await download(before, archive);
  await before.close();

  const clinic = openClinic({ dataFolder, startAt: "2030-04-01T09:00Z" });
  // Such hooks run in reverse order, so the clinic is closed before its folder is removed.
  onTestFinished(clinic.close);
  const ages = () => [ageIn(clinic), ageIn(clinic, "ali")];
  // No tidy-up is called here, so the start itself must have done it. For noor three full years
  // have passed since the file was made, 5 + 3, and for ali two since 7 was typed, 7 + 2.
  expect(ages()).toEqual([8, 9]);

  const owner = clinic.as("owner");
  // Ages that differ from those in the archive, so that the restore has something to put back.
  for (const id of ["noor", "ali"]) await owner("PATCH", `/api/staff/patients/${id}`, { age: 40 });
  clinic.tidyUp();
  await restore(clinic, archive, members);
  expect(ages()).toEqual([8, 9]);

  // The clinic goes back to that version, where somebody types an age.
  using earlier = new DatabaseSync(storeFile(dataFolder));
  // This connection runs none of the platform's code, yet the trigger fires, because it is kept in
  // the store's file.
  earlier.exec("update patients set age = 40 where id = 'noor'");
  const { store } = clinic.platform;
  expect(store.get("select ageSince from patients where id = 'noor'")).toEqual({ ageSince: null });
});

test("a clinic whose time zone nobody knows keeps no other one's patients young, nor their archive out", async () => {
  const clinic = openClinic({ startAt: "2027-03-10T09:00Z" });
  putPatient(clinic.platform, { id: "noor", age: 5 });
  clinic.tidyUp();
  // No time zone has this name, so the work on this clinic's days fails. The patient noor belongs
  // to the other clinic and must still grow older.
  clinic.platform.store.update("clinics", clinics.dhifaf.id, { timezone: "Asia/Bagdad" });
  const tell = vi.spyOn(console, "error").mockReturnValue();
  setTime(clinic, "2028-03-10T09:00Z");
  tell.mockRestore();
  expect(ageIn(clinic)).toBe(6);
  const archive = await archiveOf(clinic);
  expect((await clinic.as("owner")("POST", "/api/staff/import/v4", archive)).body).toEqual({ outcome: "ok" });
});
