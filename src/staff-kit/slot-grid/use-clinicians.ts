// Whom a booking can be assigned to.
import type { StaffMember } from "../../data/records/session.ts";
import { keyOfRead, useRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

/** None until they are needed and read: a booking can do without. */
export function useClinicians(areNeeded: boolean): StaffMember[] {
  const { db } = useStaff();
  const { last = [] } = useRead(areNeeded ? keyOfRead("getStaff") : null, () => db.getStaff());
  return last.filter(({ role }) => role === "clinician");
}
