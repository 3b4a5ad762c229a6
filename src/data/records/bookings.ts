// The appointment book.
import type { Weekday } from "../tables/booking-hours.ts";
import type { Invoice } from "./billing.ts";
import type { Patient, Sex, Visit } from "./patients.ts";
import type { DayKey, Id, Iso } from "./session.ts";

export const VISIT_INTENTS = ["new_patient", "follow_up", "new_category"] as const;

/** In characters: why a visit was canceled or declined, and what patients write to the clinic when they book. */
export const LONGEST_REASON = 300;
export const LONGEST_BOOKING_NOTE = 500;

export type Reservation = {
  id: Id;
  /** Null until it is linked to a patient's file. */
  patientId: Id | null;
  name: string;
  nameAr: string;
  mobilePhone: string;
  sex: Sex;
  chiefComplaint: string;
  /** For a service that was chosen online, whose Arabic name is the complaint. */
  serviceNameEn?: string | null;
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
  visitIntent: (typeof VISIT_INTENTS)[number];
  status: "requested" | "booked" | "arrived" | "completed" | "canceled" | "no_show";
  channel?: "website" | null;
  /** When staff reviewed it. Until then a booking from the web site waits for them. */
  confirmedAt: Iso | null;
  /** The reference that was given to the person who booked. */
  bookingRef?: string | null;
  groupId?: Id | null;
  /** Place within a family that was booked together, from 1. */
  groupSeq?: number | null;
  /** The missed or canceled booking that this one replaces. */
  rebookedFromId: Id | null;
  rebookedFromSlot: Iso | null;
  /** Its start before it was last moved. */
  prevSlotStart?: Iso | null;
  rescheduledAt?: Iso | null;
  canceledAt?: Iso | null;
  canceledReason?: string | null;
  /** Where the patient would read why it is canceled. Missing where they wouldn't. */
  reasonGoesTo?: "portal" | "phone" | null;
  canceledByPatient?: boolean;
  /** Those on the patient's file, if the booking's name is written differently there: see `nameOfOtherFile`. */
  fileName?: string | null;
  fileNameAr?: string | null;
  /**
   * The patient who booked it, as long as staff haven't said whether it is for them: their words in `note`, or the complaint, may
   * name somebody else. Until then it has no file, and the name is theirs. Those who booked on the public site are only known once
   * they have arrived.
   */
  perhapsOf?: Id | null;
  /** Staff have said that the booking isn't for this patient. */
  refusedPatientId?: Id | null;
  /**
   * Where the platform has found the file by itself and nobody has come yet: the age of its patient, and since when it exists.
   * The booking may be of somebody with the same name.
   */
  foundFileAge?: number | null;
  foundFileSince?: Iso | null;
  /** Only in the answer to another person's name: the file in which the visit stays, because something was written in it. */
  visitStaysIn?: Id | null;
  /** Only in the answer to another dentist: whose the visit stays, because something was written or billed in it. */
  visitStaysWith?: Id;
  /** Only in the answer to a change that has taken this empty visit out of its patient's file. */
  archivedVisitId?: Id;
  /** The other bookings by which its time is taken. Missing when there are none, and where nobody needs to know. */
  clashes?: Clash[];
};

export type Clash = Pick<Reservation, "id" | "name" | "nameAr" | "slotStart" | "slotMinutes">;

/** To what staff set the status of a booking. "arrived" takes back a finished visit, and "booked" a no-show. */
export const STATUS_CHANGES = ["completed", "arrived", "canceled", "booked"] as const;
export type StatusChange = (typeof STATUS_CHANGES)[number];

export type ArrivalResult = {
  reservation: Reservation;
  /** Null when no file matches the booking. */
  patient: Patient | null;
  visit: Visit | null;
  /** The visit's: a dentist may have billed something before reception saw the patient arrive. */
  invoice?: Invoice | null;
  /** The arrival was recorded on this device and waits for the network. */
  queued?: true;
};

/** In minutes: how far apart the offered times are. */
export const SLOT_LENGTHS = [15, 30, 60] as const;
export type SlotLength = (typeof SLOT_LENGTHS)[number];

export type BookingHours = {
  days: Record<Weekday, { open: string; close: string } | null>;
  /** The hours that closed days had before. The platform keeps them. */
  lastOpen?: Partial<Record<Weekday, { open: string; close: string }>>;
  /** Only in the clinic's own hours, not in a clinician's. */
  slotMinutes?: SlotLength | null;
  [other: string]: unknown;
};

/** When the clinic and each of its doctors can be booked, as published on the web site. */
export type BookingAvailability = {
  bookingHours?: BookingHours | null;
  /** Hours in an older form, used while the clinic has no `bookingHours`. */
  legacy?: { openHour?: number; closeHour?: number; closedDows?: number[] } | null;
  coming?: ComingVisits;
  /** Missing in answers of an older platform. */
  comingAt?: ComingTimes;
  /** The doctors on the clinic's web site. */
  team?: {
    teamId: Id;
    nameAr: string;
    nameEn: string;
    tagAr?: string | null;
    /** Null follows the clinic's hours. */
    availability: BookingHours | null;
    /** Those of this doctor. */
    coming?: ComingVisits;
    comingAt?: ComingTimes;
  }[];
};

/** How many visits are booked from now on, by their weekday. */
export type ComingVisits = Record<Weekday, number>;

/** The same visits by their time, from "13:45" to "14:15" by the clinic's clocks. None ends after "24:00". */
export type ComingTimes = Record<Weekday, { from: string; to: string; visits: number }[]>;

/** The times at which a booking can start on one day, grouped by hour. */
export type StaffSlotGrid = {
  hours: SlotHour[];
  /** A clinician without a list offers every service. */
  providers?: { staffProfileId: Id; serviceIds?: Id[] | null }[];
  /** "doctor": these are the own hours of the clinician who was asked for. */
  teamFilter?: string | null;
  /** "closed": nothing can be booked on that day. "default": the clinic publishes no hours. */
  source?: string | null;
};

/** `time` is the full hour, "14:00". */
export type SlotHour = { key: string; time: string; taken?: boolean; quarters: SlotStart[] };

export type SlotStart = {
  /** "14:15" */
  t: string;
  /** It cannot be booked for the asked length. */
  taken: boolean;
  /** Somebody has asked for it on the web site; it can still be booked. */
  requested?: boolean;
  /** Outside the published hours. */
  outside?: boolean;
};
