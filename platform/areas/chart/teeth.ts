// The charted teeth of the patients, and the numbering in which the clinic reads them.
import type { ToothRecord } from "../../../src/data/records/chart.ts";
import { TOOTH_STATUSES } from "../../../src/data/tables/chart-constants.ts";
import {
  FDI_PERMANENT_LOWER,
  FDI_PERMANENT_UPPER,
  FDI_PRIMARY_LOWER,
  FDI_PRIMARY_UPPER,
  sortSurfaces,
  TOOTH_CONDITIONS,
  TOOTH_NOTE_MAX_LEN,
  TOOTH_PROCEDURE_STATUSES,
  TOOTH_SURFACES,
} from "../../../src/data/tables/teeth.ts";
import { DEFAULT_TOOTH_NUMBERING, TOOTH_NUMBERINGS } from "../../../src/data/tables/tooth-numberings.ts";
import { readClinicValue, writeClinicValue } from "../../core/clinic-values.ts";
import {
  listOf,
  oneOf,
  optional,
  orNull,
  readChange,
  readFields,
  readGiven,
  text,
} from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { badRequest, notFound } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { besideUnseen } from "../../core/seen-texts.ts";
import { patientRecords } from "../patients/patients.ts";
import { dentist, owner, type Staff, staffRoutes } from "../staff/staff-access.ts";

const HISTORY_LENGTH = 60;
/**
 * The key under which a clinic's choice is stored. Under another key the stored choices would no
 * longer be found, and those clinics would read the default.
 */
const NUMBERING = "toothNumbering";

/**
 * Teeth are charted by their FDI numbers, whichever numbering the clinic has chosen to read.
 */
const allTeeth = [FDI_PERMANENT_UPPER, FDI_PERMANENT_LOWER, FDI_PRIMARY_UPPER, FDI_PRIMARY_LOWER].flat();

/**
 * One row for each charted tooth of a patient, with its history inside the row. The primary key
 * doesn't allow a second row, which is why storeTooth deletes before it inserts.
 */
export const teeth: Area = {
  name: "teeth",
  tables: `
    create table if not exists teeth (
      patientId text not null references patients (id), clinicId text not null, tooth text not null,
      status text not null, condition text, procedureStatus text, surfaces json not null, note text not null,
      updatedAt text not null, recordedAt text not null, updatedBy text, history json not null,
      primary key (patientId, tooth)
    ) without rowid;
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/patients/:id/teeth", (call) => ({
      teeth: chartedTeeth(platform, patientRecords.own(call, call.path.id).id),
    }));
    staff.put("/api/staff/patients/:id/teeth/:tooth", chartTooth, { may: dentist });
    staff.delete("/api/staff/patients/:id/teeth/:tooth", clearTooth, { may: dentist });
    staff.get("/api/staff/tooth-numbering", readNumbering);
    staff.patch("/api/staff/tooth-numbering", setNumbering, { may: owner });
  },
};

/**
 * Keeps the literal types of the ids, so that oneOf yields exact codes instead of plain strings.
 */
const ids = <Id extends string>(rows: readonly { id: Id }[]): Id[] => rows.map(({ id }) => id);

/** A mark's fields. Null clears a field to its default. */
const mark = {
  status: optional(oneOf(...ids(TOOTH_STATUSES)), "watch" as const),
  note: optional(text(), ""),
  condition: orNull(oneOf(...ids(TOOTH_CONDITIONS))),
  procedureStatus: orNull(oneOf(...ids(TOOTH_PROCEDURE_STATUSES))),
  surfaces: optional((value) => sortSurfaces(listOf(oneOf(...ids(TOOTH_SURFACES)))(value)), []),
};

/**
 * Reads by patient alone and doesn't check the clinic, so the caller has to have done that, as the
 * routes do with own. The two-digit numbers sort as text just as they do as numbers: 11 before 36.
 */
export const chartedTeeth = ({ store }: Platform, patientId: string): ToothRecord[] =>
  store.all<ToothRecord>(
    `select tooth, status, condition, procedureStatus, surfaces, note, updatedAt, recordedAt, updatedBy, history
     from teeth where patientId = ? order by tooth`,
    patientId,
  );

type ToothCall = Call<Staff, "/api/staff/patients/:id/teeth/:tooth">;

/**
 * Lays the sent mark over the stored one and saves the result as a new record. Tooth, patient and
 * fields are checked before a repeat is considered, so a faulty repeat is refused like a first
 * request.
 */
function chartTooth(call: ToothCall): ToothRecord {
  const { platform, path, body } = call;
  const { tooth } = path;
  if (!allTeeth.includes(tooth)) throw badRequest("tooth");
  const patientId = patientRecords.own(call, path.id).id;
  const before = chartedTeeth(platform, patientId).find((record) => record.tooth === tooth);
  // For a tooth that isn't charted yet, the empty object yields the defaults: "watch", no note, no
  // surfaces and null for the rest.
  const stored = before ?? readFields({}, mark);
  const given = readGiven(body, mark);
  // A note that has a colleague's lines in it may be longer.
  const longest = Math.max(TOOTH_NOTE_MAX_LEN, stored.note.length);
  // With a limit of 500, a note that replaces one of 620 letters may have 620, and the rest is cut
  // without an error. An undefined note wasn't sent, and the stored one is kept.
  if (given.note !== undefined) given.note = given.note.slice(0, longest);
  // Fields that weren't sent keep their stored values. Just the note is named for besideUnseen,
  // and it gets there after the cut above.
  const now = { ...stored, ...besideUnseen(body, stored, given, ["note"]) };
  // The first request was stored already, and perhaps a newer one after it, so the answer is the
  // tooth as it stands.
  if (call.isRepeated && before) return before;

  // Reached by a first request, or by a repeat whose tooth is no longer there. For the repeat,
  // this record is just the answer.
  const record = recordOf(call, { ...now, tooth }, before);
  // A repeated request must not bring back a tooth that was cleared since.
  if (!call.isRepeated) storeTooth(call, patientId, record);
  return record;
}

/**
 * The part of a Call that recording needs, so code without a whole request can use it as well.
 */
type Recorder = { platform: Platform; who: Pick<Staff, "clinicId" | "seatId"> };
/**
 * Follows the keys of mark. A field added there is required here, but recordOf and the table name
 * their fields one by one and need it too.
 */
type Mark = Pick<ToothRecord, "tooth" | keyof typeof mark>;

/** The tooth's record with this mark. How the tooth was before stays in its history. */
export function recordOf(
  { platform, who }: Recorder,
  { tooth, status, condition, procedureStatus, surfaces, note }: Mark,
  before?: ToothRecord,
): ToothRecord {
  // Read once, so that updatedAt, recordedAt and the newest history entry agree.
  const at = platform.clock.iso();
  // surfaces aren't part of an entry, so the history doesn't tell which ones were marked before.
  const entry = { at, by: who.seatId, status, condition, procedureStatus, note };
  // The new entry goes last and the oldest drops out: 60 kept entries and a new one make 61, of
  // which the first is cut.
  return {
    tooth,
    status,
    condition,
    procedureStatus,
    surfaces,
    note,
    updatedAt: at,
    recordedAt: at,
    updatedBy: who.seatId,
    history: [...(before?.history ?? []), entry].slice(-HISTORY_LENGTH),
  };
}

/**
 * Replaces the tooth's row. The old history goes with the deleted row, so the record must already
 * contain it, which needs recordOf to have been given the tooth as it was before.
 */
export function storeTooth({ platform, who }: Recorder, patientId: string, record: ToothRecord): void {
  removeTooth(platform, patientId, record.tooth);
  platform.store.insert("teeth", { ...record, patientId, clinicId: who.clinicId });
}

function clearTooth(call: ToothCall): { ok: true } {
  const patientId = patientRecords.own(call, call.path.id).id;
  // A repeat is answered as done without deleting, because the tooth may have been charted again
  // since the first request. The patient is still checked before.
  if (call.isRepeated) return { ok: true };
  // The number isn't compared with allTeeth: one that can't be charted has no row and ends here as
  // not found.
  if (!removeTooth(call.platform, patientId, call.path.tooth)) throw notFound();
  return { ok: true };
}

/** Also deletes its history. */
const removeTooth = ({ store }: Platform, patientId: string, tooth: string): boolean =>
  store.run("delete from teeth where patientId = ? and tooth = ?", patientId, tooth) > 0;

export const readNumbering = ({ platform, who }: Call<Staff>): { system: string } => ({
  system: readClinicValue(platform, who.clinicId, NUMBERING, DEFAULT_TOOTH_NUMBERING),
});

function setNumbering(call: Call<Staff>): { system: string } {
  const { system } = readChange(call, { system: oneOf(...ids(TOOTH_NUMBERINGS)) });
  // If readChange gives no system, nothing is written, and the answer is the numbering in force.
  if (system) writeClinicValue(call.platform, call.who.clinicId, NUMBERING, system);
  return readNumbering(call);
}
