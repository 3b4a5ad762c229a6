// What patients see and use.
import type { Reservation } from "./bookings.ts";
import type { Advice, Regimen } from "./chart.ts";
import type { MediaItem, ProgressAlbum, ProgressImage } from "./media.ts";
import type { NoticeKind } from "./messages.ts";
import type { DayKey, Id, Iso } from "./session.ts";

export const PORTAL_USER_STATUSES = ["active", "suspended"] as const;

export type PortalUser = {
  id: Id;
  patientId: Id;
  username: string;
  status: (typeof PORTAL_USER_STATUSES)[number];
  /** Only staff are told: a restore has found two phone numbers of the patient, and suspended the access for that reason. */
  isNumberUnsure?: boolean;
};

/** The answer of issuing portal access: patients sign in with username and registered phone. */
export type PortalCredentials = { user: PortalUser };

/** The signed-in patient. */
export type PatientHeader = { displayNameAr: string; displayNameEn: string };

/** A booking that a patient has just made; `ref` is the reference that they are shown. */
export type PortalBooking = {
  id: Id;
  ref: string;
  dateKey: DayKey;
  time: string;
  /** "booked": the clinic takes bookings without looking at them first. */
  status?: Reservation["status"];
};

/** What patients can do with a visit. */
export const VISIT_CHANGES = ["cancel", "reschedule"] as const;
export type VisitChange = (typeof VISIT_CHANGES)[number];

export type PortalVisit = {
  id: Id;
  dateKey: DayKey;
  /** "9:30", or empty. */
  time: string;
  titleAr: string;
  titleEn: string;
  withAr: string;
  withEn: string;
  status: "requested" | "booked" | "arrived" | "canceled";
  /** "called_off": the clinic canceled a visit that it had confirmed. */
  kind?: "requested" | "called_off" | null;
  slotMinutes: number | null;
  declineReason: string | null;
  ref?: string | null;
  /** Only where it was booked in this patient's portal: what they wrote then. */
  note?: string | null;
  /** The same for the name of somebody else that staff have written on it since. */
  forAr?: string;
  forEn?: string;
};

export const SITE_PALETTES = ["emerald", "sapphire", "plum", "graphite", "pearl"] as const;
export type Palette = (typeof SITE_PALETTES)[number];

export type BrandGrade = {
  /** "#1a2b3c". */
  seed?: string | null;
  lab?: {
    /** 0 to 360; all others 0 to 100. */
    hue: number;
    richness: number;
    depth: number;
    warmth: number;
    contrast: number;
    finish: number;
  };
};

export type ClinicBrand = {
  nameAr: string;
  nameEn: string;
  initials: string;
  palette: Palette | null;
  brandGrade: BrandGrade | null;
  enDisabled?: boolean | null;
  phone: string;
  /** As in `Clinic`. */
  timezone?: string | null;
};

/** What the clinic tells a patient. */
export type PatientAlert = {
  id: Id;
  kind: NoticeKind | "system";
  subject?: "booking_approved" | "booking_declined" | "booking_moved" | "booking_canceled" | null;
  body: string;
  bodyAr: string;
  createdAt: Iso;
  readAt: Iso | null;
};

/** The free and taken starts of one day of the public slot search. */
export type SlotDay = { key: string; quarters: { t: string; taken: boolean }[] };

export type OfferedService = { id: Id; nameAr: string; nameEn: string; mins: number };

/** A member of the public team. One who is bookable and has no list offers every service. */
export type SiteColleague = {
  id: Id;
  nameAr: string;
  nameEn: string;
  bookable: boolean;
  serviceIds?: Id[];
};

export type SharedPlan = { planAr: string; planEn: string; nextAr: string; nextEn: string };

/** The album whose id is "media" holds the shared photos of the file; the others are progress series. */
export type SharedAlbum = Pick<ProgressAlbum, "id" | "title" | "titleAr">;

/** In order of capture, only with the marks that are shared. */
export type SharedImage = Omit<ProgressImage, "albumId" | "sortOrder" | "sharedToPatient">;

/** A document that the clinic shares; `url` is the file itself. */
export type SharedReport = Pick<
  MediaItem,
  "id" | "type" | "contentType" | "caption" | "captionAr" | "createdAt" | "bytes"
> & { url: string };

/** Advice as the patient reads it. */
export type SharedAdvice = Pick<Advice, "id" | "kind" | "titleAr" | "bodyAr"> & {
  titleEn: string;
  bodyEn: string;
};

/** An active prescription line as the patient reads it. */
export type SharedRegimen = Pick<
  Regimen,
  | "id"
  | "drugName"
  | "drugNameAr"
  | "strength"
  | "form"
  | "doseQty"
  | "frequency"
  | "frequencyText"
  | "prn"
  | "timing"
  | "route"
  | "duration"
  | "instructionsAr"
  | "since"
> & { instructionsEn: string };

/** Whether the patient sees it. */
export type Visible = { visible: boolean };

export type PatientViewSection = "gallery" | "advice" | "regimens" | "reports" | "upcoming" | "plan";

/** What the patient's portal shows, for staff: with what is hidden from the patient, marked as such. */
export type PatientView = {
  /** Whether whoever asks may show things to the patient and hide them. */
  canEdit: boolean;
  /** Some sections could not be read, and are incomplete. */
  partial: boolean;
  partialSections: PatientViewSection[];
  /** How much the patient sees. */
  counts: { advice: number; gallery: number; reports: number; regimens: number };
  sections: {
    upcoming: (Pick<PortalVisit, "id" | "dateKey" | "time" | "status" | "kind" | "titleAr"> & {
      title: string;
    })[];
    plan?: SharedPlan | null;
    advice: (Pick<Advice, "id" | "title" | "titleAr" | "body" | "bodyAr"> & Visible)[];
    regimens: (SharedRegimen & Pick<Regimen, "status"> & Visible)[];
    gallery: PatientViewImage[];
    reports: (Pick<SharedReport, "id" | "type" | "caption" | "captionAr"> & Visible)[];
  };
};

/** In the album "media" lie the photos of the file, in the others progress series. Only shared marks are on them. */
export type PatientViewImage = Pick<SharedImage, "id" | "caption" | "captionAr" | "annotations"> &
  Visible & { albumId: Id; albumTitle: string; albumTitleAr: string; src: string };
