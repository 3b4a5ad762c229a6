// The writes that may not wait for the network, and what each changes in the copies once the clinic has taken it. Those that
// are not named here change nothing that a copy shows.
import type { ClinicData } from "../../../api/clinic-source.ts";
import type { Reservation } from "../../../records/bookings.ts";
import type { PatientQuery } from "../../../records/messages.ts";
import type { PlanStep, Visit } from "../../../records/patients.ts";
import type { Id } from "../../../records/session.ts";
import type { InventoryItem, InventoryUsageDecision } from "../../../records/stock.ts";
import { PATIENT_READS } from "../../read-policy.ts";
import { savedBooking } from "./booking-copies.ts";
import {
  type CopyGroup,
  changedOfPatient,
  changedRecord,
  type ListOrder,
  type PatientGroup,
  withSaved,
} from "./copies.ts";
import type { AnswerChange } from "./entry.ts";
import { listOf } from "./values.ts";
import { openedVisit, removedVisit } from "./visit-copies.ts";

/** `answer` is the clinic's. */
// biome-ignore lint/suspicious/noExplicitAny: each method has its own arguments and its own answer
type Kept = (args: any[], answer: any) => AnswerChange[];

/** The answer is a record of this list: its patient's, or else the clinic's. */
const savedIn =
  (group: CopyGroup, order: ListOrder = "oldest first"): Kept =>
  (_args, saved: { id: Id; patientId?: Id | null }) => [
    {
      group,
      meant:
        group in PATIENT_READS ? PATIENT_READS[group as PatientGroup](saved.patientId ?? "") : () => true,
      change: (list) => withSaved(listOf<{ id: Id }>(list), saved, order),
    },
  ];

/** The answer is a record that some of these lists have. The others stay without it. */
const changedIn =
  (...groups: CopyGroup[]): Kept =>
  ([id], saved: object) =>
    groups.map((group) => changedRecord(group, id, (record) => ({ ...record, ...saved })));

/** The first argument is the id of a record that these lists have no more. */
const goneFrom =
  (...groups: CopyGroup[]): Kept =>
  ([id]) =>
    groups.map((group) => ({
      group,
      meant: () => true,
      change(answer) {
        const left = listOf<{ id: Id }>(answer).filter((record) => record.id !== id);
        // Most copies are other patients', and stay as the clinic sent them.
        return left.length < listOf(answer).length ? left : answer;
      },
    }));

/** The same for a list that keeps it, but as an archived one. */
const archivedIn =
  (group: CopyGroup): Kept =>
  ([id]) => [changedRecord(group, id, (record) => ({ ...record, archivedAt: new Date().toISOString() }))];

const all =
  (...several: Kept[]): Kept =>
  (args, answer) =>
    several.flatMap((kept) => kept(args, answer));

/** Some changes take an empty visit out of its patient's file. */
const goneVisit = ({ archivedVisitId }: Pick<Reservation, "archivedVisitId">) =>
  archivedVisitId ? removedVisit(archivedVisitId) : [];

const booking: Kept = (_args, saved: Reservation) => [savedBooking(saved), ...goneVisit(saved)];
const note = all(savedIn("getAnnotations"), savedIn("getAllAnnotations", "newest first"));
const baseline: Kept = ([patientId], saved: object) => [
  changedOfPatient("getBaseline", patientId, (known) => ({ ...(known as object), ...saved })),
];

export const DIRECT_WRITES: { readonly [Name in keyof ClinicData]?: Kept } = {
  updateClinician: changedIn("getStaff"),

  updateBaseline: baseline,
  updateBaselineIntake: baseline,
  createSectionLabel: savedIn("listSectionLabels"),
  updateSectionLabel: savedIn("listSectionLabels"),
  archiveSectionLabel: archivedIn("listSectionLabels"),

  addReservation: booking,
  updateReservation: booking,
  reviewBooking: booking,
  declineBooking: booking,
  rescheduleBooking: booking,
  reassignBooking: booking,
  editBookingContact: booking,
  markUnarrived: ([id], { ok, status, ...answer }) =>
    ok ? [savedBooking({ id, status }), ...goneVisit(answer)] : [],
  markNoShow: ([id], { ok }) => (ok ? [savedBooking({ id, status: "no_show" })] : []),
  linkChart: ([id], { patient, ...answer }) => [
    savedBooking({ id, patientId: patient.id, fileName: patient.fullName, fileNameAr: "" }),
    ...goneVisit(answer),
  ],

  addVisit: (_args, visit: Visit) => openedVisit(visit),
  updateVisit: savedIn("getVisits", "newest first"),
  removeVisit: ([id]) => removedVisit(id),

  addPlanStep: savedIn("getPlanSteps"),
  updatePlanStep: savedIn("getPlanSteps"),
  archivePlanStep: archivedIn("getPlanSteps"),
  advancePlanSteps: ([patientId], live: PlanStep[]) => [
    changedOfPatient("getPlanSteps", patientId, (steps) => [
      ...listOf<PlanStep>(steps)
        .filter(({ id }) => !live.some((step) => step.id === id))
        .map((step) => ({ ...step, archivedAt: step.archivedAt ?? new Date().toISOString() })),
      ...live,
    ]),
  ],

  setToothNumbering: (_args, system) => [
    { group: "getToothNumbering", meant: "getToothNumbering", change: () => system },
  ],

  setAnnotationVisibility: note,
  updateAnnotation: note,
  showAnnotationAgain: note,
  removeAnnotation: goneFrom("getAnnotations", "getAllAnnotations"),
  dismissAnnotation: goneFrom("getAnnotations", "getAllAnnotations"),

  addAdvice: savedIn("getAdvice"),
  patchAdvice: savedIn("getAdvice"),
  addRegimen: savedIn("getRegimens"),
  patchRegimen: savedIn("getRegimens"),

  clearNotification: goneFrom("getNotifications"),
  setHighlightVisibility: changedIn("getHighlights"),
  dismissHighlight: goneFrom("getHighlights"),
  resolveComms: changedIn("getComms", "getOlderComms"),
  setQueryStatus: changedIn("getPatientQueries", "getAllPatientQueries"),
  answerQuery: ([_patientId, _body, _replyTo, { upTo = undefined } = {}], answer: PatientQuery) =>
    [savedIn("getPatientQueries"), savedIn("getAllPatientQueries")].flatMap((kept) =>
      kept([], answer).map((change) => ({
        ...change,
        change: (list, key) => change.change(withAnswered(listOf(list), answer, upTo), key),
      })),
    ),

  recordMedia: savedIn("getMedia"),
  updateMedia: savedIn("getMedia"),
  removeMedia: goneFrom("getMedia"),

  addInventoryItem: savedIn("listInventoryItems"),
  updateInventoryItem: savedIn("listInventoryItems"),
  archiveInventoryItem: goneFrom("listInventoryItems"),
  decideInventoryUsage: ([id], { event, remaining }: InventoryUsageDecision) => [
    ...goneFrom("listInventoryUsage")([id], event),
    changedRecord<InventoryItem>("listInventoryItems", event.itemId ?? "", (item) => ({
      ...item,
      quantity: remaining ?? item.quantity,
    })),
  ],

  saveBillableItem: savedIn("getPriceList"),
  archiveBillableItem: goneFrom("getPriceList"),
};

/** An answer to a patient answers all their questions up to the one that its writer had seen last. */
function withAnswered(queries: PatientQuery[], { patientId }: PatientQuery, upTo?: Id): PatientQuery[] {
  const last = upTo === undefined ? queries.length : queries.findIndex(({ id }) => id === upTo);
  return queries.map((query, place) =>
    place <= last && query.patientId === patientId && query.status === "open"
      ? { ...query, status: "answered" }
      : query,
  );
}
