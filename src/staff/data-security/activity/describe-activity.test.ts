/*
 * Checks the sentences, field lists and times that the activity log shows, against texts written
 * out in full. Most cases pass a few properties to `say`, which lays them over `ENTRY`, runs
 * `describeActivity` and takes the invisible marks around names out of the sentence. One case
 * calls `describeActivity` directly, because there the marks themselves are what counts. The last
 * test gives the entry's time to `entryTime` in a fixed time zone.
 */
import { expect, test } from "vitest";
import type { ActivityEntry } from "../../../data/records/administration.ts";
import { describeActivity } from "./describe-activity.ts";
import { entryTime } from "./entry-time.ts";

/**
 * The base of the cases: no target, no changes, no patient. 21:05 UTC is after midnight in
 * Baghdad, so the time test also sees the day change.
 */
const ENTRY: ActivityEntry = {
  ...{ id: "1", at: "2025-03-09T21:05:00Z", action: "workspace.rename", actorName: "Zainab", ref: null },
  ...{ entityType: null, entityId: null, changes: null, undoable: false, undone: false, undoOf: null },
  impersonatedByEmail: null,
};
/**
 * Capital and small letters are mixed because ids are recognised in either case. `readable` turns
 * such a value into "(empty)".
 */
const ID = "3F2504E0-4f89-41d3-9a0c-0305e82c3301";
const setup = "clinic_workspace_setup";
const from = (before: unknown, after: unknown) => ({ before, after });
const renamed = { clinic_name: from("Old", "New") };
/**
 * A `null` reads "(empty)", but an empty string stays "", since `readable` replaces only null and
 * undefined. The photo id row below has the other half of this rule.
 */
const specialty = { specialty: from(null, "Implants") };
/**
 * Three fields at once. Joined they are "name,description_ar,duration_mins", which isn't `mins` or
 * `price_iqd` alone, so `thingOf` names no service and the sentence only counts: "3 settings in a
 * service".
 */
const service = { name: from("a", "b"), description_ar: from("c", "d"), duration_mins: from(10, 20) };

const patient = { fullName: "Sara Ali", fullNameAr: "سارة علي" };
/**
 * A reservation is among the `NUMBERED` types, so "BK-1" must not turn up in any sentence.
 */
const requested = { action: "booking.request", actorName: null, entityType: "reservation", ref: "BK-1" };

/**
 * Only "noor" is a known colleague. An entry about "gone" has to fall back on its `ref`, and
 * without one on the general word for a staff member.
 */
const say = (entry: Partial<ActivityEntry>, lang: "en" | "ar" = "en") => {
  const names = new Map([["noor", "Noor Adel"]]);
  const { sentence, fields } = describeActivity({ ...ENTRY, ...entry }, lang, names);
  return { sentence: sentence.replace(/[\u2068\u2069]/g, ""), fields };
};

// The rows go through the branches of `describeActivity`. Empty `changes` count as none, so the
// action itself is told. One change is told with both values, and several become a count or a list
// of labels. The two rows of `patient.edit` show the border: with the phone alone the sentence
// says from "1" to "2", with the age added it names both fields without values. A patient who is
// also the asker is named once.
test.each<[Partial<ActivityEntry>, string]>([
  [{ entityType: setup, changes: renamed }, 'Zainab changed the clinic name from "Old" to "New"'],
  [
    { entityType: "staff_profile", entityId: "noor", changes: specialty },
    'Zainab changed specialty from "(empty)" to "Implants" for Noor Adel',
  ],
  [
    { entityType: "staff_profile", entityId: "gone", changes: { photo_id: from("", ID) } },
    'Zainab changed photo id from "" to "(empty)" for a staff member',
  ],
  [
    { action: "staff.role_change", entityType: "staff_profile", entityId: "noor", ref: "نور · Noor" },
    "Zainab changed a staff member's role — Noor Adel",
  ],
  [
    {
      ...{ action: "staff.role_change", entityType: "staff_profile", entityId: "noor" },
      changes: { role: from("clinician", "receptionist") },
    },
    'Zainab changed the role from "dentist" to "receptionist" for Noor Adel',
  ],
  [
    { action: "staff.seat_revoke", entityType: "staff_profile", entityId: "gone", ref: "رنا · Rana" },
    "Zainab removed a staff member's access — Rana",
  ],
  [{ entityType: "clinic_service", changes: service }, "Zainab changed 3 settings in a service"],
  [
    { entityType: "clinic_service", changes: { mins: from(30, 45) }, ref: "فحص · Check-up" },
    'Zainab changed the duration in minutes from "30" to "45" for Check-up',
  ],
  [{ changes: service }, "Zainab changed 3 settings"],
  [{ actorName: null, changes: {} }, "System renamed the clinic"],
  [{ ...requested, byPatient: patient, patient }, "Sara Ali (patient) requested a booking"],
  [
    { ...requested, byPatient: patient, patient: { fullName: "Ali Hasan", fullNameAr: "" } },
    "Sara Ali (patient) requested a booking — Ali Hasan",
  ],
  [
    { ...requested, byPatient: patient, patient, changes: { time: from("10:00", "11:00") } },
    'Sara Ali (patient) changed the appointment time from "10:00" to "11:00"',
  ],
  [
    { ...requested, byPatient: { fullName: "", fullNameAr: "" }, patient },
    "A patient requested a booking — Sara Ali",
  ],
  [{ ...requested, patient }, "System requested a booking — Sara Ali"],
  [
    {
      action: "payment.delete",
      entityType: "patient_payment",
      changes: { refund: from("5,000 IQD · cash", null) },
    },
    'Zainab deleted a refund "5,000 IQD · cash"',
  ],
  [
    {
      action: "visit.archive",
      entityType: "visit",
      changes: { total: from("80,000 IQD", null), paid: from("50,000 IQD", null) },
    },
    "Zainab archived a visit (total: 80,000 IQD, paid: 50,000 IQD)",
  ],
  [
    {
      ...{ action: "visit.edit", entityType: "visit", patient },
      changes: { dentist: from("د. رند · Dr. Rand", "shared") },
    },
    'Zainab changed the dentist of a visit from "Dr. Rand" to "shared pool" for Sara Ali',
  ],
  [
    { action: "patient.create", entityType: "patient", patient },
    "Zainab created a patient record — Sara Ali",
  ],
  [
    { action: "patient.edit", entityType: "patient", patient, changes: { mobile_phone: from("1", "2") } },
    'Zainab changed the phone number from "1" to "2" for Sara Ali',
  ],
  [
    {
      ...{ action: "patient.edit", entityType: "patient", patient },
      changes: { mobile_phone: from("1", "2"), age: from(30, 31) },
    },
    "Zainab changed a patient's details (the phone number, the age) — Sara Ali",
  ],
  [
    { action: "patient.xray_delete", entityType: "patient_file", ref: "الفك · Jaw", patient },
    "Zainab deleted an X-ray — Sara Ali (Jaw)",
  ],
  [
    {
      entityType: "prescription",
      ref: "Ibuprofen",
      patient,
      changes: { strength: from("200 mg", "400 mg") },
    },
    'Zainab changed the strength from "200 mg" to "400 mg" for Sara Ali (Ibuprofen)',
  ],
  [
    { action: "payment.create", entityType: "patient_payment", ref: "1043", patient },
    "Zainab recorded a payment — Sara Ali",
  ],
  [
    { action: "stock.delete", entityType: "stock_item", ref: "Gloves · L" },
    "Zainab deleted an item from the stock — Gloves · L",
  ],
  [
    { action: "stock.use_report", entityType: "stock_use", ref: "قفازات · Gloves · ×2" },
    "Zainab reported what was used from the stock — Gloves · ×2",
  ],
  [
    { action: "room.day_add", entityType: "day_entry", ref: "غرفة ١ · Room 1", patient },
    "Zainab reserved a room, assistant or device — Sara Ali (Room 1)",
  ],
  [
    { action: "room.day_remove", entityType: "day_entry" },
    "Zainab canceled the reservation of a room, assistant or device",
  ],
  [
    { entityType: "clinic_settings", changes: { tooth_numbering: from("fdi", "palmer") } },
    'Zainab changed the tooth numbering from "FDI (ISO 3950)" to "Palmer"',
  ],
  [{ action: "undo.booking.request" }, "Zainab reversed: requested a booking"],
  [{ action: "undo.undo.staff._seat_create" }, "Zainab reversed: reversed: staff seat create"],
])("%j reads %s", (entry, sentence) => expect(say(entry).sentence).toBe(sentence));

test("the Arabic sentence has its own order, and sets names apart from it", () => {
  const entry = { ...ENTRY, entityType: setup, changes: renamed };
  expect(say(entry, "ar").sentence).toBe("Zainab: تغيير اسم العيادة من «Old» إلى «New»");
  const created = { action: "patient.create", entityType: "patient", changes: null, patient };
  expect(say(created, "ar").sentence).toBe("Zainab: إنشاء سجل مريض — سارة علي");
  // The asker and the patient have the same name, so `describeActivity` drops the second one and
  // nothing follows the action.
  const booked = { ...requested, changes: null, byPatient: patient, patient };
  expect(say(booked, "ar").sentence).toBe("سارة علي (من تطبيق المريض): حجز موعد");
  // The name brings a closing mark of its own, which would end its isolation after "A". `isolated`
  // removes it, so the pattern below finds "AB" whole between one pair of marks.
  const { sentence } = describeActivity({ ...entry, actorName: "A\u2069B" }, "ar", new Map());
  expect(sentence).toMatch(/^\u2068AB\u2069: .*«\u2068Old\u2069» إلى «\u2068New\u2069»$/);
});

// The first part must be a sum and nothing else, so "5 IQD a day" stays as it is. Behind a sum, a
// known payment method is translated, other words stay, and digits become Arabic ones.
test.each([
  ["5,000 IQD · cash · 09/03/2025 · 14:05", "٥٬٠٠٠ د.ع · نقداً · ٠٩/٠٣/٢٠٢٥ · ١٤:٠٥"],
  ["-25,000 IQD · خصم", "؜-٢٥٬٠٠٠ د.ع · خصم"],
  ["5 IQD a day", "5 IQD a day"],
])("in Arabic the money %j reads %s", (line, text) => {
  const change = {
    action: "charge.delete",
    entityType: "patient_charge_item",
    changes: { line: from(line, null) },
  };
  expect(say(change, "ar").fields[0]?.before).toBe(text);
});

// The order is that of the properties in `changes`. A field without words of its own gets its code
// with spaces: `duration_mins` becomes "duration mins".
test("the fields of a change come in their order, each with a label", () => {
  const { fields } = say({ entityType: "clinic_service", changes: service });
  expect(fields).toEqual([
    { label: "the service name", before: "a", after: "b" },
    { label: "the service description (Arabic)", before: "c", after: "d" },
    { label: "duration mins", before: "10", after: "20" },
  ]);
});

// Zero is a value and not "(empty)", while a list or an object without content is empty. Lists and
// objects are read part by part. With an arrow in the text, a left-to-right mark stands at the
// start and on both sides of each separator, so Arabic names can't turn the direction round.
test.each([
  [true, "yes"],
  [0, "0"],
  [["Sunday", "Monday"], "Sunday, Monday"],
  [{ opens_at: "09:00", days: [1, 2], isOpen: false }, "opens at: 09:00, days: 1, 2, isOpen: no"],
  ["5 · سارة → زينب", "\u200e5\u200e · \u200eسارة\u200e → \u200eزينب"],
  [[], "(empty)"],
  [{}, "(empty)"],
])("the value %j reads %s", (value, text) => {
  expect(say({ changes: { hours: from(value, null) } }).fields[0]?.before).toBe(text);
});

test("an entry has the date and time of the clinic's clock", () => {
  expect(entryTime(ENTRY.at, "en", "Asia/Baghdad")).toEqual(["00:05", "10 Mar 2025"]);
  // In Arabic the date comes first in the array, because the parts are laid out from left to
  // right.
  expect(entryTime(ENTRY.at, "ar", "Asia/Baghdad")).toEqual(["10 مارس 2025", "12:05 ص"]);
  expect(entryTime("soon", "en", "Asia/Baghdad")).toEqual([]);
});
