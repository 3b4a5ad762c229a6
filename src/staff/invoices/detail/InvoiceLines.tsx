/*
 * Draws the lines of one invoice as an error with a retry button, as placeholders, or as the list
 * itself. The choice falls in that order, from the state of the read and from the line count that
 * the caller already has. Once something has been read, a later failure doesn't take the lines
 * away again.
 */
import type { Invoice } from "../../../data/records/billing.ts";
import { UNTITLED_ITEM } from "../../../data/tables/invoice-words.ts";
import { fmtIqdParts } from "../../../data/tables/money.ts";
import { SkeletonBlock } from "../../../kit/skeletons/Skeletons.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { Money } from "../../staff-kit/payments/Money.tsx";
import type { AnyRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useInvoiceTexts } from "../use-invoice-texts.ts";
import styles from "./InvoiceLines.module.css";

/**
 * Caps the loading blocks: an invoice of 12 lines gets 4 of them, one of 2 lines gets 2.
 */
const MOST_PLACEHOLDERS = 4;

type InvoiceLinesProps = {
  /** As the list has it. Where there are none, nothing has to be waited for. */
  lineCount: number;
  invoice: Invoice | undefined;
  read: AnyRead;
};

export function InvoiceLines({ lineCount, invoice, read }: InvoiceLinesProps) {
  const { t: shared, lang, isAr } = useStaff();
  const t = useInvoiceTexts();
  // A count of 0 is enough to be ready at once, so such an invoice shows neither the error nor the
  // placeholders, even if its read is pending or has failed.
  const isKnown = read.value !== undefined || lineCount === 0;
  if (!isKnown && read.failure !== undefined) {
    return (
      <div data-inv-detail-lines="error">
        <div className={styles.failed} role="alert" data-inv-detail-error="">
          <p>{t.invError}</p>
          <button
            type="button"
            data-btn="solid"
            onClick={read.retry}
            data-inv-detail-retry=""
            data-inv-noprint=""
          >
            {t.invRetry}
          </button>
        </div>
      </div>
    );
  }
  // Comes after the check for a failure, since a failed read without a value would otherwise look
  // as if it were still loading.
  if (!isKnown) {
    return (
      <div data-inv-detail-lines="loading">
        <div className={styles.loading} role="status" aria-busy="true" data-inv-detail-loading="">
          <span className={styles.heard}>{shared.skLoading}</span>
          {Array.from({ length: Math.min(lineCount, MOST_PLACEHOLDERS) }, (_, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a placeholder is nothing but its place
            <SkeletonBlock key={place} h={20} />
          ))}
        </div>
      </div>
    );
  }
  // The invoice can be missing for two reasons: nothing is read yet and the count is 0, or the
  // read is done and didn't find it. Both give an empty list here. The paragraph below says that
  // the invoice is gone only in the second case.
  const lines = invoice?.lines ?? [];
  return (
    <div data-inv-detail-lines="ready">
      {lines.length === 0 ? (
        <p className={styles.none} data-inv-detail-empty="">
          {read.value !== undefined && !invoice ? shared.invGone : t.invPageNoLines}
        </p>
      ) : (
        <ul className={styles.lines}>
          {lines.map(({ id, kind, name, costIqd }) => (
            <li key={id}>
              <span className={styles.kind} data-kind={kind}>
                {kind === "drug" ? t.invLineDrug : t.invLineProcedure}
              </span>
              <span className={styles.name} {...AUTO_DIR}>
                {name || UNTITLED_ITEM[lang]}
              </span>
              <Money parts={fmtIqdParts(costIqd, isAr)} />
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
