// What the platform's operator sees of the clinics, and what they did there.
import type { BrandGrade, Palette } from "./portal.ts";
import type { Id, Iso, Role } from "./session.ts";

/** The colours of a clinic's public site, and where "Powered by" in its footer leads. */
export type SiteTheme = {
  palette: Palette | null;
  /** Null: the palette's own colours. */
  brandGrade: BrandGrade | null;
  /** Null: the platform's own address. */
  korvaleUrl: string | null;
};

export type ClinicSummary = SiteTheme & {
  id: Id;
  name: string;
  nameAr: string;
  city: string;
  cityAr: string;
  staffCount: number;
  patientSeatCount: number;
};

export type StaffSeat = {
  id: Id;
  name: string;
  nameAr: string;
  role: Role;
  /** The clinic's owner. */
  isSuperAdmin: boolean;
  /** False: nobody can sign in for this seat. */
  linked: boolean;
};

/** A patient who can sign in to the portal. */
export type PatientSeat = { portalUserId: Id; name: string; nameAr: string; username: string };

export type ClinicSeats = { staff: StaffSeat[]; patients: PatientSeat[] };

export const SWITCH_ROLES = ["clinician", "receptionist", "sub_admin", "patient"] as const;
/** As whom the operator enters a clinic. "sub_admin" is its owner. */
export type SwitchRole = (typeof SWITCH_ROLES)[number];

export const SWITCH_MINUTES = [30, 60, 120] as const;
export type SwitchMinutes = (typeof SWITCH_MINUTES)[number];

export type OperatorAuditEntry = {
  /** "switch", "exit" or "brand_grade". There may be others that this version doesn't know. */
  action: string;
  clinicId: Id;
  /** As whom they entered the clinic. */
  role?: string | null;
  at: Iso;
  detail?: {
    /** Of whom the operator took the seat. */
    seatName?: string;
    seatNameAr?: string;
    after?: Partial<Pick<SiteTheme, "palette" | "brandGrade">>;
  } | null;
};
