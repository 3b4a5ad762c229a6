/** Of a pair of texts the one in the person's language, or the other one where nobody has written it. */
export function inLanguage(
  english: string | null | undefined,
  arabic: string | null | undefined,
  isAr: boolean,
): string {
  const [latin, arab] = [english?.trim(), arabic?.trim()];
  return (isAr ? arab || latin : latin || arab) || "";
}
