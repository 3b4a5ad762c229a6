// Whose a visit is, and so its bill: dentists in one clinic are often paid a share.
import type { Visit } from "../../data/records/patients.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { useClinicReadWhen } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";

/**
 * Called once for a list of visits. Answers an empty text where nobody has to ask, because the clinic never had a second
 * dentist, and while the staff aren't known.
 */
export function useVisitDentists(areShown: boolean): (visit: Visit) => string {
  const { isAr, t } = useStaff();
  const { last: staff = [] } = useClinicReadWhen(areShown, "getStaff", true);
  const areSeveral = staff.filter(({ role }) => role === "clinician").length > 1;
  return ({ clinicianId, fromSharedBooking }) => {
    if (!areSeveral) return "";
    if (fromSharedBooking) return t.sharedPool;
    const dentist = staff.find(({ id }) => id === clinicianId);
    return inLanguage(dentist?.fullName, dentist?.fullNameAr, isAr);
  };
}
