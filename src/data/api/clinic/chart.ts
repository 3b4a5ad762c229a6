// Visits, treatment plan, teeth, staff notes, treatments and drugs, advice and prescriptions.
import type { MxItem } from "../../records/billing.ts";
import type { Advice, Note, Regimen, ToothRecord } from "../../records/chart.ts";
import type { PlanStep, Visit } from "../../records/patients.ts";
import type { Id } from "../../records/session.ts";
import type { Seen } from "../../seen.ts";
import { isToothNumbering, type ToothNumbering } from "../../tables/tooth-numberings.ts";
import { type ClientRef, noBody, noBodyStrict, orNull, plain, queryOf } from "./method.ts";

/**
 * The fields left out here can't be changed through `updateVisit`. Only the compiler sees to that:
 * `toMethod` sends whatever object it is given.
 */
export type VisitChanges = Partial<
  Omit<Visit, "id" | "patientId" | "clinicianId" | "visitType" | "createdAt" | "invoiceNo">
>;
/**
 * Type and clinician are required here and missing from `VisitChanges`, so they are set on adding
 * and not edited afterwards.
 */
export type NewVisit = Pick<Visit, "visitType" | "clinicianId"> & VisitChanges & ClientRef;

/**
 * `updatePlanStep` leaves out `stage`, so a step keeps the stage that it was added with.
 */
export type PlanStepFields = Pick<PlanStep, "stage" | "title" | "notes">;

/** A field that is left out keeps its value; null clears it. */
export type ToothChanges = Partial<
  Pick<ToothRecord, "status" | "note" | "condition" | "procedureStatus" | "surfaces">
> &
  Seen<{ note: string }>;

/**
 * Spread into the body beside the text and the visibility. Neither is an option here, so by type
 * the options can't overwrite them.
 */
export type NoteOptions = Partial<Pick<Note, "forReception" | "sharedWith" | "visitFrom" | "visitTo">> &
  ClientRef;

/**
 * Either field may be sent alone, such as { cost: 40 }. The kind is missing because it is given
 * once, to `addMxItem`.
 */
export type MxFields = Partial<Pick<MxItem, "name" | "cost">>;
/** By visit id; every visit has an entry, also without items. */
export type MxByVisit = Record<Id, { procedures: MxItem[]; drugs: MxItem[] }>;

/**
 * `archivedAt` stays allowed here: the methods below have none for removing advice, so archiving
 * goes through `patchAdvice`.
 */
export type AdviceChanges = Partial<Omit<Advice, "id" | "patientId" | "sortOrder">>;
/**
 * The kind is required, though optional in later changes. Without `archivedAt`, advice can't be
 * added as archived already.
 */
export type NewAdvice = Pick<Advice, "kind"> & Omit<AdviceChanges, "archivedAt"> & ClientRef;

/**
 * `updatedAt` and `since` are not for callers to set. Archiving goes through `patchRegimen`, as
 * for advice.
 */
export type RegimenChanges = Partial<Omit<Regimen, "id" | "patientId" | "updatedAt" | "since">>;
export type NewRegimen = Pick<Regimen, "drugName"> & Omit<RegimenChanges, "archivedAt"> & ClientRef;

/**
 * Reads the name as `unknown`, because nothing has checked the server's answer yet. A missing or
 * unfamiliar name becomes null. After a change, null therefore doesn't mean a refusal: `plain`
 * fails on that.
 */
const numberingOf = ({ system }: { system?: unknown }) => (isToothNumbering(system) ? system : null);

/**
 * Arguments fill the {…} of a path from left to right, and the next one is the body if it is an
 * object: putTooth("p1", "11", { note: "x" }) sends the note to /patients/p1/teeth/11. Where a
 * plain string follows instead, a `body` function has to wrap it, or it would be dropped.
 * `clearTooth` builds its own address because its `clientRef` goes into the query.
 */
export const chartMethods = {
  getVisits: plain<[patientId: Id], Visit[]>("GET", "/patients/{id}/visits"),
  addVisit: plain<[patientId: Id, fields: NewVisit], Visit>("POST", "/patients/{id}/visits"),
  updateVisit: plain<[id: Id, changes: VisitChanges], Visit>("PATCH", "/visits/{id}"),
  removeVisit: noBody<[id: Id]>("DELETE", "/visits/{id}"),

  getPlanSteps: plain<[patientId: Id], PlanStep[]>("GET", "/patients/{id}/plan-steps"),
  /** A 409 means that the stage has a step already. */
  addPlanStep: plain<[patientId: Id, fields: PlanStepFields], PlanStep>("POST", "/patients/{id}/plan-steps"),
  updatePlanStep: plain<[id: Id, changes: Partial<Omit<PlanStepFields, "stage">>], PlanStep>(
    "PATCH",
    "/plan-steps/{id}",
  ),
  /** The steps that remain, or null when there is nothing to advance to. */
  advancePlanSteps: orNull<[patientId: Id, request?: ClientRef & { from?: Id }], PlanStep[]>(
    "POST",
    "/patients/{id}/plan-steps/advance",
  ),
  archivePlanStep: noBody<[id: Id]>("DELETE", "/plan-steps/{id}"),

  getTeeth: plain<[patientId: Id], ToothRecord[]>("GET", "/patients/{id}/teeth", {
    // The list comes wrapped in an object, and callers get the bare array.
    pick: ({ teeth }) => teeth,
  }),
  putTooth: plain<[patientId: Id, tooth: string, changes: ToothChanges], ToothRecord>(
    "PUT",
    "/patients/{id}/teeth/{tooth}",
  ),
  clearTooth: noBodyStrict<[patientId: Id, tooth: string, request?: ClientRef]>(
    "DELETE",
    (patientId, tooth, request) =>
      `/patients/${encodeURIComponent(patientId)}/teeth/${encodeURIComponent(tooth)}${queryOf({ ...request })}`,
  ),
  /** Null when the server names a numbering that this app doesn't know. */
  getToothNumbering: plain<[], ToothNumbering | null>("GET", "/tooth-numbering", { pick: numberingOf }),
  setToothNumbering: plain<[system: ToothNumbering], ToothNumbering | null>("PATCH", "/tooth-numbering", {
    // Without this the argument, a string, would be ignored and the request would go out with no
    // body.
    body: (system) => ({ system }),
    pick: numberingOf,
  }),

  /** All of the patient, oldest first. */
  getAnnotations: plain<[patientId: Id], Note[]>("GET", "/patients/{id}/annotations"),
  /** The clinic's of the last 12 months and all that are pinned, newest first. */
  getAllAnnotations: plain<[], Note[]>("GET", "/annotations", { isLong: () => true }),
  addAnnotation: plain<
    [patientId: Id, body: string, visibility?: Note["visibility"], options?: NoteOptions],
    Note
  >("POST", "/patients/{id}/annotations", {
    // Values that are undefined vanish in the JSON: with only a patient and the text "Call back",
    // the body is {"body":"Call back"}.
    body: (_patientId, body, visibility, options) => ({ body, visibility, ...options }),
  }),
  setAnnotationVisibility: plain<[id: Id, visibility: Note["visibility"]], Note>(
    "PATCH",
    "/annotations/{id}",
    {
      // Shares its address with `updateAnnotation`; the key in the body tells the two changes
      // apart, so send just this one.
      body: (_id, visibility) => ({ visibility }),
    },
  ),
  updateAnnotation: plain<[id: Id, body: string], Note>("PATCH", "/annotations/{id}", {
    // Names the text, since a bare string would not be sent. The visibility isn't mentioned in
    // this request.
    body: (_id, body) => ({ body }),
  }),
  removeAnnotation: noBody<[id: Id]>("DELETE", "/annotations/{id}"),
  dismissAnnotation: orNull<[id: Id], Note>("POST", "/annotations/{id}/dismiss"),
  /** Takes that back, for a note that the person has only hidden from themselves. */
  showAnnotationAgain: plain<[id: Id], Note>("DELETE", "/annotations/{id}/dismiss"),

  getMx: plain<[patientId: Id], MxByVisit>("GET", "/patients/{id}/mx"),
  addMxItem: plain<[visitId: Id, kind: MxItem["kind"], fields: MxFields & ClientRef], MxItem>(
    "POST",
    "/visits/{id}/mx",
    { body: (_visitId, kind, fields) => ({ kind, ...fields }) },
  ),
  updateMxItem: plain<[id: Id, changes: MxFields], MxItem>("PATCH", "/mx/{id}"),
  removeMxItem: noBody<[id: Id]>("DELETE", "/mx/{id}"),

  getAdvice: plain<[patientId: Id], Advice[]>("GET", "/advice?patientId={id}"),
  addAdvice: plain<[patientId: Id, fields: NewAdvice], Advice>("POST", "/advice", {
    // The address names no patient, so the id has to go into the body. By default the first
    // argument would be taken, which is a string, and the fields would be lost.
    body: (patientId, fields) => ({ patientId, ...fields }),
  }),
  patchAdvice: orNull<[id: Id, changes: AdviceChanges], Advice>("PATCH", "/advice/{id}"),

  getRegimens: plain<[patientId: Id], Regimen[]>("GET", "/regimens?patientId={id}"),
  addRegimen: plain<[patientId: Id, fields: NewRegimen], Regimen>("POST", "/regimens", {
    // Needed for the same reason as in `addAdvice`. A `clientRef` among the fields goes along.
    // `patchRegimen` does without, as its id fills the path and the changes come next.
    body: (patientId, fields) => ({ patientId, ...fields }),
  }),
  patchRegimen: orNull<[id: Id, changes: RegimenChanges], Regimen>("PATCH", "/regimens/{id}"),
};
