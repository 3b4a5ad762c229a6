// The dentists to whom a booking can be assigned.
import type { StaffMember } from "../../../data/records/session.ts";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";

/** Undefined until they are needed and read; nobody when they can't be read. A booking needs none. */
export function useClinicians(areNeeded: boolean): StaffMember[] | undefined {
  const { last, failure } = useClinicReadWhen(areNeeded, "getStaff");
  const staff = last ?? (failure === undefined ? undefined : []);
  return staff?.filter(({ role }) => role === "clinician");
}
