// The session, the clinic's staff, patients and their history sheets.
import type { Baseline, Narrative, Patient, SectionLabel } from "../../records/patients.ts";
import type { DayKey, Id, StaffMember, StaffSession } from "../../records/session.ts";
import { noBody, plain, queryOf } from "./method.ts";

export type ProfileChanges = Partial<Omit<StaffMember, "id" | "role">>;

/** A saved filter or a whole section of them, and the days on which the file was made. */
export type PatientSelection = { filterId?: string; sectionKey?: string; from?: DayKey; to?: DayKey };

export type PatientChanges = Partial<
  Omit<Patient, "id" | "createdAt" | "scamRisk" | "noShowFlaggedAt" | "username">
>;

export type BaselineChanges = Partial<Omit<Baseline, "patientId">>;

/** `patientId` is null for a field that all patients have. */
export type NewSectionLabel = Pick<SectionLabel, "sectionKey" | "label" | "scope" | "patientId">;

export const patientMethods = {
  getSession: plain<[], StaffSession>("GET", "/session"),
  /** With former colleagues it is for names only: nobody may choose from them. */
  getStaff: plain<[includeFormer?: boolean], StaffMember[]>(
    "GET",
    (includeFormer) => `/staff${includeFormer ? "?includeArchived=1" : ""}`,
  ),
  updateClinician: plain<[id: Id, changes: ProfileChanges], StaffMember>("PATCH", "/staff/{id}"),

  /** Newest first. With a `limit` no more than so many, if the clinic's platform knows that. */
  listPatients: plain<[query?: string, selection?: PatientSelection, limit?: number], Patient[]>(
    "GET",
    (query, { filterId, sectionKey, from, to } = {}, limit) => {
      const saved = filterId ? { filterId } : { sectionKey };
      return `/patients${queryOf({ q: query?.trim(), ...saved, from, to, limit: limit?.toString() })}`;
    },
    { isLong: (query, selection, limit) => !(query?.trim() || selection || limit) },
  ),
  getPatient: plain<[id: Id], Patient>("GET", "/patients/{id}"),
  updatePatient: plain<[id: Id, changes: PatientChanges], Patient>("PATCH", "/patients/{id}"),

  getBaseline: plain<[patientId: Id], Baseline>("GET", "/patients/{id}/baseline"),
  /** `specialty` and `specialtyOn` replace what is stored: change them through `specialty-changes.ts`. */
  updateBaseline: plain<[patientId: Id, changes: BaselineChanges], Baseline>(
    "PATCH",
    "/patients/{id}/baseline",
  ),
  updateBaselineIntake: plain<[patientId: Id, fields: Partial<Narrative>], Baseline>(
    "POST",
    "/baselines/intake",
    { body: (patientId, fields) => ({ patientId, ...fields }) },
  ),

  listSectionLabels: plain<[], SectionLabel[]>("GET", "/section-labels"),
  createSectionLabel: plain<[fields: NewSectionLabel], SectionLabel>("POST", "/section-labels"),
  updateSectionLabel: plain<[id: Id, changes: Partial<Omit<NewSectionLabel, "sectionKey">>], SectionLabel>(
    "PATCH",
    "/section-labels/{id}",
  ),
  archiveSectionLabel: noBody<[id: Id]>("DELETE", "/section-labels/{id}"),
};
