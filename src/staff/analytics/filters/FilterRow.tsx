// What narrows the figures: one procedure or drug, or one chief complaint, and whose visits they are.

import { type ReactNode, useId } from "react";
import type { AnalyticsBundle, AnalyticsReport } from "../../../data/records/analytics.ts";
import { GENERAL_COMPLAINT } from "../../../data/tables/invoice-words.ts";
import { staffLabel } from "../../../data/tables/staff-label.ts";
import { Icon } from "../../../kit/Icon.tsx";
import type { Marks } from "../../../kit/marks.ts";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useAnalyticsTexts } from "../use-analytics-texts.ts";
import styles from "./FilterRow.module.css";
import type { FilterState } from "./use-filters.ts";

/**
 * Follows the name of a clinician whose `hasLeft` is set, after a dot.
 */
const COPY = { en: { former: "former colleague" }, ar: { former: "سابقاً" } };

type FilterRowProps = { filters: FilterState; bundle: AnalyticsBundle; isFiltered: boolean };

/**
 * Draws three lists and a button to clear them, and keeps no state of its own. A choice goes
 * straight to the setters in `filters`. There, choosing a procedure or drug puts the complaint
 * back to "all", and the other way round.
 */
export function FilterRow({ filters, bundle, isFiltered }: FilterRowProps) {
  const { isAr, lang } = useStaff();
  const t = useAnalyticsTexts();
  // The options and `activeFilter` come with the report. Whichever of the two filters it applied
  // locks the other list: with "chief" applied, the procedure list stays disabled until a report
  // arrives that no longer has it, for example after "All" or the clear button.
  const { activeFilter, procOptions, chiefOptions } = bundle.analytics;
  const { procdrug, chief, clinician } = filters;
  // `wasDentist` lets people in whatever their present role, so their visits can still be picked.
  // "shared" is no person, hence its own option after the list. For a single clinician a tag says
  // that shared visits are included, which would be pointless for "all" or "shared".
  const clinicians = bundle.staff.filter(({ role, wasDentist }) => role === "clinician" || wasDentist);
  // Every option has its value: browsers take line breaks and double blanks out of a text that stands for it.
  return (
    <div className={styles.row}>
      <FilterSelect
        label={t.anProcedure}
        value={procdrug}
        onChange={filters.setProcdrug}
        disabled={activeFilter === "chief"}
      >
        <ItemGroup label={t.anGrpProc} kind="procedure" items={procOptions} />
        <ItemGroup label={t.anGrpDrug} kind="drug" items={procOptions} />
      </FilterSelect>
      <Mark />
      <FilterSelect
        label={t.anTreatment}
        value={chief}
        onChange={filters.setChief}
        disabled={activeFilter === "procdrug"}
      >
        {chiefOptions.map((complaint) => (
          <option key={complaint} value={complaint}>
            {complaint === GENERAL_COMPLAINT.en ? GENERAL_COMPLAINT[lang] : complaint}
          </option>
        ))}
      </FilterSelect>
      <Mark endsLine />
      <FilterSelect
        label={t.anClinician}
        value={clinician}
        onChange={filters.setClinician}
        data-an-clinician=""
      >
        {clinicians.map((member) => (
          <option key={member.id} value={member.id}>
            {staffLabel(member, isAr)}
            {member.hasLeft && ` · ${COPY[lang].former}`}
          </option>
        ))}
        <option value="shared">{t.anSharedOnly}</option>
      </FilterSelect>
      {clinician !== "all" && clinician !== "shared" && <span className={styles.tag}>{t.anInclShared}</span>}
      {isFiltered && (
        <button type="button" className={styles.clear} onClick={filters.clear}>
          <Icon name="cross" />
          {t.anClear}
        </button>
      )}
    </div>
  );
}

/** Where the row takes two lines, the first one ends here. */
const Mark = ({ endsLine = false }) => (
  <span className={endsLine ? styles.lineEnd : styles.mark} aria-hidden="true">
    |
  </span>
);

/**
 * The marks are data attributes such as `data-an-clinician`. They travel through the component to
 * the `select` element itself.
 */
type FilterSelectProps = Marks & {
  label: string;
  /**
   * "all" picks the first choice, which `FilterSelect` adds itself. The same word stands for no
   * filter in `use-filters.ts`, so the two must change together.
   */
  value: string;
  /**
   * Gets the chosen value and not the event, so that a setter from `filters` can be passed as it
   * is.
   */
  onChange: (value: string) => void;
  disabled?: boolean;
  /** The choices after "All". */
  children: ReactNode;
};

/** A phone has no room for the label, so there the first choice says what the list is about. */
function FilterSelect({ label, onChange, children, ...select }: FilterSelectProps) {
  const t = useAnalyticsTexts();
  const { isPhone } = usePhoneTier();
  // Ties the label to its list. Several lists stand in one row, so a fixed id would clash.
  const id = useId();
  // `value`, `disabled` and the marks are spread last and would win over an attribute of the same
  // name set before them. On a phone the label element is gone, so `aria-label` names the list
  // there.
  return (
    <div className={`${styles.field} ${select.disabled ? styles.disabled : ""}`}>
      {!isPhone && <label htmlFor={id}>{label}</label>}
      <select
        id={id}
        aria-label={isPhone ? label : undefined}
        onChange={(event) => onChange(event.target.value)}
        data-field=""
        {...select}
      >
        <option value="all">{isPhone ? `${label}: ${t.anAll}` : t.anAll}</option>
        {children}
      </select>
    </div>
  );
}

type Items = AnalyticsReport["procOptions"];

/**
 * Procedures and drugs come in one mixed list, and each group picks out its kind. The value of an
 * option is the bare name, which is what `setProcdrug` stores.
 */
function ItemGroup({ label, kind, items }: { label: string; kind: Items[number]["kind"]; items: Items }) {
  const ofKind = items.filter((item) => item.kind === kind);
  // Without this, a clinic with no drugs to choose from would see a heading with nothing under it.
  if (ofKind.length === 0) return null;
  return (
    <optgroup label={label}>
      {ofKind.map(({ name }) => (
        <option key={name} value={name}>
          {name}
        </option>
      ))}
    </optgroup>
  );
}
