/*
 * Creates a patient file and turns one kind of refusal, a phone that is already taken, into an
 * ordinary result instead of an error. `addPatient` wraps what `create` answers or looks into its
 * failure, so callers branch on `duplicate` and catch the rest.
 */
import type { AddPatientResult, NewPatient, Patient } from "../../records/patients.ts";
import { statusOf } from "../../requests/request-errors.ts";
import { once, plainNoRepeat } from "./method.ts";

type Options = { createAnyway?: boolean };

const create = plainNoRepeat<[fields: NewPatient, options?: Options], Patient>("POST", "/patients", {
  // A false `createAnyway` becomes undefined, which JSON leaves out, so the field is sent only
  // when it is true.
  body: (fields, options) => ({ ...once(fields), createAnyway: options?.createAnyway || undefined }),
});

/** With `createAnyway` the file is made although another patient has the same phone. */
export async function addPatient(fields: NewPatient, options?: Options): Promise<AddPatientResult> {
  try {
    return { duplicate: false, patient: await create(fields, options) };
  } catch (error) {
    // biome-ignore lint/suspicious/noExplicitAny: what the server sent
    const refusal = (error as any)?.cause;
    const isDuplicate = refusal?.error === "duplicate_phone" && typeof refusal.duplicateOf === "string";
    // A 409 for another reason, or one without the id of the existing file, stays an error.
    if (statusOf(error) !== 409 || !isDuplicate) throw error;
    return {
      duplicate: true,
      duplicateOf: refusal.duplicateOf,
      duplicateCount: refusal.duplicateCount ?? 1,
    };
  }
}
