// For tests: what people read in a PDF or a Word file.
import { getDocument } from "pdfjs-dist/legacy/build/pdf.mjs";
import { MEBIBYTE } from "../file-kinds.ts";
import { unzip } from "./unzip.ts";

/** The lines of each page as they are seen, from left to right. The letters of an Arabic word are in order. */
export async function readPdf(bytes: Uint8Array): Promise<string[][]> {
  const pdf = await getDocument({ data: Uint8Array.from(bytes), verbosity: 0 }).promise;
  const pages: string[][] = [];
  for (let number = 1; number <= pdf.numPages; number++) {
    const { items } = await (await pdf.getPage(number)).getTextContent();
    const pieces = items.flatMap((item) => {
      if (!("str" in item) || !item.str.trim()) return [];
      const [x = 0, y = 0] = item.transform.slice(4);
      return [{ text: item.str.trim(), x, y, end: x + item.width }];
    });
    const lines: (typeof pieces)[] = [];
    for (const piece of pieces) {
      const line = lines.find(([first]) => Math.abs((first?.y ?? 0) - piece.y) < 2);
      if (line) line.push(piece);
      else lines.push([piece]);
    }
    pages.push(
      lines.map((line) =>
        line
          .toSorted((a, b) => a.x - b.x)
          .map(({ text, x }, at, sorted) => (x - (sorted[at - 1]?.end ?? x) < 1 ? text : ` ${text}`))
          .join(""),
      ),
    );
  }
  await pdf.destroy();
  return pages;
}

const SIGNS = { lt: "<", gt: ">", quot: '"', apos: "'", amp: "&" };

/** The paragraphs of the text, without the marks that set directions. */
export const readDocx = (bytes: Uint8Array, part = "word/document.xml"): string[] =>
  partOf(bytes, part)
    .split("</w:p>")
    .map((paragraph) =>
      [...paragraph.matchAll(/<w:t[ >][^<]*/g)].map(([run]) => run.replace(/.*>/, "")).join(""),
    )
    .map((text) => text.replace(/[\u061c\u200e\u200f]/g, "").replaceAll("\u00a0", " "))
    .map((text) => text.replace(/&(lt|gt|quot|apos|amp);/g, (_, name: keyof typeof SIGNS) => SIGNS[name]))
    .filter(Boolean);

export const countPictures = (docx: Uint8Array): number =>
  partOf(docx, "word/document.xml").split("<pic:pic ").length - 1;

/** Whether a picture must stand on the same page as what follows it. */
export const keepsPicturesWithNext = (docx: Uint8Array): boolean =>
  partOf(docx, "word/document.xml")
    .split("</w:p>")
    .some((paragraph) => paragraph.includes("<pic:pic ") && paragraph.includes("<w:keepNext/>"));

function partOf(docx: Uint8Array, name: string): string {
  const part = unzip(docx, MEBIBYTE * 100).get(name);
  if (!part) throw new Error(`the file has no ${name}`);
  return part.toString();
}
