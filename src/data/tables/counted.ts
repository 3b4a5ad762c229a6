// Counted things as people read them: "1 file", "3 files". In Arabic the noun changes with the number, so the whole
// phrase is chosen by the number.

/** `{n}` stands for the number, in Western digits. A form may name it instead: "ملفان". */
type Forms = {
  en: { one: string; other: string };
  /** In this order for 0, 1, 2, 3–10, 11–99 and 100. Larger ones go by their last two digits, 101 and 102 like 100. */
  ar: { zero?: string; one: string; two: string; few: string; many?: string; other: string };
};

const RULES = { en: new Intl.PluralRules("en"), ar: new Intl.PluralRules("ar") };

/** In Arabic 0 reads like 3 and 11 like 100 unless they have their own form. */
export function counted<Lang extends keyof Forms>(lang: Lang, forms: Forms[Lang]): (n: number) => string {
  const given: Partial<Record<Intl.LDMLPluralRule, string>> & { other: string } = forms;
  const all = { ...given, zero: given.zero ?? given.few };
  return (n) => (all[RULES[lang].select(n)] ?? all.other).replace("{n}", `${n}`);
}
