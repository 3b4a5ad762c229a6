// What the patient still owes, and the ways to their file, their prescription and their invoices.

import type { Reservation } from "../../../data/records/bookings.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useShellRouter } from "../../../shell/routes/router.ts";
import { PatientBalanceBadge } from "../../staff-kit/payments/PatientBalanceBadge.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import styles from "./PatientPapers.module.css";

/**
 * Offers what can be opened from a booking, according to whether it has a patient's file and who
 * is looking. Prescription and invoice open through the board, whereas the file is a page of its
 * own, reached by the router.
 */
type PatientPapersProps = { booking: Reservation; onClose: () => void };

export function PatientPapers({ booking, onClose }: PatientPapersProps) {
  const { t, role } = useStaff();
  const { open } = useBoard();
  const router = useShellRouter();
  // Without a file the balance, the invoice and the way to the file are left out. The prescription
  // button stays, because it hands over the whole booking rather than this id.
  const { patientId } = booking;
  // Closes the dialog before the page changes. Its button needs both a `patientId` and a role
  // other than receptionist, so the path is never built from a missing id.
  const openFile = () => {
    onClose();
    router.push(`/app/profiles/${patientId}`);
  };
  return (
    <div className={styles.papers}>
      {patientId && <PatientBalanceBadge patientId={patientId} />}
      <button
        type="button"
        data-btn="card"
        onClick={() => open({ what: "prescription", booking })}
        data-res-edit-rx=""
      >
        <Icon name="prescription" /> {t.rxDoor}
      </button>
      {patientId && (
        <button
          type="button"
          data-btn="card"
          onClick={() => open({ what: "invoice", patientId })}
          data-res-edit-invoice=""
        >
          <Icon name="print" /> {t.invPrintAction}
        </button>
      )}
      {patientId && role !== "receptionist" && (
        <button type="button" data-btn="card" onClick={openFile} data-res-edit-profile="">
          {t.openProfile}
        </button>
      )}
    </div>
  );
}
