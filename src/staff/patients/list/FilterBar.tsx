// Filters the patient list by sex, by the clinic's saved filters or their sections, and by registration date.

import { useState } from "react";
import { SEXES } from "../../../data/records/patients.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { FilterGroup } from "../filters/group-filters.ts";
import { PatientFilterManagerDialog } from "../filters/PatientFilterManagerDialog.tsx";
import type { PatientFilters } from "../filters/use-patient-filters.ts";
import { ChipButton } from "./ChipButton.tsx";
import { ChipLine } from "./ChipLine.tsx";
import { DateFilter } from "./DateFilter.tsx";
import styles from "./FilterBar.module.css";
import {
  type ChangeChoices,
  type Chip,
  type Effective,
  hasChoices,
  type ListChoices,
  NO_CHOICES,
  shownChips,
} from "./filter-choices.ts";

type FilterBarProps = {
  /**
   * The bar keeps no copy of the choices. Each chip reports a change through onChange and looks
   * pressed only when the new choices come back as props.
   */
  choices: ListChoices;
  onChange: ChangeChoices;
  pf: PatientFilters;
  /** Empty when single filters are offered instead. */
  sections: FilterGroup[];
  /**
   * What the choices come to once the sections and filters are known. It decides which chip must
   * stay in view, while the pressed look follows the choices themselves.
   */
  effective: Effective;
  /** The filter dialog was closed, and the saved filters may have changed. */
  onManaged: () => void;
  /** The server has refused the dates. */
  isWithoutDates: boolean;
};

/**
 * Sex, saved filters and dates each send only their own part of the choices, and null takes a part
 * back. The button for managing filters doesn't depend on pf.status, so it is there even when the
 * filters could not be loaded. Clearing sends the whole of NO_CHOICES at once.
 */
export function FilterBar(props: FilterBarProps) {
  const { choices, onChange, pf, sections, effective, onManaged, isWithoutDates } = props;
  const { t } = useStaff();
  const { isPhone } = usePhoneTier();
  // The dialog is mounted only while this is true, so it starts afresh each time it is opened.
  const [isManaging, setManaging] = useState(false);
  // Reports every closing, also one with Escape after which nothing has changed. The bar doesn't
  // compare the filters before and after. The list then asks its last question again, because the
  // keywords behind the same filter id may be different now.
  const closeManager = () => {
    setManaging(false);
    onManaged();
  };
  const { sex } = choices;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset has a look of its own
    <div className={styles.bar} role="group" aria-label={t.filtersLabel} data-role="profiles-filters">
      <ChipLine>
        {SEXES.map((one) => (
          <ChipButton
            key={one}
            isPressed={sex === one}
            onClick={() => onChange({ sex: sex === one ? null : one })}
            data-filter-sex={one}
          >
            {t[one]}
          </ChipButton>
        ))}
        <span className={styles.divider} />
        {pf.status === "loading" && <span className={styles.note}>{t.filtersChipLoading}</span>}
        {pf.status === "error" && (
          <span className={styles.note} data-role="profiles-filters-error">
            {t.filtersChipError}
          </span>
        )}
        {pf.status === "ready" && <SavedChips {...{ choices, onChange, pf, sections, effective }} />}
        <button
          type="button"
          className={styles.action}
          aria-label={t.manageFiltersAria}
          onClick={() => setManaging(true)}
          data-role="filters-manage-open"
        >
          <Icon name="gear" /> {t.manageFilters}
        </button>
      </ChipLine>
      <span className={styles.divider} />
      <DateFilter {...{ choices, onChange, isWithoutDates }} />
      {hasChoices(choices) && (
        <button
          type="button"
          className={`${styles.action} ${styles.clear}`}
          aria-label={t.filterClear}
          onClick={() => onChange(NO_CHOICES)}
          data-role="filter-clear"
        >
          {!isPhone && t.filterClear} <Icon name="cross" />
        </button>
      )}
      {isManaging && <PatientFilterManagerDialog pf={pf} onClose={closeManager} />}
    </div>
  );
}

type SavedChipsProps = Omit<FilterBarProps, "onManaged" | "isWithoutDates">;

/** A chip for each section or, in a clinic without sections, for each filter. */
function SavedChips({ choices, onChange, pf, sections, effective }: SavedChipsProps) {
  const { t } = useStaff();
  // How many chips show before the rest are folded away. With nine filters a wide screen hides one
  // and a phone hides five.
  const cap = usePhoneTier().isPhone ? 4 : 8;
  // Lives as long as this component, which the bar renders only while the filters are ready. If
  // they leave that state, the chips are folded again afterwards.
  const [isExpanded, setExpanded] = useState(false);
  const hasSections = sections.length > 0;
  // A section's key takes the place of an id, so that folding and counting work alike for sections
  // and filters.
  const chips: Chip[] = hasSections ? sections.map(({ key, label }) => ({ id: key, label })) : pf.filters;
  // Must be an id from the same list as the chips: a section's key where there are sections,
  // otherwise a filter's id.
  const active = hasSections ? (effective.section?.key ?? null) : effective.filterId;
  // The active chip is passed along so that folding doesn't hide it. If the ninth of nine filters
  // is chosen, all nine stay, and with nothing hidden there is no button for more.
  const shown = isExpanded ? chips : shownChips(chips, active, cap);
  // Zero while expanded, so the buttons for more and for less never stand side by side.
  const hidden = chips.length - shown.length;
  // Pressing a section also sends filterId null, or a filter of the former section would stay
  // chosen. The label goes into the spoken text through a function, because in a plain replacement
  // string characters such as "$&" have a meaning of their own.
  return (
    <>
      {shown.map(({ id, label }) =>
        hasSections ? (
          <ChipButton
            key={id}
            isPressed={choices.sectionKey === id}
            aria-label={t.sectionChipAria.replace("{label}", () => label)}
            onClick={() => onChange({ filterId: null, sectionKey: choices.sectionKey === id ? null : id })}
            data-section-key={id}
          >
            {label}
          </ChipButton>
        ) : (
          <FilterChip key={id} filter={{ id, label }} {...{ choices, onChange }} />
        ),
      )}
      {hidden > 0 && (
        <button
          type="button"
          className={styles.action}
          onClick={() => setExpanded(true)}
          data-role="filter-cats-more"
        >
          {t.filterMore(hidden)}
        </button>
      )}
      {isExpanded && chips.length > cap && (
        <button
          type="button"
          className={styles.action}
          onClick={() => setExpanded(false)}
          data-role="filter-cats-less"
        >
          {t.filterLess}
        </button>
      )}
    </>
  );
}

type FilterChipProps = { filter: Chip; choices: ListChoices; onChange: ChangeChoices };

/**
 * Sends filterId alone and leaves sectionKey as it is, so the section around a chosen filter stays
 * open. Pressing the chosen filter again sends null.
 */
export function FilterChip({ filter: { id, label }, choices, onChange }: FilterChipProps) {
  const isPressed = choices.filterId === id;
  return (
    <ChipButton
      isPressed={isPressed}
      onClick={() => onChange({ filterId: isPressed ? null : id })}
      data-filter-id={id}
    >
      {label}
    </ChipButton>
  );
}
