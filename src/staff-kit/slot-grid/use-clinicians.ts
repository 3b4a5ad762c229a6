// The dentists to whom a booking can be assigned.
import type { StaffMember } from "../../data/records/session.ts";
import { keyOfRead, useRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

/** Empty until they are needed and read. A booking needs none. */
export function useClinicians(areNeeded: boolean): StaffMember[] {
  const { db } = useStaff();
  const { last = [] } = useRead(areNeeded ? keyOfRead("getStaff") : null, () => db.getStaff());
  return last.filter(({ role }) => role === "clinician");
}
