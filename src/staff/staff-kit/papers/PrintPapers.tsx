// The one place where staff begin to print a patient's papers.

import { type ReactElement, useState } from "react";
import type { Id } from "../../../data/records/session.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { LatePaper } from "./LatePaper.tsx";
import { PrintChooser } from "./PrintChooser.tsx";
import { SegmentCluster, type SegmentLook } from "./SegmentCluster.tsx";

export type PrintPapersProps = SegmentLook & {
  patientId: Id;
  /** Whose invoice is printed. Without one it is the last invoice. */
  visitId?: Id;
  /** A third button, drawn like the others. */
  extra?: ReactElement;
};

export function PrintPapers({ patientId, visitId, extra, ...look }: PrintPapersProps) {
  const { t } = useStaff();
  const [isOpen, setOpen] = useState(false);
  const kind = look.equal ? "bar" : undefined;
  return (
    <>
      <SegmentCluster label={t.invPapersGroup} {...look} data-print-papers="">
        <PrintChooser patientId={patientId} data-btn={kind} />
        <button
          type="button"
          data-btn={kind}
          data-invoice-entry=""
          aria-haspopup="dialog"
          aria-expanded={isOpen}
          onClick={() => setOpen(true)}
        >
          <Icon name="print" /> {t.invPrintAction}
        </button>
        {extra}
      </SegmentCluster>
      {isOpen && (
        <LatePaper
          name="invoice"
          patientId={patientId}
          visitId={visitId ?? null}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}
