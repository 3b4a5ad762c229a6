// Who is signed in and where. The server makes these records; the app passes them through unchanged.

export type Id = string;
/** "2025-03-09T11:05:00.000Z": always UTC with milliseconds, so that times compare as text. */
export type Iso = string;
/** "2025-03-09": a day in the clinic's zone. */
export type DayKey = string;

export const ROLES = ["clinician", "receptionist"] as const;
export type Role = (typeof ROLES)[number];

export type StaffSession = {
  clinic: Clinic;
  /** The signed-in person, whatever the role. */
  clinician: StaffMember;
  role: Role;
  /** Owns the clinic. */
  isSuperAdmin: boolean;
  /** May edit the clinic's public site and its booking hours. */
  isContentAdmin: boolean;
  /** Like `isContentAdmin`, but appointed by the platform. */
  isStudioContentAdmin: boolean;
  /** The platform's operator; false while they work inside a clinic. */
  isPlatformSuper: boolean;
  /** The clinic's public site. Absolute or app-relative; readers use "/site" when it is missing, as in older copies. */
  siteUrl?: string | null;
  /**
   * Origin of the pages on which the clinic's patients sign in; null where they can't. Missing in older copies: then it is
   * that of the API.
   */
  portalUrl?: string | null;
  /** The pages are served on the clinic's own host. */
  hostIsTenant?: boolean | null;
  /** Booking link for a messaging service. */
  waLink?: string | null;
};

export type Clinic = {
  id: Id;
  name: string;
  nameAr: string;
  initial: string;
  initialAr: string;
  city: string;
  cityAr: string;
  /** IANA name; empty means "Asia/Baghdad". */
  timezone?: string | null;
};

export type StaffMember = {
  id: Id;
  fullName: string;
  fullNameAr: string;
  role: Role;
  specialty: string;
  specialtyAr: string;
  /** A CSS background for the person's initials badge. */
  avatar?: string | null;
};
