// What the page would print, read back from a PDF of it.
import type { Page } from "@playwright/test";
import { getDocument } from "pdfjs-dist/legacy/build/pdf.mjs";

/** `topMm` is the room above the first text. */
export type PrintedPage = { widthMm: number; heightMm: number; topMm: number; text: string };

const MM_PER_POINT = 25.4 / 72;

/** Arabic has the plain forms of its letters. */
export async function printed(page: Page): Promise<PrintedPage[]> {
  const data = new Uint8Array(await page.pdf({ preferCSSPageSize: true, printBackground: true }));
  const document = await getDocument({ data, verbosity: 0 }).promise;
  const pages: PrintedPage[] = [];
  for (let number = 1; number <= document.numPages; number++) {
    const sheet = await document.getPage(number);
    const { width, height } = sheet.getViewport({ scale: 1 });
    const { items } = await sheet.getTextContent();
    const pieces = items.flatMap((item) => ("str" in item ? [item.hasEOL ? `${item.str}\n` : item.str] : []));
    const tops = items.flatMap((item) =>
      "str" in item && item.str.trim() ? [height - item.transform[5] - item.height] : [],
    );
    pages.push({
      widthMm: Math.round(width * MM_PER_POINT),
      heightMm: Math.round(height * MM_PER_POINT),
      topMm: Math.min(...tops) * MM_PER_POINT,
      text: inReadingOrder(pieces).normalize("NFKC"),
    });
  }
  await document.destroy();
  return pages;
}

const ARABIC = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;
const DIGITS = /^[٠-٩٫٬]+$/;
const NEUTRAL = /^[^\p{L}\p{N}\n]*$/u;

/** The PDF has its pieces from left to right, mostly single letters. Here, stretches of Arabic are turned around,
 *  but for their numbers, whose zeros are pieces of their own. */
function inReadingOrder(pieces: string[]): string {
  let text = "";
  let arabic: string[] = [];
  const endStretch = () => {
    const after: string[] = [];
    while (arabic.length > 0 && !ARABIC.test(arabic.at(-1) ?? "")) after.unshift(arabic.pop() ?? "");
    text += arabic.reverse().join("") + after.join("");
    arabic = [];
  };
  for (const piece of pieces) {
    const line = piece.endsWith("\n");
    const isArabic = ARABIC.test(piece) || (arabic.length > 0 && NEUTRAL.test(piece));
    const isWithinNumber = DIGITS.test(piece.trimEnd()) && DIGITS.test(arabic.at(-1) ?? "");
    if (isWithinNumber) arabic.push(arabic.pop() + piece.trimEnd());
    else if (isArabic) arabic.push(piece.trimEnd() || piece.replace("\n", ""));
    if (!isArabic || line) endStretch();
    if (!isArabic) text += piece;
    else if (line) text += "\n";
  }
  endStretch();
  return text;
}
