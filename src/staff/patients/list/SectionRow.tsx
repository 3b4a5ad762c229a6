// The saved filters of the chosen section.
import { useState } from "react";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { FilterGroup } from "../filters/group-filters.ts";
import { ChipLine } from "./ChipLine.tsx";
import { FilterChip } from "./FilterBar.tsx";
import { type ChangeChoices, type ListChoices, searchFilters } from "./filter-choices.ts";
import styles from "./SectionRow.module.css";

/** With more filters than this there is a search field. */
const FEW = 4;

type SectionRowProps = { section: FilterGroup; choices: ListChoices; onChange: ChangeChoices };

/**
 * The typed text only narrows which chips are drawn and never reaches choices, so a chosen filter
 * stays in force while its chip is hidden. The parent keys this component by section, so another
 * section starts with an empty search.
 */
export function SectionRow({ section, choices, onChange }: SectionRowProps) {
  const { t } = useStaff();
  const [typed, setTyped] = useState("");
  // Counts all filters of the section, not the found ones, so the field doesn't vanish while
  // typing narrows the chips. Four filters show no field, five do.
  const isLong = section.filters.length > FEW;
  const found = isLong ? searchFilters(section, typed) : section.filters;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset has a look of its own
    <div className={styles.row} role="group" aria-label={section.label} data-role="profiles-section-row">
      <span className={styles.label} {...AUTO_DIR}>
        {section.label}
      </span>
      <span className={styles.divider} />
      {isLong && (
        <input
          type="search"
          className={styles.search}
          value={typed}
          onChange={(event) => setTyped(event.target.value)}
          placeholder={t.filterSearchPh}
          aria-label={t.filterSearchAria}
          autoComplete="off"
          data-field=""
          data-section-search=""
          {...AUTO_DIR}
        />
      )}
      <ChipLine>
        {found.map((filter) => (
          <FilterChip key={filter.id} {...{ filter, choices, onChange }} />
        ))}
      </ChipLine>
      {found.length === 0 && (
        <p className={styles.none} role="status" data-role="section-search-none">
          {typed.trim() ? <NoMatch typed={typed.trim()} /> : t.sectionNoFilters}
        </p>
      )}
    </div>
  );
}

/**
 * The translated sentence is cut at its placeholder: "Nothing for {q}." gives "Nothing for " and
 * ".". The bdi element isolates the typed text, so a Latin word inside an Arabic sentence doesn't
 * disturb the order of the words around it.
 */
function NoMatch({ typed }: { typed: string }) {
  const [before, after] = useStaff().t.filterSearchNone.split("{q}");
  return (
    <>
      {before}
      <bdi>{typed}</bdi>
      {after}
    </>
  );
}
