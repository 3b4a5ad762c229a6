// The answers of the analytics reads.
import type { MxItem, Payment } from "./billing.ts";
import type { StorageUsage } from "./media.ts";
import type { DayKey, Id, Iso, StaffMember } from "./session.ts";

export type AnalyticsBundle = {
  /** Everybody at work, and the former colleagues who have figures in the period. `wasDentist`: and is at reception now. */
  staff: (StaffMember & { hasLeft?: true; wasDentist?: true })[];
  analytics: AnalyticsReport;
  storage: StorageUsage;
};

export const MISSED_STATUSES = ["no_show", "canceled"] as const;

/** Revenue and amounts in thousands of dinars, percentages with one decimal. */
export type AnalyticsReport = {
  currency: "IQD";
  /** "months" when months were chosen. */
  range: string;
  selectedMonths?: string[] | null;
  /** One for each month of the period. */
  points: { key: string; label: string; labelAr: string; revenue: number }[];
  dailyPoints: { key: DayKey; revenue: number; seg?: number }[];
  kpis: Record<
    "websiteBookings" | "mrr" | "arr" | "revenue",
    { value: number; deltaPct: number; spark: number[] }
  >;
  /** Largest first. */
  byProcedure: Share[];
  byChief: Share[];
  procOptions: { name: string; kind: MxItem["kind"] }[];
  chiefOptions: string[];
  selectedProcDrug: string;
  selectedChief: string;
  activeFilter: "procdrug" | "chief" | "none";
  bySource: { key: "website" | "reception" | "phone"; color: string; count: number; pct: number }[];
  bookingsTotal: number;
  websiteShare: number;
  misses: {
    id: Id;
    name: string;
    nameAr: string;
    mobilePhone: string;
    slotStart: Iso;
    status: (typeof MISSED_STATUSES)[number];
    patientId: Id | null;
    scamRisk: boolean;
    missCount: number;
    serviceId: Id | null;
    assignedClinicianId: Id | null;
    chiefComplaint: string;
    resolved: boolean;
  }[];
};

export type Share = {
  key: string;
  label: string;
  labelAr: string;
  color: string;
  amount: number;
  pct: number;
  active: boolean;
};

/** One patient's account: whole dinars, newest first. */
export type PatientBillingLedger = {
  /** Of all their invoices, also those that the filters leave out. */
  overallTotals: { totalChargedIqd: number; totalPaidIqd: number; outstandingIqd: number };
  charges: {
    id: Id;
    createdAt: Iso;
    grossIqd: number;
    paidIqd: number;
    /** Negative when overpaid. */
    balanceIqd: number;
    items: {
      id: Id;
      /** The last two take their amount off the charge. */
      kind: "drug" | "service" | "discount" | "write_off";
      description: string;
      descriptionAr: string;
      qty: number;
      /** Never below 0. */
      lineTotalIqd: number;
    }[];
  }[];
  payments: {
    id: Id;
    recordedAt: Iso;
    direction: Payment["kind"];
    method: Payment["method"];
    /** Always positive. */
    amountIqd: number;
  }[];
  /** Whether they ever paid anything, also if all of it was refunded. Earlier versions of the platform don't say. */
  hasPaid?: boolean;
};

/** What one treatment or drug has brought in. `kind` and `catalogId` together identify it. */
export type BillingItemAggregate = {
  kind: "drug" | "service";
  catalogId: string;
  name: string;
  nameAr: string;
  revenueIqd: number;
  volume: number;
  avgPriceIqd: number;
  /** How many invoices it is on. */
  chargeCount: number;
};
