import type { Id } from "../../data/records/session.ts";

/** What the patient still owes. Nothing shows for somebody who owes nothing. */
export function PatientBalanceBadge(_props: { patientId: Id; size?: "md" | "sm" }) {
  return null;
}
