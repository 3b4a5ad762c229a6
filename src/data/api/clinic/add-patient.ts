/*
 * Creates a patient and turns one refusal, a 409 `duplicate_phone` that names the other patient,
 * into an ordinary result. Other errors go on to the caller.
 */
import type { AddPatientResult, NewPatient, Patient } from "../../records/patients.ts";
import { statusOf } from "../../requests/request-errors.ts";
import { plain } from "./method.ts";

type Options = { createAnyway?: boolean };

const create = plain<[fields: NewPatient, options?: Options], Patient>("POST", "/patients", {
  // False becomes undefined, which JSON leaves out, so the flag is sent only when it is true.
  body: (fields, options) => ({ ...fields, createAnyway: options?.createAnyway || undefined }),
});

/** What the server says of a known phone. */
type Duplicate = { error?: unknown; duplicateOf?: unknown; duplicateCount?: number };

/** With `createAnyway` the file is made although another patient has the same phone. */
export async function addPatient(fields: NewPatient, options?: Options): Promise<AddPatientResult> {
  try {
    return { duplicate: false, patient: await create(fields, options) };
  } catch (error) {
    // An error without a cause gives an empty object, so no code matches and the error is thrown
    // again.
    const { error: code, duplicateOf, duplicateCount = 1 } = ((error as Error).cause ?? {}) as Duplicate;
    const isDuplicate = statusOf(error) === 409 && code === "duplicate_phone";
    if (!isDuplicate || typeof duplicateOf !== "string") throw error;
    return { duplicate: true, duplicateOf, duplicateCount };
  }
}
