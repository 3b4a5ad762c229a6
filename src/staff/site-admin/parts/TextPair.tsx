// A text that the public site has in both languages: two fields side by side, each in its own direction.
import { AreaField } from "../../../kit/fields/AreaField.tsx";
import { Field } from "../../../kit/fields/Field.tsx";
import type { Marks } from "../../../kit/marks.ts";
import { useSiteTexts } from "./use-site-texts.ts";

type Shared = {
  label: string;
  isSaving: boolean;
  placeholder?: string;
  /** For longer texts: it is at least so high. */
  rows?: number;
  /** Attributes of a field by its name. */
  marksOf?: (field: string) => Marks;
  /** The id of what is said about a fault in them. */
  faultId?: string;
};

type TextPairProps<Name extends string> = Shared & {
  /** The fields are called so with "En" and "Ar" behind it. */
  name: Name;
  draft: Record<`${Name}En` | `${Name}Ar`, string>;
  change: (changes: Partial<Record<`${Name}En` | `${Name}Ar`, string>>) => void;
  /** How long each may be. */
  limits: Record<`${Name}En` | `${Name}Ar`, number>;
};

export const TextPair = <Name extends string>({ name, ...pair }: TextPairProps<Name>) => (
  <NamedPair names={[`${name}En`, `${name}Ar`]} {...pair} />
);

type NamedPairProps<Field extends string> = Shared & {
  names: readonly [english: Field, arabic: Field];
  draft: Record<Field, string>;
  change: (changes: Partial<Record<Field, string>>) => void;
  limits: Record<Field, number>;
};

/** The same for two fields with any names. */
export function NamedPair<Name extends string>(props: NamedPairProps<Name>) {
  const { label, names, draft, change, isSaving, limits, placeholder, rows, marksOf, faultId } = props;
  const t = useSiteTexts();
  return names.map((field) => {
    const isArabic = field === names[1];
    const shared = {
      label: `${label} · ${isArabic ? t.webArabic : t.webEnglish}`,
      value: draft[field],
      onChange: (text: string) => change({ [field]: text } as Parameters<typeof change>[0]),
      maxLength: limits[field],
      placeholder,
      readOnly: isSaving,
      dir: isArabic ? "rtl" : "ltr",
      ...(faultId && { "aria-invalid": true, "aria-describedby": faultId }),
      ...marksOf?.(field),
    };
    return rows ? <AreaField key={field} {...shared} rows={rows} /> : <Field key={field} {...shared} />;
  });
}
