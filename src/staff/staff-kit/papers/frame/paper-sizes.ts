// The papers that the clinic prints on.
export type Paper = "A5" | "A4";

export const PAPERS: Record<Paper, { widthMm: number; heightMm: number; marginMm: number }> = {
  A5: { widthMm: 148, heightMm: 210, marginMm: 11 },
  A4: { widthMm: 210, heightMm: 297, marginMm: 14 },
};

/** Tells the printer the size of the page. */
export const pageRule = (paper: Paper): string =>
  `@page { size: ${paper} portrait; margin: ${PAPERS[paper].marginMm}mm; }`;
