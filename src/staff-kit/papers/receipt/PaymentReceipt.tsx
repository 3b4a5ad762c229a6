/*
 * Takes a patient, a visit and an entry, and renders nothing.
 */
import type { Id } from "../../../data/records/session.ts";

export function PaymentReceipt(_props: { patientId: Id; visitId: Id; entryId: Id; onClose: () => void }) {
  return null;
}
