// The dentists to whom a booking can be assigned.
import type { StaffMember } from "../../../data/records/session.ts";
import { type AnyRead, useClinicReadWhen } from "../../workspace/reads/use-read.ts";

export type Clinicians = {
  /** Undefined until they are needed and read. */
  clinicians: StaffMember[] | undefined;
  /** Says whether they couldn't be read. */
  team: AnyRead;
};

export function useClinicians(areNeeded: boolean): Clinicians {
  const team = useClinicReadWhen(areNeeded, "getStaff");
  return { clinicians: team.last?.filter(({ role }) => role === "clinician"), team };
}
