// What the activity log tells of each route by which staff can write. A new route needs a row here:
//
// - a record of `journaled-records.ts`, if it adds, changes or removes one;
// - "own", if its own code always writes the entry;
// - null, if the owner never looks for it in the log: alerts, messages, private notes, uploads, drafts, devices, and all that
//   only reads or works something out.
//
// A request that changes nothing has no entry, whatever stands here, and neither has one whose own code has written its own.
import type { Activity } from "./activity.ts";
import type { Journaled, Kind } from "./journaled-records.ts";
import * as records from "./journaled-records.ts";

/**
 * Of these there is one entry a day for each person and record, because people write texts, teeth, plans and bills bit by bit, and
 * put lists in order step by step. A change whose values the log tells always has its own.
 */
export const onceADay: Activity["action"][] = [
  "charge.create",
  "charge.lines_change",
  "patient.advice_edit",
  "patient.drawing_edit",
  "patient.drug_edit",
  "patient.examination_change",
  "patient.file_edit",
  "patient.files_order",
  "patient.filters_order",
  "patient.note_edit",
  "patient.plan_change",
  "patient.series_edit",
  "patient.series_order",
  "patient.teeth_change",
  "price_list.edit",
  "service.content_change",
  "site.brand_edit",
  "site.comment_edit",
  "site.order_change",
  "site.pictures_change",
  "site.post_edit",
  "site.result_edit",
  "site.team_edit",
  "stock.edit",
  "visit.edit",
];

/** For a route that changes or removes the record that its path names. */
const changes = (
  { table, columns = "*", only = "true", ...record }: Kind,
  where = "id = :id",
): Journaled => ({ ...record, sql: `select ${columns} from ${table} where ${where} and ${only}` });

/** For a route that adds a record, which is then the table's newest. */
const makes = ({ made, changed: _, removed: _removed, ...kind }: Kind): Journaled => ({
  ...changes(kind, `rowid = (select max(rowid) from ${kind.table})`),
  made,
});

const CONTENT = "/api/staff/site-content";

export const journaledRoutes: Record<string, Journaled | "own" | null> = {
  // The team
  "PATCH /api/staff/staff/:id": changes(records.seat),
  "POST /api/staff/seats": "own",
  "POST /api/staff/seats/:id/invite": "own",
  "PATCH /api/staff/seats/:id": "own",
  "POST /api/staff/seats/:id/reset-credential": "own",
  "POST /api/staff/content-admins": "own",
  "POST /api/staff/account/delete": "own",
  "POST /api/staff/password-requests": makes(records.passwordRequest),
  "POST /api/staff/password-requests/:id": changes(records.passwordDecision),
  "POST /api/staff/avatar": null,
  "PUT /api/staff/avatar": null,
  "DELETE /api/staff/avatar": changes(records.ownPhoto, "seatId = :seatId"),
  "POST /api/staff/consent": changes(records.terms, "userId = (select userId from seats where id = :seatId)"),
  "POST /api/staff/activity/:id/undo": "own",

  // Patients
  "POST /api/staff/patients": "own",
  "PATCH /api/staff/patients/:id": changes(records.patient),
  "PATCH /api/staff/patients/:id/baseline": changes(records.examination, "patientId = :id"),
  "POST /api/staff/baselines/intake": "own",
  "POST /api/staff/patients/:id/visits": makes(records.visit),
  "PATCH /api/staff/visits/:id": changes(records.visit),
  "DELETE /api/staff/visits/:id": "own",
  "POST /api/staff/patients/:id/plan-steps": makes(records.planStep),
  "POST /api/staff/patients/:id/plan-steps/advance": changes(records.wholePlan, "patientId = :id"),
  "PATCH /api/staff/plan-steps/:id": changes(records.planStep),
  "DELETE /api/staff/plan-steps/:id": changes(records.planStep),
  "PUT /api/staff/patients/:id/teeth/:tooth": changes(records.tooth, "patientId = :id and tooth = :tooth"),
  "DELETE /api/staff/patients/:id/teeth/:tooth": changes(records.tooth, "patientId = :id and tooth = :tooth"),
  "POST /api/staff/patients/:id/annotations": makes(records.note),
  "PATCH /api/staff/annotations/:id": changes(records.note),
  "DELETE /api/staff/annotations/:id": changes(records.note),
  "POST /api/staff/annotations/:id/dismiss": changes(records.note),
  "DELETE /api/staff/annotations/:id/dismiss": null,
  "POST /api/staff/advice": makes(records.advice),
  "PATCH /api/staff/advice/:id": changes(records.advice),
  "POST /api/staff/regimens": makes(records.drug),
  "PATCH /api/staff/regimens/:id": changes(records.drug),
  "POST /api/staff/patients/:id/profile-docx": null,
  "POST /api/staff/patient-filters": makes(records.patientFilter),
  "PATCH /api/staff/patient-filters/:id": changes(records.patientFilter),
  "DELETE /api/staff/patient-filters/:id": changes(records.patientFilter),
  "POST /api/staff/patient-filters/reorder": changes(records.orderOfFilters, "clinicId = :clinicId"),
  "PUT /api/staff/patient-filter-sections": records.filterSections,
  "POST /api/staff/section-labels": makes(records.examinationField),
  "PATCH /api/staff/section-labels/:id": changes(records.examinationField),
  "DELETE /api/staff/section-labels/:id": changes(records.examinationField),

  // Their photos and files
  "POST /api/staff/media/sign-upload": null,
  "POST /api/staff/media": null,
  "PATCH /api/staff/media/:id": changes(records.file),
  "DELETE /api/staff/media/:id": changes(records.file),
  "POST /api/staff/patients/:id/media": null,
  "POST /api/staff/patients/:id/media/reorder": changes(records.orderOfFiles, "patientId = :id"),
  "POST /api/staff/media/:id/annotations": makes(records.drawing),
  "PATCH /api/staff/media-annotations/:id": changes(records.drawing),
  "DELETE /api/staff/media-annotations/:id": changes(records.drawing),
  // Part of an upload, once for each photo.
  "POST /api/staff/progress-images": null,
  "PATCH /api/staff/progress-images/:id": changes(records.seriesPhoto),
  "DELETE /api/staff/progress-images/:id": changes(records.seriesPhoto),
  "POST /api/staff/albums/:id/reorder": changes(records.orderOfSeries, "albumId = :id"),

  // Their app, and messages to them and to colleagues
  "POST /api/staff/patients/:id/portal": changes(records.account, "patientId = :id"),
  "POST /api/staff/patients/:id/portal/reset": changes(records.account, "patientId = :id"),
  "PATCH /api/staff/patients/:id/portal": changes(records.account, "patientId = :id"),
  "POST /api/staff/username-requests/:id/resolve": changes(records.usernameRequest),
  "POST /api/staff/comms": null,
  "POST /api/staff/notify-patients": null,
  "POST /api/staff/patients/:id/queries/answer": null,
  "PATCH /api/staff/notifications/:id": null,
  "POST /api/staff/notifications/:id/clear": null,
  "POST /api/staff/push/register": null,
  "PATCH /api/staff/push/register": null,

  // Billing
  "POST /api/staff/visits/:id/mx": makes(records.invoiceLine),
  "PATCH /api/staff/mx/:id": changes(records.invoiceLine),
  "DELETE /api/staff/mx/:id": changes(records.invoiceLine),
  "POST /api/staff/patients/:id/invoices/:visitId/payments": "own",
  "DELETE /api/staff/patients/:id/invoices/:visitId/payments": "own",
  "POST /api/staff/patients/:id/invoices/:visitId/pdf": null,
  "POST /api/staff/patients/:id/invoices/:visitId/docx": null,
  "POST /api/staff/billable-items": makes(records.priceListItem),
  "PATCH /api/staff/billable-items/:id": changes(records.priceListItem),
  "DELETE /api/staff/billable-items/:id": changes(records.priceListItem),

  // Bookings
  "POST /api/staff/reservations": makes(records.booking),
  "PATCH /api/staff/reservations/:id": changes(records.booking),
  "POST /api/staff/reservations/:id/arrive": changes({ ...records.booking, changed: "reservation.arrive" }),
  "POST /api/staff/reservations/:id/unarrive": changes({
    ...records.booking,
    changed: "undo.reservation.arrive",
  }),
  "POST /api/staff/reservations/:id/link-chart": changes({ ...records.booking, changed: "booking.link" }),
  "POST /api/staff/reservations/:id/approve": "own",
  "POST /api/staff/reservations/:id/decline": "own",
  "POST /api/staff/reservations/:id/accept": "own",
  "POST /api/staff/reservations/:id/reschedule": "own",
  "POST /api/staff/reservations/:id/reassign": changes(records.booking),
  "POST /api/staff/reservations/:id/contact": "own",
  "POST /api/staff/reservations/:id/no-show": "own",

  // The clinic's day and its stock
  "POST /api/staff/clinic-rooms": makes(records.room),
  "PATCH /api/staff/clinic-rooms/:id": changes(records.room),
  "DELETE /api/staff/clinic-rooms/:id": changes(records.room),
  "POST /api/staff/schedule-entries": makes(records.dayEntry),
  "PATCH /api/staff/schedule-entries/:id": changes(records.dayEntry),
  "DELETE /api/staff/schedule-entries/:id": changes(records.dayEntry),
  "POST /api/staff/inventory": makes(records.stockItem),
  "PATCH /api/staff/inventory/:id": changes(records.stockItem),
  "DELETE /api/staff/inventory/:id": changes(records.stockItem),
  "POST /api/staff/inventory/usage": makes(records.stockUse),
  "PATCH /api/staff/inventory/usage/:id": changes(records.stockUse),

  // Settings
  "PUT /api/staff/billing-settings": records.discountCap,
  "PATCH /api/staff/tooth-numbering": records.toothNumbering,
  "PATCH /api/staff/booking-mode": records.bookingMode,
  "POST /api/staff/booking-availability": changes(records.bookingHours, "id = :clinicId"),
  "PATCH /api/staff/rx-brand": records.letterhead,
  "POST /api/staff/invoice-template": records.invoiceTemplate,
  "DELETE /api/staff/invoice-template": records.invoiceTemplate,
  "POST /api/staff/clinic-logo": null,
  "PUT /api/staff/clinic-logo": records.logo,
  "DELETE /api/staff/clinic-logo": records.logo,

  // The website
  [`PATCH ${CONTENT}/brand`]: changes(records.brand, "recordId = :clinicId"),
  [`PUT ${CONTENT}/brand-draft`]: null,
  [`DELETE ${CONTENT}/brand-draft`]: null,
  [`POST ${CONTENT}/brand-publish`]: "own",
  [`POST ${CONTENT}/media/sign-upload`]: null,
  [`POST ${CONTENT}/services`]: makes(records.service),
  [`PATCH ${CONTENT}/services/:id`]: changes(records.service),
  [`POST ${CONTENT}/services/:id/images`]: changes(records.pictures, "serviceId = :id"),
  [`PATCH ${CONTENT}/services/:id/images`]: changes(records.pictures, "serviceId = :id"),
  [`POST ${CONTENT}/posts`]: makes(records.post),
  [`PATCH ${CONTENT}/posts/:id`]: changes(records.post),
  [`POST ${CONTENT}/posts/:id/images`]: changes(records.pictures, "postId = :id"),
  [`PATCH ${CONTENT}/posts/:id/images`]: changes(records.pictures, "postId = :id"),
  [`POST ${CONTENT}/team`]: makes(records.teamMember),
  [`PATCH ${CONTENT}/team/:id`]: changes(records.teamMember),
  [`POST ${CONTENT}/team/:teamId/comments`]: makes(records.opinion),
  [`PATCH ${CONTENT}/team/:teamId/comments/:id`]: changes(records.opinion),
  [`POST ${CONTENT}/results`]: makes(records.siteCase),
  [`PATCH ${CONTENT}/results/:id`]: changes(records.siteCase),
  [`POST ${CONTENT}/revisions/revert`]: makes(records.siteVersion),

  // Backups
  "POST /api/staff/exports": "own",
  "POST /api/staff/exports/:id/resolve": null,
  "POST /api/staff/import/v4-stage": null,
  "PUT /api/staff/import/v4-stage": null,
  "POST /api/staff/import/v4": "own",
  "POST /api/staff/import/dry-run": null,
  "POST /api/staff/import/commit": null,

  // The platform's operator has a trail of their own.
  "POST /api/staff/superadmin/switch": null,
  "POST /api/staff/superadmin/exit": null,
  "POST /api/staff/superadmin/enter-portal": null,
  "POST /api/staff/superadmin/theme": null,
};
