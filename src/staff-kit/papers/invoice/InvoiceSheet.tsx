import type { Id } from "../../../data/records/session.ts";

/** Without a visit, or with one that is gone, it shows the patient's last invoice. */
export function InvoiceSheet(_props: { patientId: Id; visitId: Id | null; onClose: () => void }) {
  return null;
}
