// How clinics number teeth. Apart from the words of the tooth chart, which the home doesn't need.
export const TOOTH_NUMBERINGS = [
  { id: "fdi", ar: "FDI (دولي)", en: "FDI (ISO 3950)" },
  { id: "universal", ar: "Universal (أمريكي)", en: "Universal (US)" },
  { id: "palmer", ar: "Palmer", en: "Palmer" },
] as const;
export type ToothNumbering = (typeof TOOTH_NUMBERINGS)[number]["id"];

/** For clinics that haven't chosen another. */
export const DEFAULT_TOOTH_NUMBERING: ToothNumbering = "fdi";

export const isToothNumbering = (value: unknown): value is ToothNumbering =>
  TOOTH_NUMBERINGS.some(({ id }) => id === value);
