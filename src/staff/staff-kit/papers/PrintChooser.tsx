// The button for a prescription. It asks first whether the short prescription is wanted or the full report.

import { useState } from "react";
import type { Id } from "../../../data/records/session.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { LatePaper } from "./LatePaper.tsx";
import styles from "./PrintChooser.module.css";

/**
 * The marks go onto the entry button after its own attributes, so a mark of the same name replaces
 * the button's own.
 */
type PrintChooserProps = { patientId: Id; [mark: `data-${string}`]: unknown };

export function PrintChooser({ patientId, ...marks }: PrintChooserProps) {
  const { t } = useStaff();
  // One state holds both steps, so the choice and the paper are never open together. Choosing "rx"
  // or "report" takes the dialog away and opens the paper, and the same word is handed on as its
  // `initialMode`.
  const [open, setOpen] = useState<"choice" | "rx" | "report" | null>(null);
  // Serves the dialog and the paper alike. `LatePaper` also calls it when the paper's code could
  // not be loaded; back at null, the entry button can start over with the choice.
  const close = () => setOpen(null);
  return (
    <>
      <button
        type="button"
        data-print-entry=""
        aria-haspopup="dialog"
        aria-expanded={open === "choice"}
        onClick={() => setOpen("choice")}
        {...marks}
      >
        <Icon name="print" /> {t.invPrintRx}
      </button>
      {open === "choice" && (
        <Layer kind="dialog" onClose={close} className={styles.panel} data-print-chooser="">
          <LayerFrame
            title={t.printPick}
            close={{ "aria-label": t.cancel, "data-first-focus": "" }}
            className={styles.choices}
          >
            <button type="button" data-btn="solid" data-rx-btn="" onClick={() => setOpen("rx")}>
              <Icon name="prescription" />
              <strong>{t.printRxSmall}</strong>
              <small>{t.printRxSub}</small>
            </button>
            <button type="button" data-btn="card" data-report-btn="" onClick={() => setOpen("report")}>
              <Icon name="print" />
              <strong>{t.printReportBig}</strong>
              <small>{t.printReportSub}</small>
            </button>
          </LayerFrame>
        </Layer>
      )}
      {(open === "rx" || open === "report") && (
        <LatePaper name="prescription" patientId={patientId} initialMode={open} onClose={close} />
      )}
    </>
  );
}
