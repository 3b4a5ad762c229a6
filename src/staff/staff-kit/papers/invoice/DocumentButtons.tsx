// The buttons that give an invoice as a file.

import { useState } from "react";
import type { Id } from "../../../../data/records/session.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { useOneWrite } from "../../../../kit/use-one-write.ts";
import { FileDeliveryError } from "../../../../shell/files/deliver-file.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { isAllSaved } from "../frame/all-saved.ts";
import styles from "./DocumentButtons.module.css";
import { downloadInvoiceDocument, type InvoiceFormat } from "./invoice-documents.ts";

/**
 * `as const` keeps each label a literal key, so that `t[label]` below is checked against the
 * texts.
 */
const FORMATS = [
  { format: "pdf", label: "invDownloadPdf" },
  { format: "docx", label: "invDownloadDocx" },
] as const;

type DocumentButtonsProps = {
  patientId: Id;
  visitId: Id | null;
  /** Only an invoice with a number can be had as a file. */
  isAvailable: boolean;
  /** Asked first. When it answers false, nothing is fetched. */
  prepare: () => boolean;
};

/**
 * Both buttons share one `run`, so while one file is being prepared neither can be pressed.
 */
export function DocumentButtons({ patientId, visitId, isAvailable, prepare }: DocumentButtonsProps) {
  const { lang, t, showToast, showFailure, closeFailure } = useStaff();
  const { busy, run } = useOneWrite();
  // Tells which of the two buttons was pressed. It is not cleared afterwards, because it counts
  // only together with `busy`.
  const [latest, setLatest] = useState<InvoiceFormat | null>(null);

  async function download(format: InvoiceFormat): Promise<void> {
    // Stands before everything else: when `prepare` answers false, an earlier failure stays on the
    // screen and nothing is marked as being prepared.
    if (!visitId || !prepare()) return;
    closeFailure();
    setLatest(format);
    // The clinic makes the file from what it has stored, so writes under way have to end first. If
    // one of them was rejected, no file is asked for.
    if (!(await isAllSaved())) return;
    try {
      const wanted = { patientId, visitId, format, lang, chooserTitle: t.fileChooseFolder };
      const { templateFellBack, delivery } = await downloadInvoiceDocument(wanted);
      // Someone who closed the folder chooser has no file, so the layout isn't mentioned.
      if (templateFellBack && !delivery.cancelled) showToast(t.invTemplateFellBack);
    } catch (error) {
      // Only a FileDeliveryError means that the file came but couldn't be put in its place. A
      // refusal or a lost connection gets the general text.
      showFailure(error instanceof FileDeliveryError ? t.fileSaveFailed : t.staffSaveFailed);
    }
  }

  return FORMATS.map(({ format, label }) => {
    const isPreparing = busy && latest === format;
    return (
      <button
        key={format}
        type="button"
        data-btn="back"
        data-inv-dl={format}
        className={styles.button}
        disabled={!isAvailable || !visitId || busy}
        title={isAvailable ? undefined : t.invNoLines}
        aria-busy={isPreparing}
        onClick={() => void run(() => download(format))}
      >
        {isPreparing ? t.invDownloading : t[label]}
        <Icon name="download" />
      </button>
    );
  });
}
