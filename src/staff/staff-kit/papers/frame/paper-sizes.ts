// The papers that the clinic prints on.
export type Paper = "A5" | "A4";

export const PAPERS: Record<Paper, { widthMm: number; heightMm: number; marginMm: number }> = {
  A5: { widthMm: 148, heightMm: 210, marginMm: 11 },
  A4: { widthMm: 210, heightMm: 297, marginMm: 14 },
};

/** The browser may print a line of its own there, such as the page's title, down to 11 mm below the edge. */
export const TOP_MM = 14;

/** In the order of CSS. */
export const marginsOf = (paper: Paper): string => {
  const { marginMm } = PAPERS[paper];
  return `${TOP_MM}mm ${marginMm}mm ${marginMm}mm`;
};

/** Tells the printer the size of the page. */
export const pageRule = (paper: Paper): string =>
  `@page { size: ${paper} portrait; margin: ${marginsOf(paper)}; }`;
