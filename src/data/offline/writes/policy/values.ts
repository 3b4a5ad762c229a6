// Arguments of waiting writes and kept copies are read with these, so that a missing value breaks nothing.

export const text = (value: unknown): string => (typeof value === "string" ? value : "");

/** Of a text the number at its start. 0 for anything that is no number. */
export function number(value: unknown): number {
  const read = typeof value === "number" ? value : Number.parseFloat(text(value));
  return Number.isFinite(read) ? read : 0;
}

export const listOf = <T>(value: unknown): T[] => (Array.isArray(value) ? value : []);
