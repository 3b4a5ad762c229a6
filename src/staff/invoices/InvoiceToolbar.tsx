// Chooses which invoices are listed: a period, and a patient or a number.

import { useRef } from "react";
import { Icon } from "../../kit/Icon.tsx";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import styles from "./InvoiceToolbar.module.css";
import { INVOICE_PERIODS, type InvoicePeriod } from "./period.ts";
import { useInvoiceTexts } from "./use-invoice-texts.ts";

/**
 * Period and search are both controlled: the owner keeps the values, and this bar only reports
 * what was pressed or typed.
 */
type InvoiceToolbarProps = {
  period: InvoicePeriod;
  /**
   * Being a Record, it needs a text for every period, so a period added to the type fails to
   * compile until it is labelled.
   */
  labels: Record<InvoicePeriod, string>;
  onPeriod: (period: InvoicePeriod) => void;
  /** All periods are searched, so there is none to choose. */
  isSearched: boolean;
  /**
   * The text exactly as typed, spaces included. The screen trims it and waits for a pause before
   * it searches.
   */
  search: string;
  onSearch: (search: string) => void;
};

/**
 * During a search the screen passes "all" as the period, so that button shows as pressed and the
 * others are disabled. The chosen period is kept by the screen and is pressed again once the
 * search is empty.
 */
export function InvoiceToolbar(props: InvoiceToolbarProps) {
  const { period, labels, onPeriod, isSearched, search, onSearch } = props;
  const t = useInvoiceTexts();
  return (
    <div className={styles.bar}>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset has a look of its own */}
      <div className={styles.periods} role="group" aria-label={t.invPeriodAria}>
        {INVOICE_PERIODS.map((each) => (
          <button
            key={each}
            type="button"
            aria-pressed={each === period}
            disabled={isSearched && each !== period}
            onClick={() => onPeriod(each)}
            data-inv-period={each}
          >
            {labels[each]}
          </button>
        ))}
      </div>
      <Search search={search} onSearch={onSearch} />
    </div>
  );
}

function Search({ search, onSearch }: Pick<InvoiceToolbarProps, "search" | "onSearch">) {
  const t = useInvoiceTexts();
  // Needed only to give the focus back after clearing.
  const field = useRef<HTMLInputElement>(null);
  return (
    <div className={styles.search}>
      <span className={styles.glass} aria-hidden="true">
        <Icon name="search" />
      </span>
      <input
        ref={field}
        type="search"
        value={search}
        onChange={({ target }) => onSearch(target.value)}
        placeholder={t.invSearchPh}
        aria-label={t.invSearchPh}
        enterKeyHint="search"
        autoComplete="off"
        autoCorrect="off"
        spellCheck={false}
        data-field=""
        data-inv-search=""
        {...AUTO_DIR}
      />
      {search && (
        <button
          type="button"
          className={styles.clear}
          aria-label={t.invSearchClear}
          onClick={() => {
            // An empty search removes this very button on the next render. Without the focus call
            // below, the keyboard focus would be lost with it instead of returning to the field.
            onSearch("");
            field.current?.focus();
          }}
          data-inv-search-clear=""
        >
          <Icon name="cross" />
        </button>
      )}
    </div>
  );
}
