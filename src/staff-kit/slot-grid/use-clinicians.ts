// Whom a booking can be assigned to.
import { useEffect, useState } from "react";
import type { StaffMember } from "../../data/records/session.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

/** Read when they are first needed, and again the next time if there were none. */
export function useClinicians(areNeeded: boolean): StaffMember[] {
  const { db } = useStaff();
  const [clinicians, setClinicians] = useState<StaffMember[]>([]);
  const areMissing = areNeeded && clinicians.length === 0;
  useEffect(() => {
    if (!areMissing) return;
    let isAwaited = true;
    db.getStaff().then(
      (staff) => isAwaited && setClinicians(staff.filter(({ role }) => role === "clinician")),
      () => {}, // the booking can do without
    );
    return () => {
      isAwaited = false;
    };
  }, [areMissing, db]);
  return clinicians;
}
