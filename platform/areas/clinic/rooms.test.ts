/*
 * Checks a clinic's rooms and the schedule entries that can refer to them. Rooms are added by
 * reception, while entries are made here by a dentist, so the schedule tests first add a room as
 * reception. Removing a room or an entry archives it: it leaves the usual lists, and a removed
 * room can still be asked for. Another clinic's seat finds none of these records.
 */
import { expect, test } from "vitest";
import { type Ask, openClinic } from "../../clinic-fixture.ts";
import { putPatient } from "../../records-fixture.ts";
import { seats } from "../../seed/people.ts";

const rooms = "/api/staff/clinic-rooms";
const schedule = "/api/staff/schedule-entries";

const addRoom = async (desk: Ask, name: string) => (await desk("POST", rooms, { name })).body;

test("reception can add, rename and remove rooms, and dentists can't", async () => {
  const { as } = openClinic();
  const reception = as("reception");
  const first = await addRoom(reception, "Room 1");
  expect(first).toEqual({ id: expect.any(String), name: "Room 1", nameAr: null, archivedAt: null });
  const second = await addRoom(reception, "Room 2");
  const path = `${rooms}/${first.id}`;
  // Only the field that is sent changes; the name stays.
  expect((await reception("PATCH", path, { nameAr: "غرفة ١" })).body).toEqual({ ...first, nameAr: "غرفة ١" });

  for (const [method, address] of [
    ["POST", rooms],
    ["PATCH", path],
    ["DELETE", path],
  ] as const) {
    expect((await as("dentist")(method, address, { name: "Mine" })).status).toBe(403);
  }
  // To another clinic the room does not exist, hence 404 and not 403.
  expect((await as("secondOwner")("DELETE", path)).status).toBe(404);

  expect((await reception("DELETE", path)).status).toBe(200);
  // The answer was lost, and the receptionist tries again.
  expect((await reception("DELETE", path)).status).toBe(200);
  // Removing twice is fine, but an archived room can no longer be changed.
  expect((await reception("PATCH", path, { name: "Room 3" })).status).toBe(404);
  expect((await as("dentist")("GET", rooms)).body).toEqual({ rooms: [second] });
  expect((await as("dentist")("GET", `${rooms}?includeArchived=1`)).body.rooms).toHaveLength(2);
});

test("a day of the schedule follows the clinic's time zone", async () => {
  const { as } = openClinic();
  const dentist = as("dentist");
  const { id: roomId } = await addRoom(as("reception"), "Room 1");
  const add = async (startsAt: string) =>
    (await dentist("POST", schedule, { kind: "room", roomId, startsAt })).body;
  // Baghdad is three hours ahead.
  await add("2025-03-08T20:59:00Z");
  // Added before the earlier entry, so the expected list shows that entries are sorted by start
  // and not by when they were added.
  const late = await add("2025-03-09T20:59:00Z");
  const early = await add("2025-03-08T21:00:00Z");
  await add("2025-03-09T21:00:00Z");
  // Lies well within the day, so only its removal can keep it out of the list.
  const removed = await add("2025-03-09T10:00:00Z");
  expect((await dentist("DELETE", `${schedule}/${removed.id}`)).status).toBe(200);

  const day = await dentist("GET", `${schedule}?day=2025-03-09`);
  // 9 March in Baghdad runs from 21:00 UTC on the 8th up to, but not including, 21:00 UTC on the
  // 9th. The entry at 20:59 on the 8th and the one at 21:00 on the 9th fall just outside.
  expect(day.body).toEqual({ entries: [early, late], timezone: "Asia/Baghdad" });
  expect((await as("secondOwner")("GET", `${schedule}?day=2025-03-09`)).body.entries).toEqual([]);
  // There is no default day; a request without one is refused.
  expect((await dentist("GET", schedule)).status).toBe(400);
});

test("an entry names a room, a person or a device, and ends after its start", async () => {
  const { as, platform } = openClinic();
  const dentist = as("dentist");
  const { id: roomId } = await addRoom(as("reception"), "Room 1");
  // Written with milliseconds because the answer is compared as text with what was sent.
  const time = { startsAt: "2025-03-09T09:00:00.000Z", endsAt: "2025-03-09T10:00:00.000Z" };
  const patientId = putPatient(platform);

  const entry = {
    kind: "room",
    roomId,
    staffId: seats.dentist.id,
    itemId: null,
    patientId,
    units: null,
    ...time,
  };
  const added = (await dentist("POST", schedule, entry)).body;
  expect(added).toEqual({ id: added.id, ...entry, subject: null, note: null, archivedAt: null });
  for (const kind of ["assistant", "equipment"]) {
    // An empty id, as a form sends for no choice, counts as none and comes back as null.
    const named = await dentist("POST", schedule, {
      kind,
      subject: "Noor",
      roomId: "",
      patientId: "",
      ...time,
    });
    expect(named.body).toMatchObject({ subject: "Noor", roomId: null, patientId: null });
  }

  const foreignPatient = putPatient(platform, { clinicId: seats.secondOwner.clinicId });
  // A body that is wrong in itself, or names another clinic's staff, gets 400. A room or patient
  // that this clinic does not have gets 404.
  for (const [status, wrong] of [
    [400, { kind: "room", subject: "Room 1" }],
    [400, { kind: "assistant", roomId, subject: " " }],
    [400, { kind: "equipment", staffId: seats.dentist.id }],
    [400, { kind: "assistant", staffId: seats.secondOwner.id }],
    [400, { kind: "room", roomId, endsAt: time.startsAt }],
    [404, { kind: "room", roomId: "unknown" }],
    [404, { kind: "room", roomId, patientId: foreignPatient }],
  ] as const) {
    // The second argument names the failing case, as all of them share this check.
    expect((await dentist("POST", schedule, { ...time, ...wrong })).status, JSON.stringify(wrong)).toBe(
      status,
    );
  }

  const path = `${schedule}/${added.id}`;
  // Only the end is sent, so it must be compared with the stored start: 08:00 is before 09:00.
  expect((await dentist("PATCH", path, { endsAt: "2025-03-09T08:00:00Z" })).status).toBe(400);
  expect((await as("secondOwner")("PATCH", path, { note: "Mine" })).status).toBe(404);
  // Null clears the end, which an entry need not have, while fields that are not sent keep their
  // values.
  const moved = await dentist("PATCH", path, { endsAt: null, note: "Implant" });
  expect(moved.body).toEqual({ ...added, endsAt: null, note: "Implant" });
});
