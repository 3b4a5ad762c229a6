// The editor of the chip that was pressed, and those of chips whose text isn't saved yet.
import type { ComponentProps } from "react";
import { InlineInput } from "../../../staff-kit/sections/InlineEdit.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { usePatientFilters } from "../../filters/use-patient-filters.ts";
import { useChart } from "../chart-context.tsx";
import styles from "./NamePanel.module.css";

/**
 * Read by `lang`, which must be one of these keys. The other labels come from `t`.
 */
const COPY = { en: { age: "Age" }, ar: { age: "العمر" } };

/**
 * Joins the category input to the datalist that `Categories` renders: the input's `list` and the
 * datalist's `id` have to be the same string, or no names are suggested.
 */
const CATEGORIES = "ad14-condition-categories";

type Field = Partial<ComponentProps<typeof InlineInput>> & { label: string };

export function ChipEditor() {
  const { t, lang } = useStaff();
  const { editor } = useChart();
  const category: Field = {
    label: t.conditionCategoryAdd,
    placeholder: t.conditionCategoryPh,
    list: CATEGORIES,
    saveMarks: { "data-cat-save": "" },
    cancelMarks: { "data-cat-cancel": "" },
  };
  // The keys are those the chips in HeadChips pass to `startEdit`; a chip whose key is missing
  // here would open no editor in this place. Both languages of the category share one object, and
  // the identity check below relies on that to add the suggestions.
  const fields: Record<string, Field> = {
    "id:mobilePhone": { label: t.mobile, placeholder: "+964…", type: "tel", inputMode: "tel", dir: "ltr" },
    "id:age": { label: COPY[lang].age, placeholder: t.agePh, inputMode: "numeric" },
    "cc:chip": { label: t.vd_chief, placeholder: t.n_cc_ph },
    "id:dentalConditionCategory": category,
    "id:dentalConditionCategoryAr": category,
  };
  // More than one editor can be open. They stand in the order of `fields`, not in the order in
  // which the chips were pressed.
  const edited = Object.entries(fields).filter(([key]) => editor.editing(key));
  return edited.map(([key, field]) => (
    <div key={key} className={styles.below}>
      <div className={styles.editor}>
        <span aria-hidden="true">{field.label}</span>
        <InlineInput {...editor.field(key)} {...field} />
      </div>
      {field === category && <Categories />}
    </div>
  ));
}

/** The names of the clinic's saved filters, because these find patients by their condition. */
function Categories() {
  const { filters } = usePatientFilters();
  // Two filters with the same label give one option, which also keeps the React keys unique.
  const labels = [...new Set(filters.map(({ label }) => label))];
  return (
    labels.length > 0 && (
      <datalist id={CATEGORIES}>
        {labels.map((label) => (
          <option key={label} value={label} />
        ))}
      </datalist>
    )
  );
}
