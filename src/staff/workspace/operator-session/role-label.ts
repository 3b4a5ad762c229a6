import type { StaffTexts } from "../dictionary/en.ts";

const LABELS = new Map<string | undefined, "Patient" | "Reception" | "Admin" | "Clinician">([
  ["patient", "Patient"],
  ["receptionist", "Reception"],
  ["sub_admin", "Admin"],
  ["clinician", "Clinician"],
]);

/** The role of the seat in which the operator is. A role without a text shows its own name. */
export function roleLabel(role: string | undefined, t: StaffTexts): string {
  const label = LABELS.get(role);
  return label ? t[`saBannerRole${label}`] : (role ?? "");
}
