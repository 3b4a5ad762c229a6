// Visits, advice and prescriptions, notes, and the treatment plan.

import { isHighlighted } from "../../../src/data/clinic-data/note-visibility.ts";
import { ADVICE_KINDS, type Note, type Regimen } from "../../../src/data/records/chart.ts";
import type { Iso } from "../../../src/data/records/session.ts";
import { ADVICE_LABELS } from "../../../src/data/tables/advice-kinds.ts";
import { allergyStateOf } from "../../../src/data/tables/allergies.ts";
import { bookingReason, patientWords } from "../../../src/data/tables/booking-reason.ts";
import { STAGE_LABELS } from "../../../src/data/tables/chart-constants.ts";
import { fmtClock, fmtDMY } from "../../../src/data/tables/dates.ts";
import { inLanguage } from "../../../src/data/tables/in-language.ts";
import { composeSigLine } from "../../../src/data/tables/regimens-on-paper.ts";
import { sinceText } from "../../../src/data/tables/regimens-time-over.ts";
import { inItself, listFacts } from "../../core/documents/directions.ts";
import { bookingRecords } from "../bookings/booking-records.ts";
import { adviceOf } from "../chart/advice.ts";
import { notesOfPatient } from "../chart/notes.ts";
import { livePlan } from "../chart/plan.ts";
import { regimensOf } from "../chart/prescriptions.ts";
import { visitsOfPatient } from "../chart/visits.ts";
import { queryRecords } from "../messages/patient-queries.ts";
import { nameOfSeat } from "../staff/activity.ts";
import { fieldsUnder, filled, type Part, type PatientFile } from "./parts.ts";

const COPY = {
  en: {
    medicine: "Medicine",
    use: "How to take it",
    status: "Status",
    patient: "Patient",
    clinic: "Clinic",
    allergies: "Allergies",
    highlights: "Highlighted notes",
  },
  ar: {
    medicine: "الدواء",
    use: "طريقة الاستعمال",
    status: "الحالة",
    patient: "المريض",
    clinic: "العيادة",
    allergies: "الحساسية",
    highlights: "ملاحظات مهمة",
  },
};

/** As the chart shows it. */
const dayAndTime = ({ lang, zone }: PatientFile, time: Iso): string =>
  `${fmtDMY(time, zone)} · ${fmtClock(lang, time, zone)}`;

/** Newest first, after those that are booked. */
export function visits(file: PatientFile): Part[] {
  const { call, patient, isAr, t, zone } = file;
  const { platform, who } = call;
  // Takes null as well, since a booking or a visit may have no clinician assigned.
  const dentist = (id: string | null) => nameOfSeat(platform, id, isAr);
  // Only confirmed times that are still ahead, the soonest first. Requests that nobody has
  // answered have another status and stay out.
  const booked = bookingRecords.list(
    platform,
    `where patientId = ? and clinicId = ? and status = 'booked' and slotStart >= ? and archivedAt is null
     order by slotStart`,
    patient.id,
    who.clinicId,
    platform.clock.iso(),
  );
  const all = visitsOfPatient(platform, patient.id);
  // There are words for just these two types. The oldest visit doesn't need one, because it gets
  // the first-visit tag below whatever its type is.
  const type = { follow_up: t.addFollowUp, new_category: t.addNewCategory };
  return [
    ...fieldsUnder(
      t.vdUpcoming,
      booked.map((booking) => ({
        name: dayAndTime(file, booking.slotStart),
        value: listFacts(
          [dentist(booking.assignedClinicianId), bookingReason(booking, isAr), patientWords(booking)],
          isAr,
        ),
      })),
    ),
    ...all.flatMap((visit, place): Part[] => {
      // A visit without a date of its own goes by the time its record was made.
      const day = fmtDMY(visit.visitDate || visit.createdAt, zone);
      // Some labels end in an ellipsis, which is taken off so that they read as plain headings
      // here. Fields without text drop out, which may leave the list empty.
      const fields = filled([
        { name: t.vd_chief, value: visit.chiefComplaint },
        { name: t.vd_dur, value: visit.duration },
        { name: t.referredBy, value: visit.referral },
        { name: t.vd_pi.replace("…", ""), value: visit.presentIllness },
        { name: t.vd_fh.replace("…", ""), value: visit.focusedHistory },
        { name: t.vd_notes.replace("…", ""), value: visit.notes },
      ]);
      // Pages count up from the oldest visit, though the list runs from the newest. With three
      // visits, place 0 becomes page 3 and place 2 becomes page 1, so a page keeps its number when
      // later visits are added.
      const heading = listFacts([`${t.page} ${all.length - place}`, day], isAr);
      const isFirst = place === all.length - 1;
      // A visit from a shared booking names the shared pool, even if a clinician is set on it.
      const whose = visit.fromSharedBooking ? t.sharedPool : dentist(visit.clinicianId);
      const remark = listFacts([isFirst ? t.firstVisitTag : type[visit.visitType], whose], isAr);
      // The heading stays even when nothing was written, so that the page numbers show no gap.
      return [{ heading, remark }, ...(fields.length > 0 ? [{ fields }] : [])];
    }),
  ];
}

export function advice({ call, patient, lang, isAr, t, zone }: PatientFile): Part[] {
  const { platform } = call;
  const copy = COPY[lang];
  // The filter also makes a new array, so the sort below can work in place without reordering what
  // adviceOf returned.
  const cards = adviceOf(platform, patient.id).filter(({ archivedAt }) => !archivedAt);
  // The kinds come in the order of ADVICE_KINDS, and sortOrder decides only within one kind: a
  // difference of 0 between the kinds falls through to it. A card of the first kind with sortOrder
  // 9 still precedes one of the second kind with sortOrder 1.
  cards.sort(
    (one, other) =>
      ADVICE_KINDS.indexOf(one.kind) - ADVICE_KINDS.indexOf(other.kind) || one.sortOrder - other.sortOrder,
  );
  // Completed and stopped medicines stay in the table, which is why it needs a status column. Only
  // archived lines are left out.
  const lines = regimensOf(platform, patient.id).filter(({ archivedAt }) => !archivedAt);
  const columns = [
    { name: copy.medicine, share: 34 },
    { name: copy.use, share: 42 },
    { name: copy.status, share: 24 },
  ];
  const status = { active: t.rxActive, completed: t.rxCompleted, stopped: t.rxStopped };
  // medicine gives the first two cells and the status is the third, so the order must match the
  // columns above.
  const rows = lines.map((regimen) => [
    ...medicine(regimen, lang),
    [status[regimen.status], sinceText(regimen, lang, zone, call.platform.clock.iso())].join("\n"),
  ]);
  return [
    ...fieldsUnder(
      t.advTitle,
      cards.map(({ kind, title, titleAr, body, bodyAr }) => ({
        name: t[ADVICE_LABELS[kind]],
        value: [inLanguage(title, titleAr, isAr), inLanguage(body, bodyAr, isAr)].filter(Boolean).join("\n"),
      })),
    ),
    ...(rows.length > 0 ? [{ heading: t.rxTitle }, { table: { columns, rows } }] : []),
  ];
}

/** Its name, and how it is taken. What staff have noted for themselves is left out. */
function medicine(regimen: Regimen, lang: PatientFile["lang"]): [name: string, use: string] {
  const isAr = lang === "ar";
  // The form is kept apart from the name, so that only the name itself goes through inItself
  // before the two are joined.
  const { form, name, sig, route } = composeSigLine(regimen, lang);
  // Each entry becomes a line of its own: how to take it, what it is for, then further
  // instructions. Empty ones are dropped before joining, so they leave no blank lines.
  const use = [
    listFacts([...sig, route], isAr),
    inLanguage(regimen.indication, regimen.indicationAr, isAr),
    inLanguage(regimen.instructions, regimen.instructionsAr, isAr),
  ];
  return [[form, inItself(name)].filter(Boolean).join(" "), use.filter(Boolean).join("\n")];
}

/** Only the notes that the person who asks may see. */
export function notes(file: PatientFile): Part[] {
  const { call, patient, lang, isAr, t } = file;
  const copy = COPY[lang];
  // Goes through the call and not just the platform, because which notes are returned depends on
  // who asks. Reading them in another way would lose that limit.
  const written = notesOfPatient(call, patient.id).map((note) => ({
    name: `${authorOf(file, note)}\n${dayAndTime(file, note.createdAt)}`,
    value: note.body,
  }));
  // A conversation reads from the oldest message on. Messages with the same createdAt fall back to
  // rowid, the order in which they were stored.
  const thread = queryRecords.list(
    call.platform,
    "where patientId = ? and archivedAt is null order by createdAt, rowid",
    patient.id,
  );
  // Any role but the patient's is shown as the clinic, without naming who answered.
  const questions = thread.map(({ authorRole, createdAt, body, bodyAr }) => ({
    name: `${authorRole === "patient" ? copy.patient : copy.clinic}\n${dayAndTime(file, createdAt)}`,
    value: inLanguage(body, bodyAr, isAr),
  }));
  return [...(written.length > 0 ? [{ fields: written }] : []), ...fieldsUnder(t.queriesTitle, questions)];
}

/**
 * The name of the seat comes first, in the language of the document. The name kept on the note is
 * used when the seat gives none.
 */
const authorOf = ({ call, isAr }: PatientFile, { authorId, authorName }: Note): string =>
  nameOfSeat(call.platform, authorId, isAr) || authorName;

export function summary(file: PatientFile): Part[] {
  const { call, patient, sheet, lang, t } = file;
  const { chiefComplaint, drugAllergy, management } = sheet;
  // A recorded "no known allergies" is replaced by the standard wording in the document's
  // language. Anything else is printed as it was written, and an empty entry drops out in filled.
  const allergies = allergyStateOf(drugAllergy) === "nkda" ? t.blNkdaValue : drugAllergy;
  const head = filled([
    { name: t.vd_chief, value: chiefComplaint },
    { name: COPY[lang].allergies, value: allergies },
  ]);
  // Title and notes are tested with trim, so one that holds only spaces adds no line, but the text
  // itself is printed untrimmed.
  const steps = livePlan(call.platform, patient.id).map(({ stage, title, notes }) => ({
    name: t[STAGE_LABELS[stage]],
    value: [title, notes].filter((text) => text.trim()).join("\n"),
  }));
  // Starts from the same list as the notes section, so a highlighted note that the asker may not
  // see doesn't slip in through the summary.
  const highlights = notesOfPatient(call, patient.id)
    .filter(isHighlighted)
    .map((note) => ({ name: authorOf(file, note), value: note.body }));
  // The steps of the plan and the free text on management share one heading, the steps first, so
  // the heading appears even if only one of the two was filled in.
  return [
    ...(head.length > 0 ? [{ fields: head }] : []),
    ...fieldsUnder(t.planPanel, [...steps, ...filled([{ name: t.management, value: management }])]),
    ...fieldsUnder(COPY[lang].highlights, highlights),
  ];
}
