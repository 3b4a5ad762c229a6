/** A text with no more letters than that. The last one is "…" if some are left out. */
export function shorten(text: string, length: number): string {
  const letters = [...text];
  return letters.length > length ? `${letters.slice(0, length - 1).join("")}…` : text;
}
