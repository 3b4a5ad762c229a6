import type { AddPatientResult, Baseline, NewPatient, Patient } from "../../../records/patients.ts";
import type { Id } from "../../../records/session.ts";
import { isFound } from "../../../tables/search-text.ts";
import { cachePatch, cachePut } from "../../device/stored-cache.ts";
import { INVOICES_GROUP, invoicesKey, PATIENT_READS, searchOfKey } from "../../read-policy.ts";
import { changeOfPatient, changeRecord, type PatientGroup, readOfPatient } from "./copies.ts";
import type { WriteContext } from "./entry.ts";
import { listOf, text } from "./values.ts";

type AddArgs = [fields?: Partial<NewPatient>, options?: unknown];
/** The last two are for the clinic only. */
type UpdateArgs = [patientId: Id, fields?: Partial<Patient> & { seen?: object; clientRef?: string }];

export const addPatient = {
  refAt: 0,

  label: ([fields]: AddArgs) => `New patient · ${text(fields?.fullName).slice(0, 60)}`,

  async prepare([fields = {}]: AddArgs, { scope, newId }: WriteContext) {
    const patient = {
      id: newId,
      fullName: text(fields.fullName),
      fullNameAr: text(fields.fullNameAr),
      mobilePhone: text(fields.mobilePhone),
      sex: fields.sex,
      age: fields.age,
      dentalConditionCategory: fields.dentalConditionCategory,
      createdAt: new Date().toISOString(),
    };
    return {
      result: { duplicate: false, patient },
      async change() {
        await cachePatch(
          scope,
          "listPatients",
          (key) => isFoundBy(key, patient),
          (patients) => [patient, ...listOf(patients)],
        );
        const copies: Record<PatientGroup, unknown> = { getPatient: patient, ...newFile(patient.id, fields) };
        for (const [group, keyOf] of Object.entries(PATIENT_READS)) {
          await cachePut(scope, group, keyOf(patient.id), copies[group as PatientGroup]);
        }
        await cachePut(scope, INVOICES_GROUP, invoicesKey(patient.id), []);
      },
    };
  },

  listedIn: ["listPatients"] as const,
  realIdOf: (answer: AddPatientResult | null) => (answer?.duplicate === false ? answer.patient.id : null),
};

export const updatePatient = {
  refAt: 1,

  label: ([patientId]: UpdateArgs) => `Patient edit · ${text(patientId).slice(0, 8)}`,

  async prepare(
    [patientId, { seen: _seen, clientRef: _ref, ...fields } = {}]: UpdateArgs,
    { scope }: WriteContext,
  ) {
    const edit = (patient: Patient): Patient => ({ ...patient, ...fields });
    const kept = (await readOfPatient(scope, "getPatient", patientId)) as Patient | null | undefined;
    return {
      result: kept ? edit(kept) : { id: patientId, ...fields },
      async change() {
        await changeOfPatient(
          scope,
          "getPatient",
          patientId,
          (patient) => patient && edit(patient as Patient),
        );
        await changeRecord(scope, "listPatients", patientId, edit);
      },
    };
  },
};

/**
 * Everything that a chart reads of a patient, so that a file made without a network can be opened and filled in. It is
 * known to be empty, because only this device knows the patient.
 */
function newFile(patientId: Id, typed: Partial<NewPatient>) {
  const baseline: Baseline = {
    patientId,
    chiefComplaint: text(typed.chiefComplaint),
    duration: text(typed.duration),
    presentIllness: text(typed.presentIllness),
    systemsReview: text(typed.systemsReview),
    pastMedicalSurgical: text(typed.pastMedicalSurgical),
    drugAllergy: text(typed.drugAllergy),
    familyHistory: text(typed.familyHistory),
    socialHistory: text(typed.socialHistory),
  };
  return {
    getBaseline: baseline,
    getVisits: [],
    getPlanSteps: [],
    getTeeth: [],
    getAnnotations: [],
    getMx: {},
    getMedia: [],
    getAdvice: [],
    getRegimens: [],
    getPatientQueries: [],
    getOpenQueryCount: 0,
    listReservations: [],
  };
}

/** Whether the search that was kept under this key finds the new patient. */
function isFoundBy(key: string, patient: Pick<Patient, "fullName" | "fullNameAr" | "mobilePhone">): boolean {
  const typed = searchOfKey(key);
  // Only the server can apply a filter.
  return typed !== null && isFound(patient, typed);
}
