// What is written on a visit's page: the same fields for a new page and for one that is changed.
import type { VisitTexts } from "../../../../data/tables/visit-texts.ts";
import { AutoGrowTextarea } from "../../../../kit/AutoGrowTextarea.tsx";
import { glyphField } from "../../../workspace/glyphs/glyph-field.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./VisitTextFields.module.css";

type VisitTextFieldsProps = {
  texts: VisitTexts;
  onChange: (changes: Partial<VisitTexts>) => void;
  /** With the history of a new complaint. */
  isNewCategory: boolean;
  /** For texts that somebody has just asked to change. */
  autoFocus?: boolean;
  /** Begins the ids of the fields that take symbols. */
  glyphs: string;
};

export function VisitTextFields({ texts, onChange, isNewCategory, autoFocus, glyphs }: VisitTextFieldsProps) {
  const { t } = useStaff();
  const field = (name: keyof VisitTexts, placeholder: string, label = placeholder.replace("…", "")) => ({
    "data-field": "",
    dir: "auto",
    name,
    "aria-label": label,
    placeholder,
    value: texts[name],
    onChange: (event: { target: { value: string } }) => onChange({ [name]: event.target.value }),
  });
  const area = (name: keyof VisitTexts, label: string, id: string) => (
    <AutoGrowTextarea {...field(name, label)} {...glyphField(`${glyphs}:${id}`)} minRows={2} />
  );
  const hasHistory = isNewCategory || texts.presentIllness !== "" || texts.focusedHistory !== "";
  return (
    <div className={styles.fields}>
      <div className={styles.pair}>
        {/* biome-ignore lint/a11y/noAutofocus: the person has just asked to change these texts */}
        <input {...field("chiefComplaint", t.vd_chief)} autoFocus={autoFocus} />
        <input {...field("duration", t.vd_dur)} />
      </div>
      {hasHistory && area("presentIllness", t.vd_pi, "pi")}
      {hasHistory && area("focusedHistory", t.vd_fh, "fh")}
      {area("notes", t.vd_notes, "notes")}
      <input {...field("referral", t.referralPh, t.referredBy)} />
    </div>
  );
}
