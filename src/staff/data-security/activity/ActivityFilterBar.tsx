// Chooses which entries of the activity log are listed: days, a member of the staff, a kind of action, an area.
import type { ReactNode } from "react";
import type { ActivityFilters } from "../../../data/api/clinic/administration.ts";
import type { Marks } from "../../../kit/marks.ts";
import { StaffDatePicker } from "../../staff-kit/date-picker/StaffDatePicker.tsx";
import "../../staff-kit/sections/tap44.css";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./ActivityFilterBar.module.css";
import { ACTIVITY_TEXTS } from "./activity-texts.ts";
import { actionPhrase, type StaffNames } from "./describe-activity.ts";
import { NO_FILTERS } from "./use-activity-log.ts";

/**
 * The bar is controlled: it keeps no filter state of its own, so what it shows changes only when
 * the parent passes the new filters back in.
 */
type ActivityFilterBarProps = {
  filters: ActivityFilters;
  /**
   * Gets the complete set of filters, not just the field that changed, so the parent can store it
   * as it is.
   */
  onChange: (filters: ActivityFilters) => void;
  /**
   * Pairs of staff id and name. The id is what gets filtered by and the name is only shown, so two
   * people who share a name remain two choices.
   */
  names: StaffNames;
  /** The codes to choose from. */
  actions: string[];
};

export function ActivityFilterBar({ filters, onChange, names, actions }: ActivityFilterBarProps) {
  const { lang } = useStaff();
  const texts = ACTIVITY_TEXTS[lang];
  // The current filters are spread first and the change last, so the other fields stay: choosing a
  // member of the staff keeps the days already picked.
  const set = (change: Partial<ActivityFilters>) => onChange({ ...filters, ...change });
  // Inside onChange, day is the picked value and hides this function. The computed key writes that
  // value to from or to.
  const day = (name: "from" | "to", label: string) => (
    <div className={styles.field}>
      <span>{label}</span>
      <StaffDatePicker
        value={filters[name]}
        onChange={(day) => set({ [name]: day })}
        allowClear
        aria-label={label}
        dataAttrs={{ [`data-activity-filter-${name}`]: "" }}
      />
    </div>
  );
  // Each code travels with its phrase, because the select hands on the code while people look for
  // the phrase. Sorting follows the language on screen. It works on the new array from map, so the
  // actions prop keeps its order.
  const phrases = actions
    .map((action) => [action, actionPhrase(action, lang)] as const)
    .sort(([, one], [, other]) => one.localeCompare(other, lang));
  // The button that clears appears once some filter is set. Among the areas, pressing the one that
  // is already on goes back to all areas, so Billing pressed twice filters nothing.
  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like this */}
      <div className={styles.bar} role="group" aria-label={texts.filtersLabel} data-activity-filters="">
        {day("from", texts.fromLabel)}
        {day("to", texts.toLabel)}
        <Choice
          label={texts.actorLabel}
          all={texts.actorAll}
          value={filters.actor}
          onChange={(actor) => set({ actor })}
          data-activity-filter-actor=""
        >
          {[...names].map(([id, name]) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </Choice>
        <Choice
          label={texts.actionLabel}
          all={texts.actionAll}
          value={filters.action}
          onChange={(action) => set({ action })}
          data-activity-filter-action=""
        >
          {phrases.map(([action, phrase]) => (
            <option key={action} value={action}>
              {phrase}
            </option>
          ))}
        </Choice>
        {Object.values(filters).some(Boolean) && (
          <button
            type="button"
            className={styles.clear}
            data-btn="back"
            onClick={() => onChange(NO_FILTERS)}
            data-activity-clear-filters=""
          >
            {texts.clearFilters}
          </button>
        )}
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like this */}
      <div
        className={styles.areas}
        role="group"
        aria-label={texts.sectionLabel}
        data-activity-section-filters=""
      >
        {Object.entries({ "": texts.sectionAll, ...texts.sectionNames }).map(([section, name]) => (
          <button
            key={section}
            type="button"
            className={styles.area}
            aria-pressed={filters.section === section}
            onClick={() => set({ section: filters.section === section ? "" : section })}
            data-seg="1"
            data-tap44=""
            data-activity-filter-section={section}
          >
            {name}
          </button>
        ))}
      </div>
    </>
  );
}

type ChoiceProps = Marks & {
  label: string;
  /** The first choice, which filters nothing. */
  all: string;
  value: string;
  onChange: (value: string) => void;
  children: ReactNode;
};

/**
 * The value isn't picked out here: it stays among the rest props and reaches the select with the
 * marks. onChange has to be picked out, since the spread comes last and would otherwise replace
 * the handler that unwraps the event.
 */
const Choice = ({ label, all, onChange, children, ...select }: ChoiceProps) => (
  <label className={styles.field}>
    <span>{label}</span>
    <select data-field="" onChange={({ target }) => onChange(target.value)} {...select}>
      <option value="">{all}</option>
      {children}
    </select>
  </label>
);
