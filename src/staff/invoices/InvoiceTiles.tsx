// What the listed invoices come to. The tile of those that need attention narrows the list to them.
import type { ReactNode } from "react";
import { fmtExactMoneyParts } from "../../data/tables/money.ts";
import { joinParts } from "../../kit/join-parts.tsx";
import { SkeletonBlock } from "../../kit/skeletons/Skeletons.tsx";
import { Money } from "../staff-kit/payments/Money.tsx";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./InvoiceTiles.module.css";
import type { InvoicePage } from "./invoice-rows.ts";
import { useInvoiceTexts } from "./use-invoice-texts.ts";

/**
 * One object carries all figures, so the tiles go from unread to known together and can't mix the
 * sums of two readings.
 */
type InvoiceTilesProps = {
  /** Null when the invoices can't be read. Undefined until they are. */
  figures: InvoicePage | null | undefined;
  /** The figures are still those of the period or search before. */
  isBehind: boolean;
  /**
   * Names the period that is really read, which during a search is all time and not the one chosen
   * before.
   */
  periodLabel: string;
  isAttentionOnly: boolean;
  /**
   * Gets the state wanted next, not a toggle signal; the caller keeps it and passes it back as
   * isAttentionOnly.
   */
  onAttentionOnly: (isOn: boolean) => void;
};

/**
 * Stateless: the figures may lag behind the chosen period, and then aria-busy says so while the
 * numbers stay in place. The attention tone has three outcomes: "warn" for a count such as 41,
 * "ok" for 0, and no attribute while the figures are null or undefined, so that unread never looks
 * settled.
 */
export function InvoiceTiles(props: InvoiceTilesProps) {
  const { figures, isBehind, periodLabel, isAttentionOnly, onAttentionOnly } = props;
  const { t: shared, lang } = useStaff();
  const t = useInvoiceTexts();
  // Tests the figures object and not the number in it, so a count of 0 is written as 0. Null gives
  // a dash and undefined a skeleton, which keeps "can't be read" apart from "not read yet".
  const show = (write: (known: InvoicePage) => ReactNode) =>
    figures ? write(figures) : figures === null ? "—" : <SkeletonBlock w="5ch" h="0.8em" />;
  // The hint under the total holds a non-breaking space until the figures are there, because an
  // empty paragraph would collapse and the tile would grow once they arrive.
  return (
    <div className={styles.tiles} aria-busy={isBehind}>
      <div className={styles.hero} data-inv-hero="">
        <p className={styles.label}>{joinParts([t.invTotalLabel, periodLabel])}</p>
        <p className={styles.total} data-inv-total="">
          {show(({ filteredTotalIqd }) => (
            <Money parts={fmtExactMoneyParts(lang, filteredTotalIqd / 1000)} />
          ))}
        </p>
        <p className={styles.hint}>
          {figures
            ? joinParts([
                shared.invInvoicesWord(figures.matched),
                shared.invPatientsWord(figures.patientCount),
              ])
            : "\u00a0"}
        </p>
      </div>
      <div className={styles.tile}>
        <p className={styles.label}>{t.invCountLabel}</p>
        <p className={styles.value}>{show(({ matched }) => matched)}</p>
      </div>
      <button
        type="button"
        className={styles.tile}
        aria-pressed={isAttentionOnly}
        onClick={() => onAttentionOnly(!isAttentionOnly)}
        data-inv-attention=""
      >
        <span className={styles.label}>{t.invAttentionLabel}</span>
        <span className={styles.value} data-tone={figures?.attentionCount ? "warn" : figures && "ok"}>
          {show(({ attentionCount }) => attentionCount)}
        </span>
        <span className={styles.hint}>{isAttentionOnly ? t.invShowAll : t.invAttentionHint}</span>
      </button>
    </div>
  );
}
