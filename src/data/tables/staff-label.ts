// What a member of the staff is called on screen.
import type { StaffMember } from "../records/session.ts";

export const STAFF_LABEL_FALLBACK = "—";

type Names = Partial<Pick<StaffMember, "fullName" | "fullNameAr">>;

/** In the other script when the wanted one is missing. */
export function staffLabel(member: Names | null | undefined, isAr: boolean): string {
  const arabic = member?.fullNameAr?.trim();
  const latin = member?.fullName?.trim();
  return (isAr ? arabic || latin : latin || arabic) || STAFF_LABEL_FALLBACK;
}
