// The clinical narrative of a new patient. All of it can be written later.
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { GlyphButton } from "../../workspace/glyphs/GlyphButton.tsx";
import { glyphField } from "../../workspace/glyphs/glyph-field.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { NARRATIVE } from "../narrative.ts";
import styles from "./NarrativeFields.module.css";
import type { ChangeFields, PatientFields } from "./patient-fields.ts";

type NarrativeFieldsProps = { fields: PatientFields; onChange: ChangeFields };

/**
 * Order, keys and heights of the text areas come from `NARRATIVE`. Like the identifiers, it holds
 * no state and reports one changed field at a time.
 */
export function NarrativeFields({ fields, onChange }: NarrativeFieldsProps) {
  const { t } = useStaff();
  return (
    <div className={styles.grid} data-add-narrative="" data-testid="ap-sections-grid">
      {NARRATIVE.map(([key, field, lines]) => {
        // Built from the key alone, without `useId`, so it is the same in each render of the form
        // and would clash if two were on one page.
        const id = `add-narrative-${key}`;
        // The button and the text area must get the same string, since it is what links a chosen
        // symbol to its field.
        const glyphs = `add:${field}`;
        // The key picks the texts and `field` the patient's property: for "drug" the label is
        // `t.n_drug`, the placeholder `t.n_drug_ph`, and the patch `{ drugAllergy: … }`.
        return (
          <div key={key} className={styles.cell} data-ap-section={key}>
            <div className={styles.head}>
              <div className={styles.title}>
                {key === "cc" && <span className={styles.badge}>{t.firstVisitTag}</span>}
                <label htmlFor={id} data-add-narrative-title={key}>
                  {t[`n_${key}`]}
                </label>
              </div>
              <GlyphButton field={glyphs} />
            </div>
            <textarea
              {...AUTO_DIR}
              {...glyphField(glyphs)}
              id={id}
              name={field}
              className={styles.text}
              data-field=""
              rows={lines}
              placeholder={t[`n_${key}_ph`]}
              value={fields[field]}
              onChange={(event) => onChange({ [field]: event.target.value })}
            />
          </div>
        );
      })}
    </div>
  );
}
