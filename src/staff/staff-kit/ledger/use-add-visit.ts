// Adds a visit, which is also an invoice. A dentist's visits are their own. What reception adds belongs to the patient's
// dentist: otherwise no dentist would have it in their figures.
import type { NewVisit } from "../../../data/api/clinic/chart.ts";
import type { Visit } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { dentistToBill } from "../last-dentist.ts";

/** Nothing was sent: the clinic would have given its owner what may be another dentist's work. */
class UnknownDentistError extends Error {
  readonly isUnsent = true;
  override readonly cause = {
    messageEn: "Not added: the patient’s dentist couldn’t be looked up. Try again.",
    messageAr: "لم تتم الإضافة لأنه تعذّرت معرفة طبيب المريض. أعد المحاولة.",
  };
}

/** `visits`: those that the patient has. */
export function useAddVisit(patientId: Id, visits: Visit[] = []) {
  const { db, session, role } = useStaff();
  const zone = useClinicZone();
  const me = session.clinician.id;
  const isDesk = role === "receptionist";
  // Read ahead, so that nobody waits for them with a patient at the desk.
  const members = useClinicReadWhen(isDesk, "getStaff");
  const booked = useClinicReadWhen(isDesk, "listReservations", { patientId });

  async function patientsDentist(): Promise<Id | undefined> {
    const [staff, bookings] = await Promise.all([
      members.value ?? db.getStaff(),
      booked.value ?? db.listReservations({ patientId }),
    ]).catch(() => {
      throw new UnknownDentistError();
    });
    return dentistToBill({ visits, bookings, staff, me, zone });
  }

  return async (visit: Omit<NewVisit, "clinicianId">) => {
    const dentist = isDesk && (await patientsDentist());
    // The clinic gives its owner what would be a receptionist's.
    return db.addVisit(patientId, { ...visit, clinicianId: dentist || me });
  };
}
