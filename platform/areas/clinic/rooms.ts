// Treatment rooms and the day schedule of rooms, assistants and equipment.
import { type ClinicRoom, SCHEDULE_KINDS, type ScheduleEntry } from "../../../src/data/records/rooms.ts";
import { askedSpan, clinicZone } from "../../core/clinic-time.ts";
import {
  day,
  filledText,
  finiteNumber,
  instant,
  LONGEST_TEXT,
  oneOf,
  orNull,
  readFields,
  readGiven,
  textOrNull,
} from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { badRequest } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { liveSeats } from "../../identity/people.ts";
import { patientRecords } from "../patients/patients.ts";
import { desk, type Staff, staffRoutes } from "../staff/staff-access.ts";
import { stockItems } from "./stock.ts";

/**
 * `createdAt` is a column of the table and is filled by the create route, but it isn't among the
 * fields named here.
 */
const roomRecords = new Records<ClinicRoom>("clinicRooms", {
  id: true,
  name: true,
  nameAr: true,
  archivedAt: true,
});

const entryRecords = new Records<ScheduleEntry>("scheduleEntries", {
  id: true,
  kind: true,
  roomId: true,
  staffId: true,
  itemId: true,
  subject: true,
  patientId: true,
  startsAt: true,
  endsAt: true,
  units: true,
  note: true,
  archivedAt: true,
});

/**
 * The id columns of `scheduleEntries` for room, staff, item and patient have no foreign keys. That
 * they belong to the clinic is checked only in `refuseUnsound`, before a row is written. The index
 * fits the query of `readDay`: one clinic, then a range of `startsAt`.
 */
export const rooms: Area = {
  name: "rooms",
  tables: `
    create table if not exists clinicRooms (
      id text primary key, clinicId text not null references clinics (id), name text not null, nameAr text,
      createdAt text not null, archivedAt text
    );
    create table if not exists scheduleEntries (
      id text primary key, clinicId text not null references clinics (id), kind text not null,
      roomId text, staffId text, itemId text, subject text, patientId text,
      startsAt text not null, endsAt text, units real, note text, archivedAt text
    );
    create index if not exists scheduleOfClinic on scheduleEntries (clinicId, startsAt);
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/clinic-rooms", (call) => ({ rooms: roomRecords.listOfClinic(call) }));
    staff.create("/api/staff/clinic-rooms", {
      kind: "room",
      may: desk,
      // `createdAt` is set after the fields of the body are spread, so the time comes from the
      // platform's clock and not from the client.
      make: (call) =>
        roomRecords.add(call, { ...readFields(call.body, roomFields), createdAt: platform.clock.iso() }),
      read: (call, id) => roomRecords.made(call, id),
    });
    // Only the fields that the body gives are changed. A patch with just `nameAr` leaves `name` as
    // it is.
    staff.patch(
      "/api/staff/clinic-rooms/:id",
      (call) => roomRecords.change(call, call.path.id, readGiven(call.body, roomFields)),
      { may: desk },
    );
    staff.delete("/api/staff/clinic-rooms/:id", (call) => roomRecords.archive(call, call.path.id), {
      may: desk,
    });

    staff.get("/api/staff/schedule-entries", readDay);
    staff.create("/api/staff/schedule-entries", {
      kind: "schedule entry",
      // A new entry is its own list of given fields, so it is passed twice. The check comes before
      // `add`, so a refused entry leaves no row.
      make: (call) => {
        const entry = readFields(call.body, entryFields);
        refuseUnsound(call, entry, entry);
        return entryRecords.add(call, entry);
      },
      read: (call, id) => entryRecords.made(call, id),
    });
    // Ids are checked only where the patch gives them, but times and kind are checked on the
    // stored entry with the patch laid over it. If an entry runs from 09:00 to 10:00 and the patch
    // only moves `startsAt` to 11:00, the merged entry ends before it begins and is refused. An
    // entry whose assistant has since lost the seat can still get a new note.
    staff.patch("/api/staff/schedule-entries/:id", (call) => {
      const changes = readGiven(call.body, entryFields);
      refuseUnsound(call, changes, { ...entryRecords.own(call, call.path.id), ...changes });
      return entryRecords.change(call, call.path.id, changes);
    });
    staff.delete("/api/staff/schedule-entries/:id", (call) => entryRecords.archive(call, call.path.id));
  },
};

const roomFields = { name: filledText(), nameAr: textOrNull() };

/**
 * `Number.MIN_VALUE` is the smallest number above zero, so `units` may be a fraction but not 0.
 * Which of the ids is required depends on `kind`, so all of them may be null here and
 * `refuseUnsound` decides.
 */
const entryFields = {
  kind: oneOf(...SCHEDULE_KINDS),
  roomId: textOrNull(),
  staffId: textOrNull(),
  itemId: textOrNull(),
  subject: textOrNull(),
  patientId: textOrNull(),
  startsAt: instant,
  endsAt: orNull(instant),
  units: orNull(finiteNumber(Number.MIN_VALUE)),
  note: textOrNull(LONGEST_TEXT),
};

type EntryFields = Omit<ScheduleEntry, "id" | "archivedAt">;

/** The entries that begin on this day, by the clinic's clocks. */
function readDay({ platform, who, query }: Call<Staff>): { entries: ScheduleEntry[]; timezone: string } {
  const { day: asked } = readFields({ day: query.get("day") }, { day });
  // The same day is both ends of the span. The two bounds fill the last two placeholders of the
  // query: the first is included, the second is not, so an entry at the closing midnight belongs
  // to the next day.
  const span = askedSpan(platform, who.clinicId, new URLSearchParams({ from: asked, to: asked }));
  // Only the beginning counts: an entry that began the evening before and runs past midnight isn't
  // listed. `rowid` gives entries with the same `startsAt` a fixed order.
  const entries = entryRecords.list(
    platform,
    "where clinicId = ? and archivedAt is null and startsAt >= ? and startsAt < ? order by startsAt, rowid",
    who.clinicId,
    ...span,
  );
  return { entries, timezone: clinicZone(platform, who.clinicId) };
}

/** Refuses `given` ids of other clinics, and an `entry` that doesn't say what is taken or ends before it begins. */
function refuseUnsound(call: Call<Staff>, given: Partial<EntryFields>, entry: EntryFields): void {
  const { platform, who } = call;
  // `own` is called for its refusal, and its result isn't used. A null id is skipped, so a patch
  // may clear one; whether the entry can do without it is decided below.
  if (given.roomId) roomRecords.own(call, given.roomId);
  if (given.itemId) stockItems.own(call, given.itemId);
  if (given.patientId) patientRecords.own(call, given.patientId);
  // Staff are looked up among the clinic's live seats, so a seat that is no longer live can't be
  // newly assigned.
  if (given.staffId && !liveSeats(platform, who.clinicId).some((seat) => seat.id === given.staffId)) {
    throw badRequest("staffId");
  }
  // From here on the whole entry counts, not just what was given. A patch that sets `roomId` to
  // null on an entry of kind "room" passes the checks above and fails here.
  const { kind, roomId, staffId, itemId, subject, startsAt, endsAt } = entry;
  if (kind === "room" && !roomId) throw badRequest("roomId");
  // An assistant or a piece of equipment may be named in free text by `subject` instead of an id.
  // A room can't.
  if (kind === "assistant" && !staffId && !subject) throw badRequest("staffId");
  if (kind === "equipment" && !itemId && !subject) throw badRequest("itemId");
  // An open end is allowed, an empty span is not: 10:00 to 10:00 is refused. Both times are
  // compared as text, which needs them in one uniform format.
  if (endsAt && endsAt <= startsAt) throw badRequest("endsAt");
}
