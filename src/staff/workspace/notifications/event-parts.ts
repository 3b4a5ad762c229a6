const ARABIC = /[\u0600-\u06ff]/;
const LATIN = /[a-z]/i;

/**
 * The parts of an alert that the server puts together. It names the event in both languages, Arabic first
 * ("name · وصل · arrived · time"); readers see it in their own.
 */
export function eventParts(body: string, isAr: boolean): string[] {
  const parts = body.split(" · ");
  const inArabic = parts.findIndex(
    (part, at) => at > 0 && ARABIC.test(part) && LATIN.test(parts[at + 1] ?? ""),
  );
  if (inArabic < 0) return parts;
  const otherLanguage = isAr ? inArabic + 1 : inArabic;
  return parts.filter((_, at) => at !== otherLanguage);
}
