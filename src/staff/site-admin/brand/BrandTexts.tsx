// Texts of the brand, each in both languages.
import { Fragment } from "react";
import { BRAND_TEXTS } from "../../../data/tables/site-limits.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { NamedPair } from "../parts/TextPair.tsx";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import type { BrandForm, TextRow } from "./brand-fields.ts";

/** What every part of the form needs. Nobody can type while `isSaving`. */
export type FormPart = {
  fields: BrandForm;
  change: (changes: Partial<BrandForm>) => void;
  isSaving: boolean;
};

/** `isChecked`: somebody wanted to save, so faults are told. */
export type CheckedPart = FormPart & { isChecked: boolean };

type BrandTextsProps = FormPart & {
  rows: readonly TextRow[];
  /** The id of what is said about a fault in them. */
  faultId?: string;
};

export function BrandTexts({ rows, fields, ...pair }: BrandTextsProps) {
  const t = useSiteTexts();
  return rows.map(({ label, placeholder, hint, ...row }) => (
    <Fragment key={label}>
      <div className={form.langGrid}>
        <NamedPair
          {...pair}
          {...row}
          draft={fields}
          limits={BRAND_TEXTS}
          label={t[label]}
          placeholder={placeholder && t[placeholder]}
        />
      </div>
      {hint && <p className={form.hint}>{t[hint]}</p>}
    </Fragment>
  ));
}
