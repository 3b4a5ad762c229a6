// The report of the messages that patients got about their bookings.
import type { DayKey, StaffMember } from "./session.ts";

/** Up to today. Weeks begin on Saturday. */
export const USAGE_PERIODS = ["day", "week", "month", "year", "all"] as const;
export type UsagePeriod = (typeof USAGE_PERIODS)[number];

/** Sent, delivered and read are stages: each one counts those that got further, too. */
export type MessageCounts = {
  attempted: number;
  sent: number;
  delivered: number;
  read: number;
  failed: number;
};

export type DentistUsage = Pick<
  StaffMember,
  "id" | "fullName" | "fullNameAr" | "specialty" | "specialtyAr"
> & {
  avatar: string;
} & MessageCounts;

export type WhatsAppUsage = {
  dentists: DentistUsage[];
  totals: MessageCounts;
  /** Of bookings without a dentist. */
  unattributed: MessageCounts;
  /** Some messages were not counted. */
  truncated: boolean;
  timezone: string;
  /** Empty when the period has no first day. */
  fromDayKey: DayKey | "";
  toDayKey: DayKey | "";
};
