// For tests of the chart's cards: a patient of whom nothing is known yet, and a card on their chart.
import type { ReactNode } from "react";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { type Given, renderStaff } from "../../workspace/staff-fixture.tsx";
import { ChartProvider } from "./chart-context.tsx";

export const PATIENT: Patient = {
  id: "p1",
  fullName: "Ali Hassan",
  fullNameAr: "علي حسن",
  age: 34,
  mobilePhone: "0770 123 4567",
  sex: "male",
  dentalConditionCategory: "",
  dentalConditionCategoryAr: "",
  createdAt: "2025-03-08T22:30:00Z",
};

/** The answers to everything that a chart reads. */
export const EMPTY_CHART = {
  getPatient: async () => PATIENT,
  getBaseline: async () => ({ patientId: "p1" }),
  getVisits: async () => [],
  getPlanSteps: async () => [],
  getMx: async () => ({}),
  listReservations: async () => [],
  getAnnotations: async () => [],
  listSectionLabels: async () => [],
  getTeeth: async () => [],
  getToothNumbering: async () => "fdi" as const,
  getAdvice: async () => [],
  getRegimens: async () => [],
  getMedia: async () => [],
  getOpenQueryCount: async () => 0,
  getStaff: async () => [],
  getPortalUser: async () => null,
} satisfies Partial<ClinicData>;

/** What every card gets while it is open. */
export const OPEN = { open: true, onToggleSection: () => {}, pinned: false, onTogglePin: () => {} };

/** `given.db` answers first. */
export function renderInChart(card: ReactNode, given: Given = {}) {
  forgetPageMemory();
  const db = { ...EMPTY_CHART, ...given.db };
  return renderStaff(<ChartProvider patientId="p1">{card}</ChartProvider>, { ...given, db });
}
