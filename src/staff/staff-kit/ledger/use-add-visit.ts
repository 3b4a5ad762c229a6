// Adds a visit, which is also an invoice. A dentist's visits are their own. What reception adds belongs to the patient's
// dentist: otherwise no dentist would have it in their figures.
import type { NewVisit } from "../../../data/api/clinic/chart.ts";
import type { Visit } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { dentistToBill } from "../last-dentist.ts";

/** `visits`: those that the patient has. */
export function useAddVisit(patientId: Id, visits: Visit[] = []) {
  const { db, session, role } = useStaff();
  const zone = useClinicZone();
  const me = session.clinician.id;

  async function patientsDentist(): Promise<Id> {
    const [staff, bookings] = await Promise.all([db.getStaff(), db.listReservations({ patientId })]);
    const wanted = dentistToBill({ visits, bookings, staff, zone });
    const isHere = staff.some(({ id, role }) => id === wanted && role === "clinician");
    return wanted && isHere ? wanted : me;
  }

  return async (visit: Omit<NewVisit, "clinicianId">) => {
    // The clinic gives its owner what would be a receptionist's.
    const clinicianId = role === "receptionist" ? await patientsDentist().catch(() => me) : me;
    return db.addVisit(patientId, { ...visit, clinicianId });
  };
}
