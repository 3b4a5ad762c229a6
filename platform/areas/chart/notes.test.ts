/*
 * Writes notes as one person and then asks as others what they can see, since most rules for notes
 * are about their readers. Each test opens its own clinic with one patient, and a helper collects
 * a note's readers from the patient's list and the clinic's list, which must agree. Around that,
 * the tests cover order and age in the lists, alerts, the author's rights, and the difference
 * between hiding a note and deleting it.
 */
import { expect, test } from "vitest";
import type { Note } from "../../../src/data/records/chart.ts";
import { openClinic, type Person } from "../../clinic-fixture.ts";
import { putPatient } from "../../records-fixture.ts";
import { seats } from "../../seed/people.ts";

/**
 * The helper finds readers in this order, so the expected lists of names have to follow it.
 */
const colleagues = ["owner", "dentist", "secure", "reception"] as const;

function openNotes() {
  const { as, platform } = openClinic();
  const path = `/api/staff/patients/${putPatient(platform)}/annotations`;
  const write = async (person: Person, note: object): Promise<Note> => {
    // A second passes before each note, so that no two share a time and the order of the lists is
    // certain.
    platform.clock.advance(1000);
    return (await as(person)("POST", path, { body: "Call her back", ...note })).body;
  };
  /** The people who see the note, in the patient's file and in the clinic's list alike. */
  const readers = async (note: Note) => {
    const found: Person[] = [];
    for (const person of colleagues) {
      const lists = [
        await as(person)("GET", path),
        await as(person)("GET", "/api/staff/annotations"),
      ] as const;
      const [inFile, inClinic] = lists.map(({ body }) => body.some(({ id }: Note) => id === note.id));
      // Holds for notes written now. An old note that isn't pinned is missing from the clinic's
      // list, so this helper would fail on it.
      expect(inFile).toBe(inClinic);
      if (inFile) found.push(person);
    }
    return found;
  };
  return { as, platform, path, write, readers };
}

// Each row gives the fields added to a plain note and then its readers. The owner has no special
// right: a private note, or one for named colleagues, stays unseen by them.
test.each<[string, object, Person[]]>([
  ["private", {}, ["dentist"]],
  ["shared", { visibility: "shared" }, ["owner", "dentist", "secure", "reception"]],
  ["pinned", { visibility: "pinned" }, ["owner", "dentist", "secure", "reception"]],
  ["for a colleague", { sharedWith: [seats.secure.id] }, ["dentist", "secure"]],
  ["for reception", { forReception: true }, ["dentist", "reception"]],
])("a dentist's note that is %s is seen by its readers only", async (_name, note, expected) => {
  const { write, readers } = openNotes();
  expect(await readers(await write("dentist", note))).toEqual(expected);
});

test("a note keeps its text and its author's name; a patient's notes are listed oldest first, the clinic's newest first", async () => {
  const { as, platform, path, write } = openNotes();
  const first = await write("dentist", { body: " كلّمها \n", visitFrom: "a visit", clientRef: "once" });
  // The spaces and the line break in the body are kept. A visit that was not sent comes back as
  // null.
  expect(first).toEqual({
    id: first.id,
    patientId: path.split("/")[4],
    authorId: seats.dentist.id,
    authorName: seats.dentist.fullName,
    body: " كلّمها \n",
    visibility: "private",
    createdAt: expect.stringMatching(/^2025-03-09T08:00:0/),
    forReception: false,
    sharedWith: [],
    visitFrom: "a visit",
    visitTo: null,
  });
  const second = await write("dentist", {});
  // The author's name is stored with the note, so renaming the seat leaves the first note as it
  // was. The repeated clientRef below answers that note and adds none.
  platform.store.update("seats", seats.dentist.id, { fullName: "Dr. Rand" });
  expect(await write("dentist", { clientRef: "once" })).toEqual(first);

  const dentist = as("dentist");
  expect((await dentist("GET", path)).body).toEqual([first, second]);
  expect((await dentist("GET", "/api/staff/annotations")).body).toEqual([second, first]);
  // A body of spaces alone is refused, although spaces around a text are kept.
  expect((await dentist("POST", path, { body: " " })).status).toBe(400);
});

test("the clinic's list begins with the first of the month 12 months ago and keeps what is pinned; a patient's own has all", async () => {
  const { as, platform, path, write } = openNotes();
  const writeAt = async (createdAt: string, visibility: string) => {
    const note = await write("dentist", { visibility });
    // The date is set in the store, because the route stamps notes with the clock's time, which is
    // in March 2025.
    platform.store.update("notes", note.id, { createdAt });
    return note.id;
  };
  // In Baghdad it is the 1st of March from 21:00 on.
  const pinned = await writeAt("2019-05-01T09:00:00.000Z", "pinned");
  // Baghdad is three hours ahead of UTC, so this is 23:59 on 29 February, a minute too early. The
  // next note falls on midnight of 1 March 2024, exactly the start of the list, and is included.
  const early = await writeAt("2024-02-29T20:59:00.000Z", "shared");
  const first = await writeAt("2024-02-29T21:00:00.000Z", "shared");
  const ids = async (list: string) => (await as("dentist")("GET", list)).body.map(({ id }: Note) => id);
  // Newest first, so the pinned note of 2019 comes last, while the shared one from a minute before
  // the limit is left out.
  expect(await ids("/api/staff/annotations")).toEqual([first, pinned]);
  expect(await ids(path)).toEqual([pinned, early, first]);
});

test("a note for a colleague alerts them, until its author deletes it", async () => {
  const { as, write } = openNotes();
  // A shared note can be read by all four colleagues but alerts nobody. The owner's empty list
  // below depends on that.
  await write("dentist", { visibility: "shared" });
  const note = await write("dentist", { forReception: true, sharedWith: [seats.secure.id] });
  const alertsOf = async (person: Person) => (await as(person)("GET", "/api/staff/notifications")).body;

  const alert = { type: "note", ref: note.id, body: "Call her back", toStaffId: seats.dentist.id };
  for (const person of ["reception", "secure"] as const) {
    // Both are alerted by one and the same alert, which names the colleague first and then the
    // receptionist.
    expect(await alertsOf(person)).toMatchObject([
      { ...alert, audience: "some", recipients: [seats.secure.id, seats.reception.id], readAt: null },
    ]);
  }
  // The author has the alert as well, but already read.
  expect(await alertsOf("dentist")).toMatchObject([{ ...alert, readAt: expect.any(String) }]);
  expect(await alertsOf("owner")).toEqual([]);

  await as("dentist")("DELETE", `/api/staff/annotations/${note.id}`);
  expect(await alertsOf("reception")).toEqual([]);
});

test("a note can be shared with people of the clinic only, including those who have left", async () => {
  const { as, platform, path } = openNotes();
  // The colleague has left before the note is written, and sharing it with them still works.
  platform.store.update("seats", seats.secure.id, { archivedAt: platform.clock.iso() });
  const share = (id: string) => as("dentist")("POST", path, { body: "Call her back", sharedWith: [id] });
  expect((await share(seats.secondOwner.id)).status).toBe(400);
  expect((await share(seats.secure.id)).body.sharedWith).toEqual([seats.secure.id]);
});

test("only its author can change or delete a note, and a note that a person can't see is not found", async () => {
  const { as, write } = openNotes();
  const shared = await write("dentist", { visibility: "shared" });
  const hidden = await write("dentist", {});
  // Somebody who sees the note learns that they may not change it (403). For anybody else it
  // doesn't seem to exist (404), even within the same clinic.
  for (const [person, note, status] of [
    ["owner", shared, 403],
    ["owner", hidden, 404],
    ["secondOwner", shared, 404],
  ] as const) {
    const path = `/api/staff/annotations/${note.id}`;
    expect((await as(person)("PATCH", path, { visibility: "pinned" })).status).toBe(status);
    expect((await as(person)("DELETE", path)).status).toBe(status);
  }
  const path = `/api/staff/annotations/${hidden.id}`;
  const changed = await as("dentist")("PATCH", path, { visibility: "pinned" });
  expect(changed.body).toEqual({ ...hidden, visibility: "pinned" });
  expect((await as("dentist")("PATCH", path, { body: "Done" })).body.body).toBe("Done");
});

test("whoever has hidden a note from themselves can take that back, but not a deletion", async () => {
  const { as, write, readers } = openNotes();
  const note = await write("dentist", { visibility: "pinned" });
  const path = `/api/staff/annotations/${note.id}/dismiss`;
  expect((await as("owner")("POST", path)).body).toEqual(note);
  // Once hidden, the note is out of the owner's sight, so hiding it again finds nothing.
  expect((await as("owner")("POST", path)).status).toBe(404);
  expect(await readers(note)).toEqual(["dentist", "secure", "reception"]);
  // This person had hidden nothing, so there is nothing to take back, and the owner's own hiding
  // stays in force.
  expect((await as("secure")("DELETE", path)).body).toEqual(note);
  expect(await readers(note)).toEqual(["dentist", "secure", "reception"]);
  // The loop runs once for each character, so twice. Taking the hiding back a second time gives
  // the same answer.
  for (const _ of "12") expect((await as("owner")("DELETE", path)).body).toEqual(note);
  expect(await readers(note)).toEqual(["owner", "dentist", "secure", "reception"]);
  expect((await as("secondOwner")("DELETE", path)).status).toBe(404);
  // The same request from the author deletes the note for everybody, and the DELETE that follows
  // can't bring it back.
  expect((await as("dentist")("POST", path)).body).toEqual(note);
  expect((await as("dentist")("DELETE", path)).status).toBe(404);
  expect(await readers(note)).toEqual([]);
});
