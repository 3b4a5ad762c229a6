// Kept in memory for a moment, so that list and file open without waiting: the list as the person left it, the clinic's
// filters, and what the list knows of the patient who is being opened.
import type { SavedFilters } from "../../data/clinic-data/patient-filters.ts";
import { forget, recall, remember } from "../../data/page-memory.ts";
import type { Baseline, Patient } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";

export const DATE_GRANULARITIES = ["day", "month", "year"] as const;
export type DateGranularity = (typeof DATE_GRANULARITIES)[number];

/** The list at the moment when the person opened a patient. */
export type PatientListSnapshot = {
  /** All hits, including those of the other sex. */
  rows: Patient[];
  /** The key of the read that gave the rows. Null if they still answered an earlier search. */
  rowsKey: string | null;
  search: string;
  sexFilter: Patient["sex"] | null;
  activeFilterId: Id | null;
  activeSectionKey: string | null;
  dateGranularity: DateGranularity | null;
  dateValue: string;
  windowSize: number;
  scrollTop: number;
  /** Width of the window. */
  width: number;
  openedId: Id;
};

export type FilterChipsSnapshot = SavedFilters;

export type ProfilePreview = { patient: Patient; baseline: Baseline | null };

const LIST = "profiles:list";
const CHIPS = "profiles:filter-chips";
const PREVIEW = "profile:preview";

const LIST_MS = 120_000;
const PREVIEW_MS = 8000;

export const putPatientsList = (snapshot: PatientListSnapshot): void => remember(LIST, snapshot);

/** With the opened patient as the file has just shown them: a long list takes a while until it's read again. */
export function takePatientsList(): PatientListSnapshot | null {
  const list = recall<PatientListSnapshot>(LIST, LIST_MS);
  const seen = recall<ProfilePreview>(PREVIEW, LIST_MS)?.patient;
  if (!list || !seen) return list;
  return { ...list, rows: list.rows.map((patient) => (patient.id === seen.id ? seen : patient)) };
}

export const putFilterChips = (filters: FilterChipsSnapshot): void => remember(CHIPS, filters);
export const takeFilterChips = (): FilterChipsSnapshot | null => recall(CHIPS, LIST_MS);
export const dropFilterChips = (): void => forget(CHIPS);

/** Only of the last patient. One without a name is not kept, because the file's header would be empty. */
export function putPreview(patient: Patient, baseline?: Baseline | null): void {
  const isNamed = [patient.fullName, patient.fullNameAr].some((name) => name?.trim());
  if (!patient.id || !isNamed) return;
  remember(PREVIEW, { patient, baseline: baseline ?? null } satisfies ProfilePreview);
}

export function takePreview(patientId: Id): ProfilePreview | null {
  const last = recall<ProfilePreview>(PREVIEW, PREVIEW_MS);
  return last?.patient.id === patientId ? last : null;
}
