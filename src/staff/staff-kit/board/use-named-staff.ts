/*
 * Compares the bookings' clinicians with the staff list and reads a second list from the clinic
 * only when an id has no match. People found only there come after the staff, marked `hasLeft`.
 */
import { useMemo } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { StaffMember } from "../../../data/records/session.ts";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";
import { useSame } from "../../workspace/reads/use-same.ts";
import type { NamedStaff } from "./booking-state.ts";

const NOBODY: StaffMember[] = [];

/** The staff, and those who have left too once one of the bookings is somebody's who isn't among the staff. */
export function useNamedStaff(staff: StaffMember[], bookings: Reservation[]): NamedStaff[] {
  const ids = new Set(staff.map(({ id }) => id));
  const isSomebodyMissing = bookings.some(({ assignedClinicianId: id }) => id && !ids.has(id));
  // With an empty staff list every assigned clinician would count as missing, so nothing is read
  // until it has entries.
  const { last = NOBODY } = useClinicReadWhen(staff.length > 0 && isSomebodyMissing, "getStaff", true);
  const everybody = useSame(last);
  return useMemo(() => {
    const former = everybody.filter(({ id }) => !staff.some((member) => member.id === id));
    return [...staff, ...former.map((member) => ({ ...member, hasLeft: true as const }))];
  }, [staff, everybody]);
}
