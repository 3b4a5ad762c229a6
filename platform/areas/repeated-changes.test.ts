/*
 * The tests send a change, a deletion, an action, a password reset or a sign-in more than once and
 * check that the repeat does no second work. Two requests with the same clientRef count as one,
 * while the deletions are repeated without it. Each test opens its own clinic and sends its
 * requests to the platform as one or more staff seats. Where it needs records, fixtures put them
 * there first.
 */
import { expect, test } from "vitest";
import { openClinic, PASSWORD } from "../clinic-fixture.ts";
import { putBooking, putPatient, putPhoto, putVisit } from "../records-fixture.ts";
import { seats } from "../seed/people.ts";
import { bookingRecords } from "./bookings/booking-records.ts";

test("a change that arrives once more, and late, answers the record as it is by now", async () => {
  const { as, platform } = openClinic();
  const dentist = as("dentist");
  const patientId = putPatient(platform);
  const { id } = (await dentist("POST", "/api/staff/regimens", { patientId, drugName: "Ibuprofen" })).body;
  const path = `/api/staff/regimens/${id}`;
  const change = { strength: "200 mg", clientRef: "late" };
  await dentist("PATCH", path, change);
  await dentist("PATCH", path, { strength: "400 mg" });
  const archived = (await dentist("PATCH", path, { archivedAt: platform.clock.iso() })).body;
  // The repeat carries the known clientRef, so it isn't applied: its answer equals the archived
  // record, and 200 mg doesn't come back over 400 mg.
  expect(await dentist("PATCH", path, change)).toMatchObject({ status: 200, body: archived });
  // Without a clientRef this is a new change, and an archived regimen is no longer found for it.
  expect((await dentist("PATCH", path, { strength: "600 mg" })).status).toBe(404);
});

test("deleting something again is no error, and is journaled once", async () => {
  const { as, platform } = openClinic();
  const [dentist, reception] = [as("dentist"), as("reception")];
  const patientId = putPatient(platform);
  const note = await dentist("POST", `/api/staff/patients/${patientId}/annotations`, {
    body: "Call",
    visibility: "shared",
  });
  const notePath = `annotations/${note.body.id}`;
  expect((await reception("DELETE", `/api/staff/${notePath}`)).status).toBe(403);
  const change = { body: "Call them", clientRef: "late" };
  const changed = (await dentist("PATCH", `/api/staff/${notePath}`, change)).body;
  for (const path of [
    notePath,
    `visits/${putVisit(platform, patientId)}`,
    `media/${putPhoto(platform, patientId)}`,
  ]) {
    for (const time of ["first", "again"]) {
      // Path and time stand in both arrays, so that a failure shows which deletion it was.
      expect([path, time, (await dentist("DELETE", `/api/staff/${path}`)).status]).toEqual([path, time, 200]);
    }
    // A repeated deletion isn't answered with 200 for everybody: this seat gets 404 for the same
    // path.
    expect((await as("secondOwner")("DELETE", `/api/staff/${path}`)).status).toBe(404);
  }
  // The note is deleted by now, yet the repeated change still gets its earlier answer. The new
  // change below gets 404.
  expect((await dentist("PATCH", `/api/staff/${notePath}`, change)).body).toEqual(changed);
  expect((await dentist("PATCH", `/api/staff/${notePath}`, { body: "No" })).status).toBe(404);
  const journaled = platform.store.all("select action from activity where action = 'visit.archive'");
  expect(journaled).toHaveLength(1);
});

test("an action that arrives once more gets its first answer, and undoes nothing that came after it", async () => {
  const { as, platform } = openClinic();
  const reception = as("reception");
  const id = putBooking(platform, { status: "arrived" });
  const booking = `/api/staff/reservations/${id}`;
  const late = { clientRef: "late" };
  const first = await reception("POST", `${booking}/unarrive`, late);
  await reception("POST", `${booking}/arrive`);
  // The booking has arrived again in between. The repeat answers with the first body, and the
  // stored status below shows that it took nothing back.
  expect(await reception("POST", `${booking}/unarrive`, late)).toMatchObject({
    status: 200,
    body: first.body,
  });
  expect(bookingRecords.own({ platform, who: seats.reception }, id).status).toBe("arrived");
});

test("a new password is made once, also when it is asked for again before the first one is there", async () => {
  const { as, signIn } = openClinic();
  const owner = as("owner");
  const ask = () =>
    owner("POST", `/api/staff/seats/${seats.reception.id}/reset-credential`, { clientRef: "once" });
  // Both requests are under way before either is awaited, so the second can't count on a finished
  // answer of the first.
  const [first, again] = await Promise.all([ask(), ask()]);
  expect(again.body).toEqual(first.body);
  expect((await signIn(seats.reception.email, first.body.password)).status).toBe(200);
});

test("whoever repeats a sign-in needs the right password, too", async () => {
  const { ask } = openClinic();
  const { email } = seats.reception;
  const signIn = (password: string) =>
    ask(
      "POST",
      "/hosted-auth/sign-in",
      { email, password, clientRef: "once" },
      { "x-client-key": "tavrin-local" },
    );
  expect((await signIn(PASSWORD)).status).toBe(200);
  // Email and clientRef are those of the sign-in that succeeded; its answer must not be given out
  // for another password.
  expect((await signIn("Another 12")).status).toBe(400);
});
