// The patients' files: header and history sheet.

import { isSame } from "../../../src/data/is-same.ts";
import {
  type Baseline,
  MAX_AGE,
  type Narrative,
  type Patient,
  SEXES,
} from "../../../src/data/records/patients.ts";
import type { ActivityField } from "../../../src/data/tables/activity-words.ts";
import { allergyStateOf } from "../../../src/data/tables/allergies.ts";
import { intakeFault } from "../../../src/data/tables/intake.ts";
import { latinDigits } from "../../../src/data/tables/latin-digits.ts";
import { phoneKey } from "../../../src/data/tables/phones.ts";
import { finance as arabic } from "../../../src/staff/workspace/dictionary/ar/finance.ts";
import { finance as english } from "../../../src/staff/workspace/dictionary/en/finance.ts";
import { askedSpan } from "../../core/clinic-time.ts";
import {
  filledText,
  finiteNumber,
  instant,
  LONGEST_LINE,
  limitIn,
  listOf,
  mapOf,
  oneOf,
  optional,
  orNull,
  type Reader,
  readFields,
  readGiven,
  text,
  trimmedText,
} from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { badRequest, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { besideUnseen } from "../../core/seen-texts.ts";
import { endPortalSessions } from "../portal/session-lifetime.ts";
import { changesOf, journal } from "../staff/activity.ts";
import { dentist, type Staff, staffRoutes } from "../staff/staff-access.ts";
import { ageAsSeen, ageTrigger, raiseAges } from "./ages.ts";
import { wordsOfFilter, wordsOfSection } from "./patient-filters.ts";
import { addPatientSearch, isFound, needs } from "./patient-search.ts";
import { renewPhoneKeys } from "./phone-keys.ts";

/**
 * The fields marked `true` are columns that clients get. `username` is null because it isn't a
 * column of `patients`: `listPatients` joins it from `portalUsers`. `phoneKey` is not listed, so
 * code that holds a patient has to derive the key from `mobilePhone` again.
 */
export const patientRecords = new Records<Patient>("patients", {
  id: true,
  fullName: true,
  fullNameAr: true,
  age: true,
  mobilePhone: true,
  sex: true,
  dentalConditionCategory: true,
  dentalConditionCategoryAr: true,
  createdAt: true,
  firstArrivedAt: true,
  scamRisk: true,
  noShowFlaggedAt: true,
  username: null,
});

/**
 * A patient is one row in `patients` and at most one in `baselines`, which has the patient's id as
 * its key. The sheet refers to the patient, so the patient has to be inserted first. Both indexes
 * begin with the clinic: one serves the list by date, the other the look-up of a phone number.
 */
export const patients: Area = {
  name: "patients",
  tables: `
    create table if not exists patients (
      id text primary key, clinicId text not null references clinics (id),
      fullName text not null, fullNameAr text not null default '', age integer,
      -- the clinic's day since which that age holds; null until it is known (ages.ts)
      ageSince text,
      mobilePhone text not null default '', phoneKey text,
      sex text not null, dentalConditionCategory text not null default '',
      dentalConditionCategoryAr text not null default '',
      createdAt text not null, firstArrivedAt text, scamRisk boolean not null default false, noShowFlaggedAt text,
      archivedAt text
    );
    create index if not exists patientsOfClinic on patients (clinicId, createdAt);
    create index if not exists patientsByPhone on patients (clinicId, phoneKey, createdAt);
    create table if not exists baselines (
      patientId text primary key references patients (id),
      chiefComplaint text not null default '', duration text not null default '',
      presentIllness text not null default '', systemsReview text not null default '',
      pastMedicalSurgical text not null default '', drugAllergy text not null default '',
      familyHistory text not null default '', socialHistory text not null default '',
      investigations text not null default '', treatment text not null default '',
      management text not null default '',
      specialty json, specialtyOn json, changedAt text
    ) without rowid;
    ${ageTrigger}
  `,
  everyHour: raiseAges,
  routes(app, platform) {
    // Comes before the search is set up, which copies every phone key into its own table. A key
    // changed after that would have to go through the trigger and be indexed a second time.
    renewPhoneKeys(platform.store, "patients");
    addPatientSearch(platform.store);
    const staff = staffRoutes(app, platform);
    // The newest few are found at once, unless somebody searches for them.
    staff.get("/api/staff/patients", listPatients, {
      // `?limit=50` alone counts as short. Without a limit, or with anything beside it as in
      // `?limit=50&q=ali`, the request counts as long.
      isLong: (query) => !query.has("limit") || query.size > 1,
    });
    staff.create("/api/staff/patients", {
      kind: "patient",
      make: addPatient,
      // The answer is read by id and not taken from what `addPatient` had in hand, so a request
      // that is sent again gets the same patient.
      read: (call, id) => asShown(platform, patientRecords.made(call, id)),
    });
    staff.get("/api/staff/patients/:id", (call) => asShown(platform, patientRecords.own(call, call.path.id)));
    staff.patch("/api/staff/patients/:id", changePatient);
    staff.get("/api/staff/patients/:id/baseline", (call) =>
      readBaseline(platform, patientRecords.own(call, call.path.id).id),
    );
    staff.patch("/api/staff/patients/:id/baseline", (call) => {
      // Looks the patient up in the caller's clinic before the sheet is read, because `baselines`
      // itself has no clinic to check.
      const { id } = patientRecords.own(call, call.path.id);
      const changes = historyChanges(call, id, readGiven(call.body, historySheet));
      const { drugAllergy } = changes;
      // Staff who aren't dentists may add to or correct an allergy, but not remove it. Only this
      // field is passed on, so the intake rules don't limit the other texts of the chart.
      if (drugAllergy !== undefined && !dentist(call.who)) {
        refuseIntakeFaults(readBaseline(platform, id), { drugAllergy });
      }
      return changeBaseline(call, id, changes);
    });
    staff.post("/api/staff/baselines/intake", (call) => {
      // Only the narrative fields are read. Others, such as `treatment`, are left out without an
      // error.
      const taken = readGiven(call.body, narrative);
      // A request that has only unknown fields would otherwise look like a success that changed
      // nothing.
      if (Object.keys(taken).length === 0) throw badRequest("a field of the history sheet");
      const { id } = patientRecords.own(call, call.body.patientId);
      const changes = historyChanges(call, id, taken);
      // Here every field that was taken is checked, whoever sends it. It has to come before
      // `changeBaseline`, so that a refused request stores nothing.
      refuseIntakeFaults(readBaseline(platform, id), changes);
      return changeBaseline(call, id, changes);
    });
  },
};

const passage = optional(text(), "");

/**
 * The part of the sheet that can be filled in when a file is opened or at intake. `historySheet`
 * builds on it, so a field added here is also read and written on the chart and needs a column in
 * `baselines`.
 */
const narrative = {
  chiefComplaint: passage,
  duration: passage,
  presentIllness: passage,
  systemsReview: passage,
  pastMedicalSurgical: passage,
  drugAllergy: passage,
  familyHistory: passage,
  socialHistory: passage,
};

/** Only the client knows the specialty examinations and their fields. It sends them whole, even for one change. */
const historySheet = {
  ...narrative,
  investigations: passage,
  treatment: passage,
  management: passage,
  specialty: orNull(mapOf(mapOf(text()))),
  specialtyOn: orNull(listOf(text(200))),
};

/** A number, or a text in any digits. An empty text is an unknown age. */
const age: Reader<number | null> = (value) => {
  // The range is checked before rounding down: 7.5 becomes 7, and -1 is refused.
  if (typeof value !== "string") return Math.floor(finiteNumber(0, MAX_AGE)(value));
  const typed = latinDigits(value.trim());
  // The empty text has to be caught first, since `Number("")` is 0 and would turn an unknown age
  // into a newborn's. A word like "old" becomes NaN, which `finiteNumber` refuses.
  return typed === "" ? null : Math.floor(finiteNumber(0, MAX_AGE)(Number(typed)));
};

/**
 * Shared by new files and changes. `changePatient` adds `firstArrivedAt`, which a request for a
 * new file can't set.
 */
const header = {
  fullName: filledText(200),
  fullNameAr: trimmedText(200),
  mobilePhone: text(100),
  age: orNull(age),
  sex: oneOf(...SEXES),
  dentalConditionCategory: text(LONGEST_LINE),
  dentalConditionCategoryAr: text(LONGEST_LINE),
};

const MISS_SHOWN_MS = 7 * 24 * 60 * 60_000;

/** The record for clients: a missed appointment is shown for a week. */
export function asShown({ clock }: Platform, patient: Patient): Patient {
  const { noShowFlaggedAt } = patient;
  // The flag stays in the store and is only hidden on reading. One from 2 March 08:00 is shown
  // until 9 March 07:59:59.999 and is gone at 08:00.
  const isShown = noShowFlaggedAt && Date.parse(noShowFlaggedAt) + MISS_SHOWN_MS > clock.now();
  // Hiding makes a copy, so the record that the caller holds keeps its flag.
  return isShown ? patient : { ...patient, noShowFlaggedAt: null };
}

/** Newest first. With a `limit` no more than so many. */
function listPatients({ platform, who: { clinicId }, query }: Call<Staff>): Patient[] {
  // The span includes `first` and excludes `end`. For 2 March in Baghdad it runs from 21:00 UTC on
  // 1 March up to 21:00 UTC on 2 March.
  const [first, end] = askedSpan(platform, clinicId, query);
  const filterId = query.get("filterId");
  const sectionKey = query.get("sectionKey");
  // This condition is there even when nothing was typed, as plain `true`, so the `and` in the
  // query has something to join.
  const conditions = [isFound(query.get("q") ?? "")];
  // An unknown filter has no keywords, and then the condition matches nobody.
  if (filterId) conditions.push(needs("filter", wordsOfFilter(platform, clinicId, filterId)));
  if (sectionKey) conditions.push(needs("section", wordsOfSection(platform, clinicId, sectionKey)));
  // The account's `archivedAt` is tested in the join and not in `where`. There it would drop
  // patients whose only account is archived; here they stay, without a username. The values of all
  // conditions end up in one object, so their names must differ. The rowid settles the order of
  // files made at the same moment.
  const found = platform.store.all<Patient>(
    `select ${patientRecords.columns}, portalUsers.username from patients
     left join portalUsers on portalUsers.patientId = patients.id and portalUsers.archivedAt is null
     where patients.clinicId = :clinicId and patients.archivedAt is null
       and patients.createdAt >= :first and patients.createdAt < :end
       and ${conditions.map(({ sql }) => sql).join(" and ")}
     order by patients.createdAt desc, patients.rowid desc limit :limit`,
    Object.assign({ clinicId, first, end, limit: limitIn(query) }, ...conditions.map(({ values }) => values)),
  );
  return found.map((patient) => asShown(platform, patient));
}

function addPatient(call: Call<Staff>): string {
  const { body, platform, who } = call;
  // `readGiven` passes over fields that weren't sent, so the two that a file can't do without are
  // read here as required ones.
  const { fullName, sex } = readFields(body, { fullName: header.fullName, sex: header.sex });
  const file = { ...readGiven(body, header), fullName, sex };
  const history = readGiven(body, narrative);
  const [duplicateOf, ...more] = patientsWithPhone(platform, who.clinicId, file.mobilePhone);
  // Only the value `true` itself insists, not a text such as "true". With two files under the
  // number, the refusal names the older one and gives a count of 2.
  if (duplicateOf && body.createAnyway !== true) {
    throw new Refusal(409, "duplicate_phone", { duplicateOf, duplicateCount: 1 + more.length });
  }
  return openFile(call, file, history);
}

/** Ids of the clinic's files with this number, however it is written. The oldest comes first. */
export function patientsWithPhone({ store }: Platform, clinicId: string, phone: unknown): string[] {
  // Archived files don't count. A key that is null matches no row, since `=` is not true for null
  // in SQL.
  const files = store.all<{ id: string }>(
    "select id from patients where clinicId = ? and phoneKey = ? and archivedAt is null order by createdAt, rowid",
    clinicId,
    phoneKey(phone),
  );
  return files.map(({ id }) => id);
}

/** Answers the new patient's id. */
export function openFile(
  call: Call<Staff>,
  file: Pick<Patient, "fullName" | "sex"> & Partial<Omit<Patient, "id" | "createdAt" | "username">>,
  history: Partial<Narrative>,
): string {
  // Doesn't look for duplicates. A caller that minds them has to ask `patientsWithPhone` first, as
  // `addPatient` does.
  const { platform, who } = call;
  const id = patientRecords.add(call, {
    ...file,
    phoneKey: phoneKey(file.mobilePhone),
    createdAt: platform.clock.iso(),
  });
  // The sheet gets its row even when no history was given, and the columns' defaults fill the
  // rest. The id is written last, so nothing in `history` can replace it.
  platform.store.insert("baselines", { ...history, patientId: id });
  journal(platform, who.clinicId, who, { action: "patient.create", entityType: "patient", entityId: id });
  return id;
}

/**
 * Stores the fields that were sent and gives the file as clients see it. Portal sessions end only
 * when the phone's key changes, so writing the same number in another way signs nobody out.
 */
function changePatient(call: Call<Staff, "/api/staff/patients/:id">): Patient {
  const { platform, body, path } = call;
  const stored = patientRecords.own(call, path.id);
  const given = readGiven(body, { ...header, firstArrivedAt: orNull(instant) });
  const seen = { ...stored, age: ageAsSeen(call, stored) };
  const changes = besideUnseen(body, seen, given, [], () => asShown(platform, stored));
  const { mobilePhone } = changes;
  // The key has to change together with the phone, or search and the check for duplicates would go
  // on using the old number. When no phone was sent the key is left alone, but an empty one does
  // renew it.
  const changed = patientRecords.change(call, call.path.id, {
    ...changes,
    ...(mobilePhone === undefined ? {} : { phoneKey: phoneKey(mobilePhone) }),
  });
  // Patients sign in with their number. Whoever has signed in with a wrong one may be somebody else.
  if (phoneKey(changed.mobilePhone) !== phoneKey(stored.mobilePhone)) endPortalSessions(platform, stored.id);
  return asShown(platform, changed);
}

export function readBaseline({ store }: Platform, patientId: string): Baseline {
  // The names of the fields are used as the names of the columns, so each key of `historySheet`
  // must exist in `baselines`.
  const columns = Object.keys(historySheet).join(", ");
  const sheet = store.get<Baseline>(
    `select patientId, ${columns} from baselines where patientId = ?`,
    patientId,
  );
  // Without a row there is only the id. Callers have to expect every other field to be undefined.
  return sheet ? { ...sheet, specialty: readableExaminations(sheet.specialty) } : { patientId };
}

/** Earlier versions stored anything as an examination, and archives may bring it back. No chart opens with what isn't text. */
export const readableExaminations = (stored: Baseline["specialty"]): Baseline["specialty"] =>
  stored &&
  Object.fromEntries(
    Object.entries(stored).map(([section, fields]) => {
      // What isn't an object counts as an examination without fields, but its section stays. `{
      // ortho: { overjet: "6 mm", crowding: 3 }, perio: null }` becomes `{ ortho: { overjet: "6
      // mm" }, perio: {} }`.
      const texts = Object.entries(fields instanceof Object ? fields : {});
      return [section, Object.fromEntries(texts.filter(([, text]) => typeof text === "string"))];
    }),
  );

/** As they may be stored beside what colleagues have written. */
const historyChanges = ({ body, platform }: Call<Staff>, patientId: string, changes: Partial<Baseline>) =>
  besideUnseen(body, readBaseline(platform, patientId), changes, ["drugAllergy"]);

/** The sheet's texts by their names in the activity log. */
export const journaledTexts = {
  chief_complaint: "chiefComplaint",
  duration: "duration",
  present_illness: "presentIllness",
  systems_review: "systemsReview",
  past_medical_surgical: "pastMedicalSurgical",
  drug_allergy: "drugAllergy",
  family_history: "familyHistory",
  social_history: "socialHistory",
  investigations: "investigations",
  treatment: "treatment",
  management: "management",
} as const satisfies Partial<Record<ActivityField, keyof Baseline>>;

/**
 * Those that a change can take away. Empty ones are only being filled in, but a restore has to know of an allergy that was
 * written again after somebody had taken it off.
 */
const textsToTell = (before: Baseline, after: Baseline): Partial<typeof journaledTexts> =>
  Object.fromEntries(
    Object.entries(journaledTexts).filter(
      ([, name]) =>
        before[name]?.trim() || (name === "drugAllergy" && allergyStateOf(after[name]) === "danger"),
    ),
  );

/** As the log has them for people to read: null for an empty one. */
const textsIn = (sheet: Baseline) =>
  Object.fromEntries(Object.values(journaledTexts).map((name) => [name, sheet[name] || null]));

/** The reception's page checks this too, but a colleague may have written something that it hasn't read yet. */
function refuseIntakeFaults(stored: Partial<Narrative>, taken: Partial<Narrative>): void {
  for (const [field, text] of Object.entries(taken)) {
    // A field that the sheet doesn't have yet is compared as an empty text. The first fault ends
    // the check, so the refusal names one even if there are several.
    const fault = intakeFault(field, stored[field as keyof Narrative] ?? "", text);
    if (fault)
      throw new Refusal(409, "up_to_dentist", { messageAr: arabic[fault], messageEn: english[fault] });
  }
}

/** Stores the changes. The activity log keeps the texts that they replace, and every allergy. */
export function changeBaseline(
  { platform, who }: Pick<Call<Staff>, "platform" | "who">,
  patientId: string,
  changes: Partial<Baseline>,
): Baseline {
  const before = readBaseline(platform, patientId);
  const changed = { ...before, ...changes };
  // Saving the same content again writes no row and no log entry, and leaves `changedAt` as it
  // was.
  if (isSame(before, changed)) return before;
  // The row is replaced as a whole. `changed` starts from `before`, so fields that weren't sent
  // are written back, and the patient's id is there even if the sheet had no row.
  platform.store.run("delete from baselines where patientId = ?", patientId);
  platform.store.insert("baselines", { ...changed, changedAt: platform.clock.iso() });
  // Read back instead of using `changed`, so that columns filled by their defaults appear as empty
  // texts and the examinations in their readable form.
  const after = readBaseline(platform, patientId);
  // Replacing "Braces" in `treatment` is logged with the old text, but filling in an empty
  // `treatment` is not. A newly written allergy is logged even where there was none. Examinations
  // aren't among these texts.
  const told = changesOf(textsToTell(before, after), textsIn(before), textsIn(after));
  if (told) {
    const entry = { action: "patient.history_change", entityType: "patient", entityId: patientId } as const;
    journal(platform, who.clinicId, who, { ...entry, changes: told });
  }
  return after;
}
