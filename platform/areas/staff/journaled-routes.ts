// What the activity log tells of each route by which staff can write. A new route needs a row here:
//
// - a record of `journaled-records.ts`, if it changes or removes one, and with `makes` if it adds one;
// - "own", if its own code always writes the entry;
// - null, if the owner never looks for it in the log: alerts, messages, private notes, uploads, drafts, devices, and all that
//   only reads or works something out.
//
// A request that changes nothing has no entry, whatever stands here, and neither has one whose own code has written its own.
import type { Activity } from "./activity.ts";
import type { Journaled } from "./journaled-records.ts";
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

/** For a route that adds a record, which is then the table's newest. */
const makes = (record: Journaled): Journaled => ({
  ...record,
  where: `rowid = (select max(rowid) from ${record.table})`,
  changed: undefined,
  removed: undefined,
});

const CONTENT = "/api/staff/site-content";

export const journaledRoutes: Record<string, Journaled | "own" | null> = {
  // The team
  "PATCH /api/staff/staff/:id": records.seat,
  "POST /api/staff/seats": "own",
  "POST /api/staff/seats/:id/invite": "own",
  "PATCH /api/staff/seats/:id": "own",
  "POST /api/staff/seats/:id/reset-credential": "own",
  "POST /api/staff/content-admins": "own",
  "POST /api/staff/account/delete": "own",
  "POST /api/staff/password-requests": makes(records.passwordRequest),
  "POST /api/staff/password-requests/:id": records.passwordDecision,
  "POST /api/staff/avatar": null,
  "PUT /api/staff/avatar": null,
  "DELETE /api/staff/avatar": records.ownPhoto,
  "POST /api/staff/consent": records.terms,
  "POST /api/staff/activity/:id/undo": "own",

  // Patients
  "POST /api/staff/patients": "own",
  "PATCH /api/staff/patients/:id": records.patient,
  "PATCH /api/staff/patients/:id/baseline": records.examination,
  "POST /api/staff/baselines/intake": "own",
  "POST /api/staff/patients/:id/visits": makes(records.visit),
  "PATCH /api/staff/visits/:id": records.visit,
  "DELETE /api/staff/visits/:id": "own",
  "POST /api/staff/patients/:id/plan-steps": makes(records.planStep),
  "POST /api/staff/patients/:id/plan-steps/advance": records.wholePlan,
  "PATCH /api/staff/plan-steps/:id": records.planStep,
  "DELETE /api/staff/plan-steps/:id": records.planStep,
  "PUT /api/staff/patients/:id/teeth/:tooth": records.tooth,
  "DELETE /api/staff/patients/:id/teeth/:tooth": records.tooth,
  "POST /api/staff/patients/:id/annotations": makes(records.note),
  "PATCH /api/staff/annotations/:id": records.note,
  "DELETE /api/staff/annotations/:id": records.note,
  "POST /api/staff/annotations/:id/dismiss": records.note,
  "DELETE /api/staff/annotations/:id/dismiss": null,
  "PATCH /api/staff/highlights/:id": records.highlight,
  "POST /api/staff/highlights/:id/dismiss": records.highlight,
  "POST /api/staff/advice": makes(records.advice),
  "PATCH /api/staff/advice/:id": records.advice,
  "POST /api/staff/regimens": makes(records.drug),
  "PATCH /api/staff/regimens/:id": records.drug,
  "POST /api/staff/patients/:id/profile-docx": null,
  "POST /api/staff/patient-filters": makes(records.patientFilter),
  "PATCH /api/staff/patient-filters/:id": records.patientFilter,
  "DELETE /api/staff/patient-filters/:id": records.patientFilter,
  "POST /api/staff/patient-filters/reorder": records.orderOfFilters,
  "PUT /api/staff/patient-filter-sections": records.filterSections,
  "POST /api/staff/section-labels": makes(records.examinationField),
  "PATCH /api/staff/section-labels/:id": records.examinationField,
  "DELETE /api/staff/section-labels/:id": records.examinationField,

  // Their photos and files
  "POST /api/staff/media/sign-upload": null,
  "POST /api/staff/media": null,
  "PATCH /api/staff/media/:id": records.file,
  "DELETE /api/staff/media/:id": records.file,
  "POST /api/staff/patients/:id/media": null,
  "POST /api/staff/patients/:id/media/reorder": records.orderOfFiles,
  "POST /api/staff/media/:id/annotations": makes(records.drawing),
  "PATCH /api/staff/media-annotations/:id": records.drawing,
  "DELETE /api/staff/media-annotations/:id": records.drawing,
  // Part of an upload, once for each photo.
  "POST /api/staff/progress-images": null,
  "PATCH /api/staff/progress-images/:id": records.seriesPhoto,
  "DELETE /api/staff/progress-images/:id": records.seriesPhoto,
  "POST /api/staff/albums/:id/reorder": records.orderOfSeries,

  // Their app, and messages to them and to colleagues
  "POST /api/staff/patients/:id/portal": records.account,
  "POST /api/staff/patients/:id/portal/reset": records.account,
  "PATCH /api/staff/patients/:id/portal": records.account,
  "POST /api/staff/username-requests/:id/resolve": records.usernameRequest,
  "POST /api/staff/comms": null,
  "PATCH /api/staff/comms/:id": null,
  "POST /api/staff/notify-patients": null,
  "POST /api/staff/patients/:id/queries/answer": null,
  "PATCH /api/staff/queries/:id": null,
  "PATCH /api/staff/notifications/:id": null,
  "POST /api/staff/notifications/:id/clear": null,
  "POST /api/staff/push/register": null,
  "PATCH /api/staff/push/register": null,

  // Billing
  "POST /api/staff/visits/:id/mx": makes(records.invoiceLine),
  "PATCH /api/staff/mx/:id": records.invoiceLine,
  "DELETE /api/staff/mx/:id": records.invoiceLine,
  "POST /api/staff/patients/:id/invoices/:visitId/payments": "own",
  "DELETE /api/staff/patients/:id/invoices/:visitId/payments": "own",
  "POST /api/staff/patients/:id/invoices/:visitId/pdf": null,
  "POST /api/staff/patients/:id/invoices/:visitId/docx": null,
  "POST /api/staff/billable-items": makes(records.priceListItem),
  "PATCH /api/staff/billable-items/:id": records.priceListItem,
  "DELETE /api/staff/billable-items/:id": records.priceListItem,

  // Bookings
  "POST /api/staff/reservations": makes(records.booking),
  "PATCH /api/staff/reservations/:id": records.booking,
  "POST /api/staff/reservations/:id/arrive": { ...records.booking, changed: "reservation.arrive" },
  "POST /api/staff/reservations/:id/unarrive": { ...records.booking, changed: "undo.reservation.arrive" },
  "POST /api/staff/reservations/:id/link-chart": { ...records.booking, changed: "booking.link" },
  "POST /api/staff/reservations/:id/approve": "own",
  "POST /api/staff/reservations/:id/decline": "own",
  "POST /api/staff/reservations/:id/accept": "own",
  "POST /api/staff/reservations/:id/reschedule": "own",
  "POST /api/staff/reservations/:id/reassign": records.booking,
  "POST /api/staff/reservations/:id/contact": records.booking,
  "POST /api/staff/reservations/:id/no-show": "own",

  // The clinic's day and its stock
  "POST /api/staff/clinic-rooms": makes(records.room),
  "PATCH /api/staff/clinic-rooms/:id": records.room,
  "DELETE /api/staff/clinic-rooms/:id": records.room,
  "POST /api/staff/schedule-entries": makes(records.dayEntry),
  "PATCH /api/staff/schedule-entries/:id": records.dayEntry,
  "DELETE /api/staff/schedule-entries/:id": records.dayEntry,
  "POST /api/staff/inventory": makes(records.stockItem),
  "PATCH /api/staff/inventory/:id": records.stockItem,
  "DELETE /api/staff/inventory/:id": records.stockItem,
  "POST /api/staff/inventory/usage": makes(records.stockUse),
  "PATCH /api/staff/inventory/usage/:id": records.stockUse,

  // Settings
  "PUT /api/staff/billing-settings": records.discountCap,
  "PATCH /api/staff/tooth-numbering": records.toothNumbering,
  "PATCH /api/staff/booking-mode": records.bookingMode,
  "POST /api/staff/booking-availability": records.bookingHours,
  "PATCH /api/staff/rx-brand": records.letterhead,
  "POST /api/staff/invoice-template": records.invoiceTemplate,
  "DELETE /api/staff/invoice-template": records.invoiceTemplate,
  "POST /api/staff/clinic-logo": null,
  "PUT /api/staff/clinic-logo": records.logo,
  "DELETE /api/staff/clinic-logo": records.logo,

  // The website
  [`PATCH ${CONTENT}/brand`]: records.brand,
  [`PUT ${CONTENT}/brand-draft`]: null,
  [`DELETE ${CONTENT}/brand-draft`]: null,
  [`POST ${CONTENT}/brand-publish`]: "own",
  [`POST ${CONTENT}/media/sign-upload`]: null,
  [`POST ${CONTENT}/services`]: makes(records.service),
  [`PATCH ${CONTENT}/services/:id`]: records.service,
  [`POST ${CONTENT}/services/:id/images`]: records.pictures,
  [`PATCH ${CONTENT}/services/:id/images`]: records.pictures,
  [`POST ${CONTENT}/posts`]: makes(records.post),
  [`PATCH ${CONTENT}/posts/:id`]: records.post,
  [`POST ${CONTENT}/posts/:id/images`]: records.pictures,
  [`PATCH ${CONTENT}/posts/:id/images`]: records.pictures,
  [`POST ${CONTENT}/team`]: makes(records.teamMember),
  [`PATCH ${CONTENT}/team/:id`]: records.teamMember,
  [`POST ${CONTENT}/team/:teamId/comments`]: makes(records.opinion),
  [`PATCH ${CONTENT}/team/:teamId/comments/:id`]: records.opinion,
  [`POST ${CONTENT}/results`]: makes(records.siteCase),
  [`PATCH ${CONTENT}/results/:id`]: records.siteCase,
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
