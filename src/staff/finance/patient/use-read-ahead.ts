// Whoever has arrived pays when they leave and takes a prescription along, and the network may be gone by then. So this
// device reads their records ahead, one after the other while nothing else is asked, and has a copy of them.
import { useEffect, useState } from "react";
import { fetchPrintHeader } from "../../../data/clinic-data/print-header.ts";
import { invoicesKey } from "../../../data/offline/read-policy.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import { isArrivedStatus } from "../../../data/tables/reservation-status.ts";
import { whenIdle } from "../../../shell/boot/when-idle.ts";
import { readPatientInvoices } from "../../staff-kit/payments/use-patient-invoices.ts";
import { isOnScreen } from "../../workspace/reads/use-read.ts";
import { useIsOnline } from "../../workspace/reads/use-sync-status.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

/** What an opened patient shows, beside the invoices. */
const READS = ["getPatient", "getVisits", "getMx", "getBaseline"] as const;

/** What a prescription needs beside that, and the patient's bookings. */
const PRESCRIBED = ["getRegimens", "getAdvice"] as const;

export function useReadAhead(bookings: Reservation[]): void {
  const { db } = useStaff();
  const isOnline = useIsOnline();
  const [asked] = useState(() => new Set<string>());
  useEffect(() => {
    if (!isOnline) return;
    let callOff: (() => void) | null = whenIdle(readNext);

    async function readNext(): Promise<void> {
      // Once the treatment is over there are new charges.
      const nameOf = ({ id, status }: Reservation) => `${id} ${status}`;
      const next = bookings.find((each) => isArrivedStatus(each.status) && !asked.has(nameOf(each)));
      if (!next) return;
      const { patientId } = next;
      // Every paper names the clinic, a prescription the dentist, and a bill perhaps one who has left.
      const ofClinic = [fetchPrintHeader, () => db.getStaff(), () => db.getStaff(true)];
      const reads: (() => Promise<unknown>)[] = asked.size ? [] : ofClinic;
      if (patientId) {
        reads.push(
          ...READS.map((name) => () => db[name](patientId)),
          // The patient's row reads them while it is in view.
          async () => isOnScreen(invoicesKey(patientId)) || readPatientInvoices(patientId),
          ...PRESCRIBED.map((name) => () => db[name](patientId)),
          () => db.listReservations({ patientId }),
        );
      }
      for (const read of reads) if (callOff) await read().catch(() => {});
      // What was called off is read again with the next bookings.
      if (!callOff) return;
      asked.add(nameOf(next));
      callOff = whenIdle(readNext);
    }

    return () => {
      callOff?.();
      callOff = null;
    };
  }, [db, isOnline, bookings, asked]);
}
