/*
 * Describes two writes on patients, each with a label and a `prepare` that returns the result to
 * show and a `change` for the copies on the device. `prepare` itself stores nothing; the copies
 * are touched once `change` is called. A creation makes up a pending id and files the patient
 * under it, while an edit lays the given fields over the copies already there.
 */
import type { AddPatientResult, Baseline, NewPatient, Patient } from "../../records/patients.ts";
import type { Id } from "../../records/session.ts";
import { INVOICES_GROUP, invoicesKey, READ_POLICY } from "../read-policy.ts";
import { cachePatch, cachePut } from "../stored-cache.ts";
import { changeOfPatient, changeRecord, patientKey, readOfPatient } from "./copies.ts";
import type { WriteContext } from "./entry.ts";
import { newPendingId } from "./pending-id.ts";
import { listOf, text } from "./values.ts";

type AddArgs = [fields?: Partial<NewPatient>, options?: unknown];
type UpdateArgs = [patientId: Id, fields?: Partial<Patient>];

export const addPatient = {
  label: ([fields]: AddArgs) => `New patient · ${text(fields?.fullName).slice(0, 60)}`,

  async prepare([fields = {}]: AddArgs, { scope }: WriteContext) {
    const patient = {
      id: newPendingId(),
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
        // The patient goes to the front of each stored list whose search the names match; other
        // lists stay as they are.
        await cachePatch(
          scope,
          "listPatients",
          (key) => isListedUnder(key, patient),
          (patients) => [patient, ...listOf(patients)],
        );
        // The property names are the read groups, so a new entry in `newFile` is stored under its
        // own key without a change here.
        for (const [group, value] of Object.entries({
          getPatient: patient,
          ...newFile(patient.id, fields),
        })) {
          await cachePut(scope, group, patientKey(group, patient.id), value);
        }
        await cachePut(scope, INVOICES_GROUP, invoicesKey(patient.id), []);
      },
    };
  },

  // No answer, or one that reports a duplicate, gives null: neither names a record made by this
  // write.
  createdIdOf: (answer: AddPatientResult | null) => (answer?.duplicate === false ? answer.patient.id : null),
};

export const updatePatient = {
  label: ([patientId]: UpdateArgs) => `Patient edit · ${text(patientId).slice(0, 8)}`,

  async prepare([patientId, fields]: UpdateArgs, { scope }: WriteContext) {
    // Given fields win over the kept ones, even a field that is present but undefined. Without
    // `fields` the copy keeps its values.
    const edit = (patient: Patient): Patient => ({ ...patient, ...fields });
    const kept = (await readOfPatient(scope, "getPatient", patientId)) as Patient | null | undefined;
    // With no kept copy, the result has just the id and the edited fields.
    return {
      result: kept ? edit(kept) : { id: patientId, ...fields },
      async change() {
        // An empty copy stays empty, or a few edited fields would pass for a whole patient.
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
 * Everything a chart reads of a patient, so that a file made without a network can be opened and written on. It is
 * truly empty: only this device knows the patient.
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
  };
}

/** The whole list has the new patient, and so has a search for the name. The bars in a filtered list's key are in no name. */
function isListedUnder(
  key: string,
  { fullName, fullNameAr }: Pick<Patient, "fullName" | "fullNameAr">,
): boolean {
  // Cutting off the key of the unfiltered list leaves the search: with "ali" left, "Khalid"
  // matches, as case is ignored and any part of a name counts.
  const search = key.slice(READ_POLICY.listPatients?.().length).toLowerCase();
  return [fullName, fullNameAr].some((name) => name.toLowerCase().includes(search));
}
