/** The text in the person's language, or the other one when that is empty. */
export function inLanguage(
  english: string | null | undefined,
  arabic: string | null | undefined,
  isAr: boolean,
): string {
  const [latin, arab] = [english?.trim(), arabic?.trim()];
  return (isAr ? arab || latin : latin || arab) || "";
}
