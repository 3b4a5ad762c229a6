// A text that the public site has in both languages: two fields side by side, each in its own direction.
import { AreaField } from "../../../kit/fields/AreaField.tsx";
import { Field } from "../../../kit/fields/Field.tsx";
import type { Marks } from "../../../kit/marks.ts";
import { useSiteTexts } from "./use-site-texts.ts";

type TextPairProps<Name extends string> = {
  label: string;
  /** The fields are called so with "En" and "Ar" behind it. */
  name: Name;
  draft: Record<`${Name}En` | `${Name}Ar`, string>;
  change: (changes: Partial<Record<`${Name}En` | `${Name}Ar`, string>>) => void;
  isSaving: boolean;
  /** How long each may be. */
  limits: Record<`${Name}En` | `${Name}Ar`, number>;
  placeholder?: string;
  /** For longer texts: it is at least so high. */
  rows?: number;
  /** Attributes of a field by its name. */
  marksOf?: (field: string) => Marks;
};

export function TextPair<Name extends string>(props: TextPairProps<Name>) {
  const { label, name, draft, change, isSaving, limits, placeholder, rows, marksOf } = props;
  const t = useSiteTexts();
  return (["En", "Ar"] as const).map((ending) => {
    const field = `${name}${ending}` as const;
    const isArabic = ending === "Ar";
    const shared = {
      label: `${label} · ${isArabic ? t.webArabic : t.webEnglish}`,
      value: draft[field],
      onChange: (text: string) => change({ [field]: text } as Parameters<typeof change>[0]),
      maxLength: limits[field],
      placeholder,
      readOnly: isSaving,
      dir: isArabic ? "rtl" : "ltr",
      ...marksOf?.(field),
    };
    return rows ? <AreaField key={field} {...shared} rows={rows} /> : <Field key={field} {...shared} />;
  });
}
