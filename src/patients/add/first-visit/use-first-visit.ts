// The first visit of a patient who is being added: whether one is wanted, when, and its booking.
import type { Patient } from "../../../data/records/patients.ts";

/** The new file, and what was typed of it. */
export type FirstVisitPatient = Pick<Patient, "id" | "fullName" | "mobilePhone" | "sex"> & {
  chiefComplaint: string;
};

export type FirstVisit = {
  isWanted: boolean;
  /** While a visit is wanted that cannot be booked like this: no time picked, a taken one, the schedule loading. */
  blocksSave: boolean;
  /** Answers when it is, in words. Fails when nothing is booked. */
  book(patient: FirstVisitPatient): Promise<string>;
  /** Back to how the screen begins. */
  reset(): void;
};

export function useFirstVisit(): FirstVisit {
  return { isWanted: false, blocksSave: false, book: async () => "", reset() {} };
}
