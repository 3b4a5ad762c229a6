export const LANGS = ["ar", "en"] as const;
export type Lang = (typeof LANGS)[number];

/** The text in the person's language, or the other one when that is empty. */
export function inLanguage(
  english: string | null | undefined,
  arabic: string | null | undefined,
  isAr: boolean,
): string {
  const [latin, arab] = [english?.trim(), arabic?.trim()];
  return (isAr ? arab || latin : latin || arab) || "";
}

type InBoth<Name extends string> = { [Field in Name | `${Name}Ar`]?: string };

/**
 * What to write when somebody has typed `text` over what `inLanguage` showed them. The other language keeps its own text,
 * unless that was the one they saw and have emptied.
 */
export function changeInLanguage<Name extends string>(
  name: Name,
  found: InBoth<Name>,
  text: string,
  isAr: boolean,
): InBoth<Name> {
  const [own, other] = isAr ? ([`${name}Ar`, name] as const) : ([name, `${name}Ar`] as const);
  return (text || found[own] ? { [own]: text } : { [own]: "", [other]: "" }) as InBoth<Name>;
}
