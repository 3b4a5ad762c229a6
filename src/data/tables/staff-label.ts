// What a member of the staff is called on screen.
import type { StaffMember } from "../records/session.ts";
import { inLanguage } from "./in-language.ts";

export const STAFF_LABEL_FALLBACK = "—";

type Names = Partial<Pick<StaffMember, "fullName" | "fullNameAr">>;

export const staffLabel = (member: Names | null | undefined, isAr: boolean): string =>
  inLanguage(member?.fullName, member?.fullNameAr, isAr) || STAFF_LABEL_FALLBACK;
