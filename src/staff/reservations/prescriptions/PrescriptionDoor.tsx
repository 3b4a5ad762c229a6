// Opens the prescription of a booking's patient. Without a file there is nothing to print from, so it offers to make one
// first.
import { useState } from "react";
import type { Id } from "../../../data/records/session.ts";
import { LatePaper } from "../../staff-kit/papers/LatePaper.tsx";
import type { PrescriptionTarget } from "../board.ts";
import { NoChartSheet } from "./NoChartSheet.tsx";

type PrescriptionDoorProps = { target: PrescriptionTarget; onClose: () => void };

export function PrescriptionDoor({ target, onClose }: PrescriptionDoorProps) {
  const [linked, setLinked] = useState<{ id: Id; fullName: string } | null>(null);
  const patientId = linked?.id ?? target.patientId;
  if (!patientId) return <NoChartSheet target={target} onClose={onClose} onLinked={setLinked} />;
  return (
    <LatePaper
      name="prescription"
      initialMode="rx"
      patientId={patientId}
      titleNote={linked?.fullName || target.name}
      sheetDate={target.slotStart}
      bookedWith={target.clinicianId}
      onClose={onClose}
    />
  );
}
