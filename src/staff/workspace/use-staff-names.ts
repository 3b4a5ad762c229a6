// What a colleague is called in the reader's language. Records of what they wrote or asked for have their name in one
// language only.
import type { Id } from "../../data/records/session.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { useClinicReadWhen } from "./reads/use-read.ts";
import { useStaff } from "./staff-context.tsx";

/** Called once for a list. Reads the staff only while names are shown. */
export function useStaffNames(areShown: boolean): (id: Id | null, recorded: string) => string {
  const { isAr } = useStaff();
  const { last: staff = [] } = useClinicReadWhen(areShown, "getStaff");
  return (id, recorded) => {
    // Somebody who has left the clinic is not in the list.
    const member = staff.find((each) => each.id === id);
    return inLanguage(member?.fullName, member?.fullNameAr, isAr) || recorded;
  };
}
