// The pages of a PDF, filled from the top. Everything has a place from the side where reading begins: the same layout
// serves English and Arabic.
import { BAND, COLUMN, HAIRLINE, HEADING, MARGIN, type Style, TEXT } from "../../../core/documents/look.ts";
import type { Paper, Table } from "../../../core/documents/paper.ts";
import { drawLine, type Line, lineHeight, setText } from "./pdf-text.ts";

/** Room for the number of the page. */
const FOOT = 60;

/** Between the edge of the paper's coloured bands and the text. */
export const PAD = 6;
const GAP = 12;

/** `start`: from the side where reading begins. `atEnd` sets the lines against the other side of the box. */
export type Box = { start: number; width: number; atEnd?: boolean };

export class Pages {
  readonly doc: PDFKit.PDFDocument;
  readonly width: number;
  readonly #isRtl: boolean;
  /** Draws the top of every page after the first. */
  readonly #continue: () => void;
  y = MARGIN;

  constructor(doc: PDFKit.PDFDocument, lang: Paper["lang"], onNextPage: () => void) {
    this.doc = doc;
    this.width = doc.page.width - 2 * MARGIN;
    this.#isRtl = lang === "ar";
    this.#continue = onNextPage;
  }

  get room(): number {
    return this.doc.page.height - FOOT - this.y;
  }

  left({ start, width }: Box): number {
    return MARGIN + (this.#isRtl ? this.width - start - width : start);
  }

  set(text: string, style: Style, { width }: Box): Line[] {
    return setText(this.doc, text, style, width);
  }

  /** Answers the height. */
  draw(lines: Line[], box: Box, y = this.y): number {
    let height = 0;
    for (const line of lines) {
      const atRight = this.#isRtl !== Boolean(box.atEnd);
      const x = this.left(box) + (atRight ? box.width - line.width : 0);
      drawLine(this.doc, line, x, y + height);
      height += lineHeight(line.style);
    }
    return height;
  }

  write(text: string, style: Style, box: Box, y = this.y): number {
    return this.draw(this.set(text, style, box), box, y);
  }

  rule(box: Box = { start: 0, width: this.width }, color = HAIRLINE, thickness = 0.75): void {
    this.doc.rect(this.left(box), this.y, box.width, thickness).fill(color);
  }

  next(): void {
    this.doc.addPage();
    this.y = MARGIN;
    this.#continue();
  }

  /** What is this high is not parted. */
  keep(height: number): void {
    if (height > this.room) this.next();
  }

  /** The head is repeated on every page that the table goes on to. */
  table({ title, columns, rows }: Table): void {
    let start = 0;
    const boxes = columns.map(({ share, isAmount }) => {
      const full = (this.width * share) / 100;
      const box = { start: start + PAD, width: full - 2 * PAD, atEnd: isAmount };
      start += full;
      return box;
    });
    const cells = (texts: string[], style: Style) =>
      boxes.map((box, place) => this.set(texts[place] ?? "", style, box));
    const drawRow = (lines: Line[][]) => {
      const heights = boxes.map((box, place) => this.draw(lines[place] ?? [], box, this.y + PAD));
      this.y += Math.max(...heights) + 2 * PAD;
      this.rule();
    };
    const head = () => {
      const names = cells(
        columns.map(({ name }) => name),
        COLUMN,
      );
      this.doc.rect(MARGIN, this.y, this.width, lineHeight(COLUMN) + 2 * PAD).fill(BAND);
      drawRow(names);
    };

    this.keep(100);
    this.y += this.write(title, HEADING, { start: PAD, width: this.width }) + 4;
    head();
    for (const row of rows) {
      let rest = cells(row, TEXT);
      const tallest = () => Math.max(...rest.map((lines) => lines.length));
      const height = tallest() * lineHeight(TEXT) + 2 * PAD;
      if (height > this.room) {
        this.next();
        head();
      }
      // Only a text that is longer than a page is parted.
      while (tallest() > 0) {
        const fitting = Math.floor((this.room - 2 * PAD) / lineHeight(TEXT));
        drawRow(rest.map((lines) => lines.slice(0, fitting)));
        rest = rest.map((lines) => lines.slice(fitting));
        if (tallest() > 0) {
          this.next();
          head();
        }
      }
    }
    this.y += GAP;
  }
}
