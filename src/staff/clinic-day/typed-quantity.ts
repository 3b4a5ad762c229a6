// Quantities as people type them, of the stock and of what is used or booked.
import { bothQuantities, readQuantity } from "../../data/tables/typed-number.ts";
import type { Lang } from "../../shell/boot/language.ts";

const COPY = {
  en: (whole: number, decimal: number) => `Type ${whole} or ${decimal}: what stands there can mean either.`,
  ar: (whole: number, decimal: number) => `اكتب ${whole} أو ${decimal}، فالرقم المكتوب يحتمل المعنيين.`,
};

/** Units are whole, and at least one; null is any other text. */
export function readUnits(text: string): number | null {
  const units = readQuantity(text);
  return units && Number.isInteger(units) ? units : null;
}

/** What to say of a text that was not taken. `refused` is for one that is no number at all, or a wrong one. */
export function whyNoNumber(text: string, lang: Lang, refused: string): string {
  const both = bothQuantities(text);
  return both ? COPY[lang](...both) : refused;
}
