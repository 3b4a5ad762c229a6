// The records that staff write, as the activity log tells of them: what became of a record, and which of its columns are
// short enough to say how they were before.
import { DEFAULT_DISCOUNT_CAP } from "../../../src/data/records/billing.ts";
import type { ActivityField } from "../../../src/data/tables/activity-words.ts";
import { normalizeWebsiteBookingMode } from "../../../src/data/tables/reservation-status.ts";
import { DEFAULT_TOOTH_NUMBERING } from "../../../src/data/tables/tooth-numberings.ts";
import type { Activity } from "./activity.ts";

export type Row = Record<string, unknown>;

type Action = Activity["action"];

/** Some actions follow from how the record is now, or was. */
type Told = Action | ((now: Row, before: Row) => Action);

export type Journaled = {
  table: string;
  /** What is compared, where it isn't the whole row. The log tells of no record as long as its `isPrivate` is true. */
  columns?: string;
  /** Finds the row, where that isn't `id = :id`. Knows the ids in the route's path, `:clinicId` and `:seatId`. */
  where?: string;
  /** Its kind and its id in the log. */
  entityType: string;
  idColumn?: string;
  /** Columns with what people call it, in English and in Arabic. */
  names?: readonly [string, string];
  /** Another name means that something else was chosen. So after a change the log tells the new one. */
  isChosen?: true;
  /** Column that says how many, as the record is after the write. */
  count?: string;
  /** Columns whose values the log tells, by their names there. */
  tells?: Partial<Record<ActivityField, string>>;
  made?: Told;
  changed?: Told;
  /** Only its place in the list was changed. */
  moved?: Told;
  removed?: Told;
};

export const sqlOf = ({ table, columns = "*", where = "id = :id" }: Journaled): string =>
  `select ${columns} from ${table} where ${where}`;

const anyway = (action: Action) => ({ made: action, changed: action, removed: action });

/** `what` is how the three actions begin. */
const each = <What extends string>(what: What) =>
  ({ made: `${what}create`, changed: `${what}edit`, removed: `${what}delete` }) as const;

const NAMES = ["name", "nameAr"] as const;
const SITE_NAMES = ["nameEn", "nameAr"] as const;
const TITLES = ["titleEn", "titleAr"] as const;

// Patients

export const patient: Journaled = {
  table: "patients",
  entityType: "patient",
  tells: {
    full_name: "fullName",
    full_name_ar: "fullNameAr",
    mobile_phone: "mobilePhone",
    age: "age",
    sex: "sex",
    category: "dentalConditionCategory",
    category_ar: "dentalConditionCategoryAr",
    first_arrival: "firstArrivedAt",
  },
  changed: "patient.edit",
};

/** The history texts beside it have entries of their own. */
export const examination: Journaled = {
  table: "baselines",
  // One row, whether there is a history sheet or not.
  columns: ":id as patientId, max(specialty), max(specialtyOn)",
  where: "patientId = :id",
  entityType: "examination",
  idColumn: "patientId",
  changed: "patient.examination_change",
};

export const tooth: Journaled = {
  table: "teeth",
  columns: "patientId, status, condition, procedureStatus, surfaces, note",
  where: "patientId = :id and tooth = :tooth",
  entityType: "tooth_chart",
  idColumn: "patientId",
  ...anyway("patient.teeth_change"),
};

export const planStep: Journaled = {
  table: "planSteps",
  entityType: "treatment_plan",
  idColumn: "patientId",
  ...anyway("patient.plan_change"),
};

export const wholePlan: Journaled = {
  ...planStep,
  columns: ":id as patientId, group_concat(stage || id order by id)",
  where: "patientId = :id and archivedAt is null",
};

export const note: Journaled = {
  table: "notes",
  columns: "*, visibility = 'private' and not forReception and sharedWith = '[]' as isPrivate",
  entityType: "note",
  made: "patient.note_create",
  changed: (now, before) => {
    if (now.isPrivate) return "patient.note_hide";
    return before.isPrivate ? "patient.note_create" : "patient.note_edit";
  },
  removed: "patient.note_delete",
};

export const highlight: Journaled = {
  ...note,
  table: "highlights",
  columns: "*, visibility = 'private' as isPrivate",
  entityType: "highlight",
};

const shown = { shared_to_patient: "sharedToPatient" } as const;

export const advice: Journaled = {
  table: "advice",
  entityType: "advice",
  tells: { shared_to_patient: "shareToPatient" },
  ...each("patient.advice_"),
};

export const drug: Journaled = {
  table: "regimens",
  entityType: "prescription",
  names: ["drugName", "drugNameAr"],
  tells: {
    drug_name: "drugName",
    strength: "strength",
    dose: "doseQty",
    duration: "duration",
    drug_status: "status",
    shared_to_patient: "shareToPatient",
  },
  made: "patient.drug_add",
  changed: "patient.drug_edit",
  removed: "patient.drug_remove",
};

export const file: Journaled = {
  table: "media",
  entityType: "patient_file",
  names: ["caption", "captionAr"],
  tells: shown,
  changed: "patient.file_edit",
  removed: ({ type, lane }) => {
    if (type === "video") return "patient.video_delete";
    if (type === "pdf") return "patient.document_delete";
    return type === "image" && lane !== "diagnostic" ? "patient.photo_delete" : "patient.xray_delete";
  },
};

export const orderOfFiles: Journaled = {
  table: "media",
  columns: ":id as patientId, group_concat(id order by sortOrder)",
  where: "patientId = :id and archivedAt is null",
  entityType: "patient",
  idColumn: "patientId",
  changed: "patient.files_order",
};

export const drawing: Journaled = {
  table: "mediaMarks",
  entityType: "patient_file",
  idColumn: "mediaId",
  tells: shown,
  made: "patient.drawing_add",
  changed: "patient.drawing_edit",
  removed: "patient.drawing_delete",
};

export const seriesPhoto: Journaled = {
  table: "progressImages",
  entityType: "patient_file",
  idColumn: "mediaId",
  tells: shown,
  changed: "patient.series_edit",
  removed: "patient.series_remove",
};

export const orderOfSeries: Journaled = {
  table: "progressImages",
  columns: "(select patientId from albums where id = :id) as patientId, group_concat(id order by sortOrder)",
  where: "albumId = :id and archivedAt is null",
  entityType: "patient",
  idColumn: "patientId",
  changed: "patient.series_order",
};

/** Patients sign in to their app with it. */
export const account: Journaled = {
  table: "portalUsers",
  columns: "*, (select count(*) from portalSessions where portalUserId = portalUsers.id) as sessions",
  where: "patientId = :id",
  entityType: "portal_account",
  made: "patient.app_open",
  changed: ({ status }) => (status === "suspended" ? "patient.app_suspend" : "patient.app_renew"),
};

export const usernameRequest: Journaled = {
  table: "usernameRequests",
  entityType: "username_request",
  changed: "patient.username_request_close",
};

export const patientFilter: Journaled = {
  table: "patientFilters",
  entityType: "patient_filter",
  names: ["label", "label"],
  ...each("patient.filter_"),
};

export const orderOfFilters: Journaled = {
  table: "patientFilters",
  columns: ":clinicId as clinicId, group_concat(id order by sortOrder)",
  where: "clinicId = :clinicId and archivedAt is null",
  entityType: "clinic_settings",
  idColumn: "clinicId",
  changed: "patient.filters_order",
};

export const examinationField: Journaled = {
  table: "sectionLabels",
  entityType: "examination_field",
  names: ["label", "label"],
  ...each("patient.field_"),
};

export const visit: Journaled = {
  table: "visits",
  entityType: "visit",
  tells: { visit_date: "visitDate" },
  made: "visit.create",
  changed: "visit.edit",
};

// Billing

/** The log knows it by its invoice. A price that was changed or deleted has an entry of its own. */
export const invoiceLine: Journaled = {
  table: "mxItems",
  entityType: "patient_charge",
  idColumn: "visitId",
  made: "charge.create",
  changed: "charge.lines_change",
  removed: "charge.lines_change",
};

export const priceListItem: Journaled = {
  table: "billableItems",
  entityType: "price_list_item",
  names: NAMES,
  tells: { name: "name", name_ar: "nameAr", unit: "unit", price_iqd: "unitPriceIqd" },
  ...each("price_list."),
};

// The clinic's day

export const booking: Journaled = {
  table: "reservations",
  entityType: "reservation",
  names: ["bookingRef", "bookingRef"],
  made: "booking.create",
  changed: (now, before) => {
    if (now.status !== before.status) {
      if (now.status === "completed") return "reservation.complete";
      if (before.status === "completed" && now.status === "arrived") return "undo.reservation.complete";
    }
    return now.assignedClinicianId === before.assignedClinicianId ? "booking.edit" : "booking.reassign";
  },
};

export const room: Journaled = {
  table: "clinicRooms",
  entityType: "room",
  names: NAMES,
  tells: { name: "name", name_ar: "nameAr" },
  ...each("room."),
};

/** What an entry of the day is about. `person` and `thing` are the columns with its name. */
const reserved = (person: string, thing: string) => `case kind
    when 'room' then (select ${thing} from clinicRooms where id = roomId)
    when 'assistant' then (select ${person} from seats where id = staffId)
    else (select ${thing} from inventoryItems where id = itemId) end`;

export const dayEntry: Journaled = {
  table: "scheduleEntries",
  // Whoever isn't on the clinic's lists is typed as the subject.
  columns: `*, coalesce(${reserved("fullName", "name")}, subject) as reserved,
    ${reserved("fullNameAr", "nameAr")} as reservedAr`,
  entityType: "day_entry",
  names: ["reserved", "reservedAr"],
  isChosen: true,
  made: "room.day_add",
  changed: "room.day_edit",
  removed: "room.day_remove",
};

export const stockItem: Journaled = {
  table: "inventoryItems",
  entityType: "stock_item",
  names: NAMES,
  tells: { name: "name", name_ar: "nameAr", unit: "unit", quantity: "quantity" },
  ...each("stock."),
};

export const stockUse: Journaled = {
  table: "inventoryUsage",
  // Less is deducted than was reported if the stock had less. Where nothing was, such as of a device, it says what was used.
  columns: `*, (select nameAr from inventoryItems where id = itemId) as itemNameAr,
    coalesce(nullif(appliedUnits, 0), units) as counted`,
  entityType: "stock_use",
  names: ["itemName", "itemNameAr"],
  count: "counted",
  made: "stock.use_report",
  changed: ({ status, appliedUnits }) => {
    if (status !== "confirmed") return "stock.use_dismiss";
    return appliedUnits ? "stock.use_confirm" : "stock.use_note";
  },
};

// The team

export const seat: Journaled = { table: "seats", entityType: "staff_profile", changed: "staff.edit" };

export const ownPhoto: Journaled = {
  table: "staffPhotos",
  where: "seatId = :seatId",
  entityType: "staff_photo",
  idColumn: "seatId",
  removed: "staff.photo_delete",
};

export const passwordRequest: Journaled = {
  table: "passwordRequests",
  entityType: "password_request",
  made: "staff.password_request",
};

export const passwordDecision: Journaled = {
  table: "passwordRequests",
  entityType: "staff_profile",
  idColumn: "requesterStaffId",
  changed: ({ status }) => (status === "approved" ? "staff.password_approve" : "staff.password_reject"),
};

/** Of the person, not of the seat. */
export const terms: Journaled = {
  table: "staffConsents",
  columns: ":seatId as id, count(*)",
  where: "userId = (select userId from seats where id = :seatId)",
  entityType: "staff_consent",
  changed: "staff.terms_agree",
};

// The website

export const service: Journaled = {
  table: "siteServices",
  entityType: "site_service",
  names: SITE_NAMES,
  tells: { published: "siteVisible" },
  moved: "site.order_change",
  made: "service.create",
  changed: "service.content_change",
  removed: "service.delete",
};

const content = (
  table: string,
  what: "post" | "team" | "comment" | "result",
  names: Journaled["names"],
): Journaled => ({
  ...{ table, entityType: `site_${what}`, names },
  tells: { published: "published" },
  moved: "site.order_change",
  ...each(`site.${what}_`),
});

export const post = content("sitePosts", "post", TITLES);
export const teamMember = content("siteTeam", "team", SITE_NAMES);
export const opinion = content("siteComments", "comment", ["authorName", "authorName"]);
export const siteCase = content("siteResults", "result", TITLES);

export const pictures: Journaled = {
  table: "siteImages",
  columns: ":id as id, group_concat(mediaId || captionEn || captionAr || archived order by sortOrder)",
  where: "serviceId = :id or postId = :id",
  entityType: "site_pictures",
  changed: "site.pictures_change",
};

/** Every change of the website adds a version of what was changed. */
export const siteVersion: Journaled = {
  table: "siteRevisions",
  entityType: "site_version",
  idColumn: "recordId",
  names: NAMES,
  made: "site.version_revert",
};

export const brand: Journaled = {
  table: "siteRevisions",
  columns: ":clinicId as recordId, count(*)",
  where: "recordId = :clinicId",
  entityType: "site_brand",
  idColumn: "recordId",
  changed: "site.brand_edit",
};

// Settings

/** A value of the clinic. `tells` has paths in its JSON. */
const setting = (
  name: string,
  changed: Action,
  tells: Journaled["tells"] = {},
  unset: unknown = null,
): Journaled => {
  const told = Object.entries(tells).map(([field, path]) => `, value ->> '${path}' as ${field}`);
  return {
    table: `(select coalesce(max(value), '${JSON.stringify(unset)}') as value from clinicValues
      where clinicId = :clinicId and name = '${name}')`,
    columns: `:clinicId as clinicId, value${told.join("")}`,
    where: "true",
    entityType: "clinic_settings",
    idColumn: "clinicId",
    tells: Object.fromEntries(Object.keys(tells).map((field) => [field, field])),
    changed,
  };
};

export const discountCap = setting(
  "discountCapPct",
  "workspace.discount_cap",
  { discount_cap: "$" },
  DEFAULT_DISCOUNT_CAP,
);

export const toothNumbering = setting(
  "toothNumbering",
  "workspace.tooth_numbering",
  { tooth_numbering: "$" },
  DEFAULT_TOOTH_NUMBERING,
);

export const bookingMode = setting(
  "bookingMode",
  "workspace.booking_mode",
  { booking_mode: "$" },
  normalizeWebsiteBookingMode(null),
);

export const filterSections = setting("filterSections", "patient.filter_sections");

export const logo = setting("logo", "workspace.logo");

export const invoiceTemplate = setting("invoiceTemplate", "workspace.invoice_template", {
  invoice_template: "$.filename",
});

export const letterhead = setting("printHeader", "workspace.letterhead", {
  letterhead_name: "$.name",
  letterhead_name_ar: "$.nameAr",
  letterhead_address: "$.addressEn",
  letterhead_address_ar: "$.addressAr",
  letterhead_phone: "$.phone",
  letterhead_email: "$.email",
  letterhead_website: "$.website",
  letterhead_signature: "$.rxSignatureDefault",
  letterhead_next_visit: "$.rxNextVisitDefault",
});

/** Those of the clinic and of each dentist. */
export const bookingHours: Journaled = {
  table: "clinics",
  columns: `id, (select value from clinicValues where clinicId = :clinicId and name = 'bookingHours'),
    (select group_concat(availability order by id) from siteTeam where clinicId = :clinicId)`,
  where: "id = :clinicId",
  entityType: "clinic_settings",
  changed: "workspace.booking_hours",
};
