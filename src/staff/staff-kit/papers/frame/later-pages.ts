import { shorten } from "../../../../data/tables/shorten.ts";

/** So a clinic, a patient and an invoice share one line of the smallest paper. Few printers reach the edge below it. */
const LONGEST = 40;

const lineOf = (texts: string[]): string =>
  JSON.stringify(texts.map((text) => `\u2068${shorten(text, LONGEST)}\u2069 · `).join(""));

/**
 * Print styles for a paper of several pages. Loose pages get mixed up, so those after the first say whose they are and have a
 * number. Each text keeps its own direction, and the number reads from left to right.
 */
export const laterPages = (...texts: string[]): string => `
  @page {
    @bottom-center {
      content: ${lineOf(texts)} "\u2066" counter(page) " / " counter(pages) "\u2069";
      color: #4a524d;
      font: 8pt "Hanken Grotesk", "IBM Plex Sans Arabic", sans-serif;
    }
  }
  @page :first {
    @bottom-center { content: none; }
  }`;
