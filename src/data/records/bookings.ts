// The appointment book.
import type { Patient, Visit } from "./patients.ts";
import type { DayKey, Id, Iso } from "./session.ts";

export type Reservation = {
  id: Id;
  /** Null until it is linked to a patient's file. */
  patientId: Id | null;
  name: string;
  nameAr: string;
  mobilePhone: string;
  sex: "female" | "male";
  chiefComplaint: string;
  /** In the words of the person who booked. */
  note?: string | null;
  /** Length in words. */
  duration: string;
  slotStart: Iso;
  slotMinutes: number;
  /** Clinic day of `slotStart`. */
  dayKey?: DayKey | null;
  assignedClinicianId: Id | null;
  /** In the clinic's pool: any clinician may take it. */
  shared: boolean;
  serviceId: Id | null;
  visitIntent: "new_patient" | "follow_up" | "new_category";
  status: "requested" | "booked" | "arrived" | "completed" | "canceled" | "no_show";
  channel?: "website" | null;
  /** When staff reviewed it. One from the web site waits for them until then. */
  confirmedAt: Iso | null;
  /** The reference that was given to the person who booked. */
  bookingRef?: string | null;
  groupId?: Id | null;
  /** Place within a family that was booked together, from 1. */
  groupSeq?: number | null;
  /** The earlier booking that this one makes up for. */
  rebookedFromId: Id | null;
  rebookedFromSlot: Iso | null;
  /** Where it stood before it was last moved. */
  prevSlotStart?: Iso | null;
  rescheduledAt?: Iso | null;
  canceledAt?: Iso | null;
  canceledReason?: string | null;
};

export type ArrivalResult = {
  reservation: Reservation;
  /** Null when no file matches the booking. */
  patient: Patient | null;
  visit: Visit | null;
  /** The arrival was recorded on this device and waits for the network. */
  queued?: true;
};

export type BookingHours = {
  days: Record<"sun" | "mon" | "tue" | "wed" | "thu" | "fri" | "sat", { open: string; close: string } | null>;
  /** Stands in the clinic's own hours, not in those of one clinician. */
  slotMinutes?: 15 | 30 | 60 | null;
  [other: string]: unknown;
};
