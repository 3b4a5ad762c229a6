// What the patient list and the chart keep for one another: the list as it was left, the clinic's filters, and a first
// look at the patient who is being opened.

import type { SavedFilters } from "../data/clinic-data/patient-filters.ts";
import { forget, recall, remember } from "../data/page-memory.ts";
import type { Baseline, Patient } from "../data/records/patients.ts";
import type { Id } from "../data/records/session.ts";

export type DateGranularity = "day" | "month" | "year";

/** The list at the moment when a patient was opened. */
export type PatientListSnapshot = {
  /** All that was found, before the choice of a sex. */
  rows: Patient[];
  /** To what they were the answer, which may have been an earlier question; null when that isn't known. */
  rowsKey: string | null;
  search: string;
  sexFilter: Patient["sex"] | null;
  activeFilterId: Id | null;
  activeSectionKey: string | null;
  dateGranularity: DateGranularity | null;
  dateValue: string;
  windowSize: number;
  scrollTop: number;
  /** Of the window. */
  width: number;
  openedId: Id;
};

export type ProfilePreview = { patient: Patient; baseline: Baseline | null };

const LIST = "profiles:list";
const CHIPS = "profiles:filter-chips";
const preview = (patientId: Id) => `profile:preview:${patientId}`;

const LIST_MS = 120_000;
const PREVIEW_MS = 8000;

export const putPatientsList = (snapshot: PatientListSnapshot): void => remember(LIST, snapshot);
export const takePatientsList = (): PatientListSnapshot | null => recall(LIST, LIST_MS);

export const putFilterChips = (filters: SavedFilters): void => remember(CHIPS, filters);
export const takeFilterChips = (): SavedFilters | null => recall(CHIPS, LIST_MS);
export const dropFilterChips = (): void => forget(CHIPS);

/** Nothing is kept of a patient without a name: a look at him would show nothing. */
export function putPreview(patient: Patient, baseline?: Baseline | null): void {
  const isNamed = [patient.fullName, patient.fullNameAr].some((name) => name?.trim());
  if (!patient.id || !isNamed) return;
  remember(preview(patient.id), { patient, baseline: baseline ?? null } satisfies ProfilePreview);
}
export const takePreview = (patientId: Id): ProfilePreview | null => recall(preview(patientId), PREVIEW_MS);
