/*
 * Shows new and edited patients in the kept answers before the clinic has taken the write. Adding
 * one puts the patient into the matching lists and gives the reads of their file a first answer,
 * so that the chart opens without a network. Editing changes the patient's own copy and goes
 * through the kept lists, where an edit can also decide whether a search still finds the patient.
 * Both judge searches with `isFoundBy`.
 */
import type { AddPatientResult, Baseline, NewPatient, Patient } from "../../../records/patients.ts";
import type { Id } from "../../../records/session.ts";
import { isFound } from "../../../tables/search-text.ts";
import { INVOICES_GROUP, invoicesKey, PATIENT_READS, searchOfKey } from "../../read-policy.ts";
import { asTaken, changedOfPatient, type PatientGroup, withNew, withSaved } from "./copies.ts";
import type { AnswerChange, Shown, WriteContext } from "./entry.ts";
import { listOf, text } from "./values.ts";

type AddArgs = [fields?: Partial<NewPatient>, options?: unknown];
/** The last two are for the clinic only. */
type UpdateArgs = [patientId: Id, fields?: Partial<Patient> & { seen?: object; clientRef?: string }];

const patientOf = ([fields = {}]: AddArgs, { newId, at }: WriteContext) => ({
  id: newId,
  fullName: text(fields.fullName),
  fullNameAr: text(fields.fullNameAr),
  mobilePhone: text(fields.mobilePhone),
  sex: fields.sex,
  age: fields.age,
  dentalConditionCategory: fields.dentalConditionCategory,
  createdAt: at,
});

export const addPatient = {
  refAt: 0,

  label: ([fields]: AddArgs) => `New patient · ${text(fields?.fullName).slice(0, 60)}`,

  changes(args: AddArgs, context: WriteContext): AnswerChange[] {
    // Once the clinic has answered, its fields win over the typed ones, the id included. With
    // pending id P and the clinic's id C, the keys below are made from P while the write waits and
    // from C afterwards.
    const { patient: made } = (context.taken?.answer ?? {}) as { patient?: Patient };
    const patient = { ...patientOf(args, context), ...made };
    const answers: Record<PatientGroup, unknown> = {
      getPatient: patient,
      ...newFile(patient.id, args[0] ?? {}),
    };
    // A copy that exists passes through `asItIs` unchanged, so what has been added to the file
    // since is kept. The empty values serve only as `first`.
    const file = Object.entries(PATIENT_READS).map(([group, keyOf]) => ({
      group,
      meant: keyOf(patient.id),
      change: asItIs,
      first: answers[group as PatientGroup],
    }));
    return [
      {
        group: "listPatients",
        // A list kept under a filter is left out, because `isFoundBy` is false for it.
        meant: (key) => isFoundBy(key, patient),
        change: (patients) => withNew(patients, patient, "first", ["fullName", "mobilePhone"]),
      },
      ...file,
      { group: INVOICES_GROUP, meant: invoicesKey(patient.id), change: asItIs, first: [] },
    ];
  },

  answer: (args: AddArgs, context: WriteContext) => ({
    duplicate: false,
    patient: patientOf(args, context),
  }),
  // A duplicate answer is about a chart that was there before, so its id must not be taken for
  // that of the record made here.
  realIdOf: (answer: AddPatientResult | null) => (answer?.duplicate === false ? answer.patient.id : null),
};

export const updatePatient = {
  refAt: 1,

  label: ([patientId]: UpdateArgs) => `Patient edit · ${text(patientId).slice(0, 8)}`,

  changes([patientId, fields]: UpdateArgs, context: WriteContext) {
    // The edit is laid over the patient as each copy has them, so fields that were not edited
    // stay. `asTaken` comes last, to work on the merged record.
    const edit = (patient: Patient): Patient => asTaken({ ...patient, ...shownOf(fields) }, context);
    return [
      changedOfPatient("getPatient", patientId, (patient) => patient && edit(patient as Patient)),
      inLists(patientId, edit, context.taken?.answer as Patient | undefined),
    ];
  },

  // The copy already shows this edit. Without a copy the caller gets just the id and the edited
  // fields, not a whole patient.
  answer: async ([patientId, fields]: UpdateArgs, _context: WriteContext, shown: Shown) =>
    (await shown.ofPatient("getPatient", patientId)) ?? { id: patientId, ...shownOf(fields) },
};

/** A search has the patient only while it finds them. `saved`: the whole record, once the clinic has answered it. */
const inLists = (patientId: Id, edit: (patient: Patient) => Patient, saved?: Patient): AnswerChange => ({
  group: "listPatients",
  meant: () => true,
  // Four cases. A patient in a plain list is replaced. One in a search is replaced if still found,
  // and dropped if not. One missing from a search is added if found, but only with `saved`, as the
  // edit alone is no whole record. Otherwise the answer stays as it is. So after a changed phone
  // number, a search for the old one can lose the patient at once, while a search for the new one
  // gains them when the clinic has answered.
  change(answer, key) {
    const patients = listOf<Patient>(answer);
    const known = patients.find(({ id }) => id === patientId);
    const patient = known ? edit(known) : saved;
    const isSearch = Boolean(searchOfKey(key));
    if (!patient || !(known || isSearch)) return answer;
    if (!isSearch || isFoundBy(key, patient)) return withSaved(patients, patient, "newest first");
    return known ? patients.filter((each) => each !== known) : answer;
  },
});

/**
 * Takes out what must not end up in a shown record. Missing fields give an empty object.
 */
const shownOf = ({ seen: _seen, clientRef: _ref, ...fields }: UpdateArgs[1] = {}) => fields;

const asItIs = (answer: unknown) => answer;

/**
 * Everything that a chart reads of a patient, so that a file made without a network can be opened and filled in. It is
 * known to be empty, because only this device knows the patient.
 */
function newFile(patientId: Id, typed: Partial<NewPatient>) {
  // What was typed into the form about the patient's history goes here, since `patientOf` leaves
  // it out.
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
  // Each value has the shape of its read: `getMx` is an object and the count is 0. `answers` is
  // typed by `PatientGroup`, so a group added there needs a value here too.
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
