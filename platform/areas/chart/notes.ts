// Staff notes on patients, and who sees them.
import { HIGHLIGHTED } from "../../../src/data/clinic-data/note-visibility.ts";
import { NOTE_VISIBILITIES, type Note } from "../../../src/data/records/chart.ts";
import { yearBefore } from "../../core/clinic-time.ts";
import {
  finiteNumber,
  flag,
  keptWhole,
  listOf,
  oneOf,
  optional,
  type Reader,
  readFields,
  readGiven,
  writtenText,
} from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { notFound, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { sqlList } from "../../core/store.ts";
import { closeAlerts, raiseAlert, receptionistsOf } from "../alerts/alerts.ts";
import { patientRecords } from "../patients/patients.ts";
import { nameOfSeat } from "../staff/activity.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";

/**
 * The fields that an answer carries. The table's archivedAt and clinicId are not among them,
 * though the queries below filter by both.
 */
const noteRecords = new Records<Note>("notes", {
  id: true,
  patientId: true,
  authorId: true,
  authorName: true,
  body: true,
  visibility: true,
  createdAt: true,
  forReception: true,
  sharedWith: true,
  visitFrom: true,
  visitTo: true,
});

export const notes: Area = {
  name: "notes",
  tables: `
    create table if not exists notes (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null references patients (id), authorId text not null, authorName text not null,
      body text not null, visibility text not null, createdAt text not null, forReception boolean not null,
      sharedWith json not null, visitFrom json, visitTo json, archivedAt text
    );
    create index if not exists notesOfPatient on notes (patientId, clinicId, createdAt);
    create index if not exists notesOfClinic on notes (clinicId, createdAt);
    create table if not exists hiddenNotes (
      noteId text not null references notes (id), seatId text not null, primary key (noteId, seatId)
    ) without rowid;
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/annotations", latestNotes, { isLong: () => true });
    staff.get("/api/staff/patients/:id/annotations", (call) =>
      notesOfPatient(call, patientRecords.own(call, call.path.id).id),
    );
    staff.create("/api/staff/patients/:id/annotations", {
      kind: "note",
      make: writeNote,
      read: (call, id) => noteRecords.made(call, id),
    });
    // Takes up visibility and body alone. The colleagues named in a note and its forReception flag
    // stay as they were written.
    staff.patch("/api/staff/annotations/:id", (call) => {
      const changes = readGiven(call.body, { visibility, body: writtenText() });
      return noteRecords.change(call, writtenByCaller(call, call.path.id).id, changes);
    });
    staff.delete("/api/staff/annotations/:id", (call) =>
      deleteNote(call, writtenByCaller(call, call.path.id).id),
    );
    staff.post("/api/staff/annotations/:id/dismiss", dismissNote);
    staff.delete("/api/staff/annotations/:id/dismiss", showAgain);
  },
};

const visibility = oneOf(...NOTE_VISIBILITIES);
/** Only the client knows what this says, so any JSON is kept. But the store couldn't read a larger number again. */
const visit: Reader<string> = (value) => {
  // Beyond these limits, 9007199254740991 on either side of zero, a whole number can no longer be
  // told from its neighbours.
  if (typeof value === "number") finiteNumber(Number.MIN_SAFE_INTEGER, Number.MAX_SAFE_INTEGER)(value);
  // JSON.stringify gives no string for a missing value, so null takes its place and the column
  // holds the JSON text null.
  return JSON.stringify(keptWhole((any) => any)(value) ?? null);
};

/** The notes that the caller may see and has not hidden. */
const SEEN = `
  where notes.clinicId = :clinicId and notes.archivedAt is null
    and (
      authorId = :seatId or visibility in ${sqlList(HIGHLIGHTED)} or (forReception and :isReceptionist)
      or :seatId in (select value from json_each(sharedWith))
    )
    and not exists (select 1 from hiddenNotes where noteId = notes.id and seatId = :seatId)`;

/**
 * Runs SEEN for the caller, with rest appended to its open where clause. So rest must begin with
 * "and" or "order by", and its own values are bound by name through values. Those come last and
 * would replace clinicId, seatId or isReceptionist if they used the same names.
 */
function seenNotes(
  { platform, who }: Call<Staff>,
  rest: string,
  values: Record<string, string> = {},
): Note[] {
  const { clinicId, seatId, role } = who;
  return noteRecords.list(platform, `${SEEN} ${rest}`, {
    clinicId,
    seatId,
    isReceptionist: role === "receptionist",
    ...values,
  });
}

/** Those of the last 12 months and all that are pinned, newest first. A patient's own list has all of theirs. */
function latestNotes(call: Call<Staff>): Note[] {
  // On 9 March 2025 in a clinic in Baghdad this is 2024-02-29T21:00:00.000Z, the local midnight
  // that begins March 2024.
  const from = yearBefore(call.platform, call.who.clinicId);
  // The brackets matter. As "and" binds tighter than "or", the list would otherwise take in pinned
  // notes of every clinic, past all the conditions in SEEN.
  const latest = "and (notes.createdAt >= :from or visibility = 'pinned')";
  // rowid settles the order of notes written at the same moment.
  return seenNotes(call, `${latest} order by notes.createdAt desc, notes.rowid desc`, { from });
}

/** Those that the caller may see, oldest first. */
export const notesOfPatient = (call: Call<Staff>, patientId: string): Note[] =>
  seenNotes(call, "and patientId = :patientId order by notes.createdAt, notes.rowid", { patientId });

/**
 * A note that is missing, deleted, hidden by the caller, not meant for them or from another clinic
 * gives the same 404, so the answer doesn't tell which it was.
 */
function seenNote(call: Call<Staff>, id: string): Note {
  const [note] = seenNotes(call, "and notes.id = :id", { id });
  if (!note) throw notFound();
  return note;
}

/** Also finds a note that its author has deleted, since requests may come once more. */
function writtenByCaller(call: Call<Staff>, id: string): Note {
  const note = noteRecords.made(call, id);
  if (note?.authorId === call.who.seatId) return note;
  // Called for its refusal alone: whoever can't see the note gets 404 here, and only somebody who
  // can see it reaches the 403 below.
  seenNote(call, id);
  throw new Refusal(403, "forbidden");
}

function writeNote(call: Call<Staff, "/api/staff/patients/:id/annotations">): string {
  const { platform, who, body } = call;
  const patient = patientRecords.own(call, call.path.id);
  // Includes colleagues who have left: a note that waited for the network must not be refused because of them.
  const people = platform.store.all<{ id: string }>("select id from seats where clinicId = ?", who.clinicId);
  // With the defaults, a note is seen by its author alone. An id in sharedWith that belongs to no
  // seat of this clinic is refused.
  const note = readFields(body, {
    body: writtenText(),
    visibility: optional(visibility, "private" as const),
    forReception: optional(flag, false),
    sharedWith: optional(listOf(oneOf(...people.map((seat) => seat.id))), [] as string[]),
    visitFrom: visit,
    visitTo: visit,
  });
  // The author's name is copied into the note, so a later change of name doesn't reach older
  // notes.
  const id = noteRecords.add(call, {
    ...note,
    patientId: patient.id,
    authorId: who.seatId,
    authorName: nameOfSeat(platform, who.seatId),
    createdAt: platform.clock.iso(),
  });
  // Visibility alone, even "shared" or "pinned", alerts nobody. The note is added first because
  // the alert refers to it by id.
  if (note.forReception || note.sharedWith.length > 0) {
    // The set keeps a receptionist who is also named in sharedWith from being listed twice:
    // sharedWith a, b and receptionists b, c give a, b, c.
    raiseAlert(platform, who.clinicId, who.seatId, {
      type: "note",
      body: note.body,
      ref: id,
      toStaffId: who.seatId,
      audience: "some",
      recipients: [
        ...new Set([
          ...note.sharedWith,
          ...(note.forReception ? receptionistsOf(platform, who.clinicId) : []),
        ]),
      ],
    });
  }
  return id;
}

/** Deletes the note for everybody, with the alert that quotes it. */
function deleteNote(call: Call<Staff>, id: string): { ok: true } {
  // Type and id are the ones that writeNote raised the alert with. A note without an alert goes
  // through here too.
  closeAlerts(call.platform, "note", id);
  return noteRecords.archive(call, id);
}

/** The author deletes the note; anybody else only hides it from themselves. */
function dismissNote(call: Call<Staff, "/api/staff/annotations/:id/dismiss">): Note {
  // Read before anything is changed, so the answer is the note as the caller last saw it. It also
  // keeps a second hiding from reaching the insert, where it would break the primary key of
  // hiddenNotes.
  const note = seenNote(call, call.path.id);
  const { seatId } = call.who;
  if (note.authorId === seatId) deleteNote(call, note.id);
  else call.platform.store.insert("hiddenNotes", { noteId: note.id, seatId });
  return note;
}

/** Takes back what somebody has hidden from themselves. */
function showAgain(call: Call<Staff, "/api/staff/annotations/:id/dismiss">): Note {
  const { platform, who, path, isRepeated } = call;
  // A repeated request deletes nothing, so it can't undo a hiding that came after the first one.
  if (!isRepeated)
    platform.store.run("delete from hiddenNotes where noteId = ? and seatId = ?", path.id, who.seatId);
  // Has to follow the delete, since SEEN leaves out what the caller has hidden. For a note that
  // its author has deleted, this still ends in 404.
  return seenNote(call, path.id);
}
