// The period and the filters of the page. A phone keeps the filters behind a button.

import { useRef, useState } from "react";
import type { AnalyticsBundle } from "../../../data/records/analytics.ts";
import { ANALYTICS_RANGES, type AnalyticsRange } from "../../../data/records/analytics-filter.ts";
import { num } from "../../../data/tables/money.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { Chip } from "../Chip.tsx";
import { useAnalyticsTexts } from "../use-analytics-texts.ts";
import styles from "./FilterCard.module.css";
import { FilterRow } from "./FilterRow.tsx";
import { MonthsPicker } from "./MonthsPicker.tsx";
import { monthChoices } from "./month-choices.ts";
import type { FilterState } from "./use-filters.ts";

/**
 * `satisfies` makes a range without a label a type error, and `as const` keeps the exact names, so
 * that `t[LABELS[key]]` is checked against the texts.
 */
const LABELS = {
  "3m": "an3m",
  "6m": "an6m",
  "12m": "an12m",
  ytd: "anYtd",
} as const satisfies Record<AnalyticsRange, string>;

type FilterCardProps = {
  filters: FilterState;
  /** What the clinic knows to choose from, and which filter it has applied. */
  bundle: AnalyticsBundle;
};

/**
 * Holds nothing but whether the months dialog is open. The choices themselves live in `filters`,
 * and what they led to arrives in `bundle`, so the two can differ while a new report is on its
 * way.
 */
export function FilterCard({ filters, bundle }: FilterCardProps) {
  const { lang } = useStaff();
  const t = useAnalyticsTexts();
  const { isPhone } = usePhoneTier();
  const card = useRef<HTMLElement>(null);
  const lostFocus = useLostFocus(card);
  const [isPicking, setPicking] = useState(false);
  const choices = monthChoices(lang);
  const { period, isRowOpen } = filters;
  // A period is either a range or a list of months, never both. With months chosen this is null,
  // which leaves the range chips unpressed and fills the months chip instead.
  const range = "range" in period ? period.range : null;
  const months = "months" in period ? period.months : [];
  // Three outcomes: false unless exactly one month is chosen, its label if it is among the
  // choices, and undefined if it isn't, as with a month older than the 24 on offer. In the last
  // case the chip falls back to its general text. Two or more months show their count.
  const onlyMonth = months.length === 1 && choices.find(({ key }) => key === months[0])?.label;
  // The procedure and complaint filters are judged by what the report applied, the clinician by
  // what is chosen here. The period doesn't count as a filter, and `filters.clear` leaves it
  // alone. On a phone this also fills the button of a folded row, so that filters out of sight
  // still show.
  const isFiltered = bundle.analytics.activeFilter !== "none" || filters.clinician !== "all";

  // The negative `tabIndex` lets the section take focus from code without becoming a stop for the
  // Tab key. The months dialog is mounted anew at each opening, so its ticks start from the
  // applied months again.
  return (
    <section ref={card} tabIndex={-1} className={styles.card} {...lostFocus} data-screen-section="filters">
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like this */}
      <div role="group" aria-label={t.anRange} className={styles.period}>
        {!isPhone && <span className={styles.label}>{t.anRange}</span>}
        {ANALYTICS_RANGES.map((key) => (
          <Chip
            key={key}
            isFilled={key === range}
            aria-pressed={key === range}
            onClick={() => filters.setPeriod({ range: key })}
          >
            {t[LABELS[key]]}
          </Chip>
        ))}
        <Chip
          isFilled={range === null}
          aria-haspopup="dialog"
          aria-expanded={isPicking}
          onClick={() => setPicking(true)}
          data-role="an-months-toggle"
          data-an-months-count={months.length}
        >
          {months.length > 1 ? num(lang, t.anMonthsCount(months.length)) : onlyMonth || t.anMonthsChip}
          <Icon name="down" />
        </Chip>
        {isPhone && (
          <Chip
            isFilled={isRowOpen || isFiltered}
            aria-expanded={isRowOpen}
            onClick={() => filters.setRowOpen(!isRowOpen)}
            data-role="an-filters-toggle"
          >
            {t.anMoreFilters}
            <Icon name="fold" />
          </Chip>
        )}
      </div>
      {(!isPhone || isRowOpen) && <FilterRow filters={filters} bundle={bundle} isFiltered={isFiltered} />}
      {isPicking && (
        <MonthsPicker
          choices={choices}
          applied={months}
          onApply={(months) => filters.setPeriod({ months })}
          onClose={() => setPicking(false)}
        />
      )}
    </section>
  );
}
