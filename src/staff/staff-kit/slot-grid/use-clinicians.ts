// The dentists to whom a booking can be assigned.
import type { StaffMember } from "../../../data/records/session.ts";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";

/** Empty until they are needed and read. A booking needs none. */
export function useClinicians(areNeeded: boolean): StaffMember[] {
  const { last = [] } = useClinicReadWhen(areNeeded, "getStaff");
  return last.filter(({ role }) => role === "clinician");
}
