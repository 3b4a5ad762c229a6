// The answer of the analytics reads.
import type { DayKey, Id, Iso } from "./session.ts";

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
  procOptions: { name: string; kind: "procedure" | "drug" }[];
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
    status: "no_show" | "canceled";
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
