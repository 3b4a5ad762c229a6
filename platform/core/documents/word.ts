// What the clinic's Word files are made of. They look like its PDFs, and people can still change their text.
import {
  AlignmentType,
  BorderStyle,
  Document,
  Footer,
  Header,
  type HeadingLevel,
  type IBorderOptions,
  ImageRun,
  type IParagraphOptions,
  type IRunOptions,
  type ITableCellOptions,
  Packer,
  PageNumber,
  Paragraph,
  Table,
  TableCell,
  TableLayoutType,
  TableRow,
  TextRun,
  VerticalAlignTable,
  WidthType,
} from "docx";
import { asLine, asNumber, directionsOf, joinFacts, stretches } from "./directions.ts";
import type { Logo } from "./logo.ts";
import {
  ACCENT,
  BAND,
  CLINIC,
  COLUMN,
  FACT,
  HAIRLINE,
  HEADING,
  LETTER,
  MARGIN,
  SMALL,
  type Style,
  TEXT,
  TITLE,
} from "./look.ts";
import { PAGE_WORDS, type Paper, type Table as Rows } from "./paper.ts";

/** A Word file holds no fonts, so it is one that people have, with Arabic letters. */
const FONT = "Arial";
/** Word measures lengths in twentieths of a point. */
export const twips = (points: number) => Math.round(points * 20);
/** A line and a quarter, in parts of 240. Without the rule some programs cut pictures off. */
const SPACING = { line: 300, lineRule: "auto" } as const;
const PAGE = { width: twips(595), height: twips(842) };
const WIDTH = PAGE.width - twips(2 * MARGIN);

export type Block = Paragraph | Table;
type InLanguage = Pick<Paper, "lang">;

/** The letterhead and the facts come first, then the `children`. */
export function wordFile(paper: Paper, children: Block[]): Promise<ArrayBuffer> {
  const { title, mark, patient, clinic, lang } = paper;
  const frame = {
    title: `${title} ${mark} · ${patient}`,
    creator: clinic.name,
    continued: line(joinFacts([clinic.name, `${title} ${mark}`, patient], lang === "ar"), SMALL, paper),
    foot: pageNumber(lang),
  };
  return framedFile(frame, [...paperHead(paper), ...children]);
}

export const paperHead = (paper: Paper): Block[] => [letterhead(paper), gap(), facts(paper), gap()];

type Frame = {
  title: string;
  creator: string;
  /** On every page but the first, which has the letterhead. */
  continued: Paragraph;
  foot: Paragraph;
};

export function framedFile(frame: Frame, children: Block[]): Promise<ArrayBuffer> {
  const margin = twips(MARGIN);
  const foot = new Footer({ children: [frame.foot] });
  const document = new Document({
    title: asLine(frame.title),
    creator: asLine(frame.creator),
    styles: { default: { document: { run: { font: FONT }, paragraph: { spacing: SPACING } } } },
    sections: [
      {
        properties: {
          titlePage: true,
          page: {
            size: PAGE,
            margin: {
              top: margin,
              bottom: margin,
              left: margin,
              right: margin,
              header: margin / 2,
              footer: margin / 2,
            },
          },
        },
        headers: { default: new Header({ children: [frame.continued] }) },
        footers: { default: foot, first: foot },
        children,
      },
    ],
  });
  return Packer.toArrayBuffer(document);
}

type Place = Pick<IParagraphOptions, "keepNext" | "indent" | "spacing" | "border" | "pageBreakBefore"> & {
  atEnd?: boolean;
  isCentred?: boolean;
  /** For the outline of the document. */
  heading?: (typeof HeadingLevel)[keyof typeof HeadingLevel];
};

/** Word orders words by what each run says of its direction. */
export function line(given: string, style: Style, { lang }: InLanguage, place: Place = {}): Paragraph {
  const { atEnd = false, isCentred, ...options } = place;
  const text = asLine(given);
  const { isRtl, levels } = directionsOf(text);
  const isLikeDocument = isRtl === (lang === "ar");
  return new Paragraph({
    ...options,
    bidirectional: isRtl,
    // "End" is the left side of a paragraph that runs from right to left. What "right" is there, programs disagree about.
    alignment: isCentred ? AlignmentType.CENTER : isLikeDocument === atEnd ? AlignmentType.END : undefined,
    children: stretches(text, (index) => (levels[index] ?? 0) % 2 === 1).map(
      (stretch) => new TextRun({ text: stretch.text, rightToLeft: stretch.key, ...look(style) }),
    ),
  });
}

/** A text as it was typed, with its line breaks. */
export function lines(text: string, style: Style, paper: InLanguage, place?: Place): Paragraph[] {
  const typed = text.split(/[\n\v\f\r\u2028\u2029]+/).filter((part) => part.trim());
  return (typed.length > 0 ? typed : [""]).map((part) => line(part, style, paper, place));
}

const look = ({ size, color, isBold }: Style) => ({ size: size * 2, color: color.slice(1), bold: isBold });

/** In points. Two tables without anything between them become one. */
export const gap = (height = 14) => new Paragraph({ spacing: { line: twips(height), lineRule: "exact" } });

const NONE: IBorderOptions = { style: BorderStyle.NONE };
export const NO_BORDERS = { top: NONE, bottom: NONE, left: NONE, right: NONE };
export const border = (color: string, points: number): IBorderOptions => ({
  style: BorderStyle.SINGLE,
  color: color.slice(1),
  size: points * 8,
});
const band = { fill: BAND.slice(1) };

export type Cell = Omit<ITableCellOptions, "children"> & { children: Paragraph[] };

type Row = {
  cells: Cell[];
  /** Repeated on every page that the table goes on to. */
  isHead?: boolean;
  /** May go on on the next page, for texts of any length. */
  isSplit?: boolean;
};

/** `shares` of the width, in percent. */
export function grid(shares: number[], given: Row[], { lang }: InLanguage): Table {
  const widths = shares.map((share) => Math.round((WIDTH * share) / 100));
  return new Table({
    visuallyRightToLeft: lang === "ar",
    width: { size: WIDTH, type: WidthType.DXA },
    columnWidths: widths,
    layout: TableLayoutType.FIXED,
    borders: { ...NO_BORDERS, insideHorizontal: NONE, insideVertical: NONE },
    margins: { left: twips(6), right: twips(6) },
    rows: given.map(
      ({ cells, isHead, isSplit }) =>
        new TableRow({
          tableHeader: isHead,
          cantSplit: !isSplit,
          children: cells.map(
            (cell, place) =>
              new TableCell({ ...cell, width: { size: widths[place] ?? 0, type: WidthType.DXA } }),
          ),
        }),
    ),
  });
}

function letterhead(paper: Paper): Table {
  const { clinic, logo, title, mark, lang } = paper;
  const contacts = joinFacts([asNumber(clinic.phone), clinic.email, clinic.website], lang === "ar");
  const cell = {
    shading: band,
    verticalAlign: VerticalAlignTable.CENTER,
    borders: { ...NO_BORDERS, bottom: border(ACCENT, 2) },
    margins: { top: twips(12), bottom: twips(12), left: twips(6), right: twips(6) },
  };
  const names = [line(clinic.name, CLINIC, paper)];
  for (const text of [clinic.place, contacts]) if (text) names.push(line(text, SMALL, paper));
  const what = [line(title, TITLE, paper, { atEnd: true }), line(mark, TEXT, paper, { atEnd: true })];
  const cells = [
    { ...cell, children: [sign(logo, clinic.letter)] },
    { ...cell, children: names },
    { ...cell, children: what },
  ];
  return grid([14, 61, 25], [{ cells }], paper);
}

/** In pixels. */
const SIGN = 60;

function sign(logo: Logo | null, letter: string): Paragraph {
  if (!logo)
    return new Paragraph({ alignment: "center", children: [new TextRun({ text: letter, ...look(LETTER) })] });
  const { type, bytes: data, width, height } = logo;
  const scale = SIGN / Math.max(width, height);
  const transformation = { width: Math.round(width * scale), height: Math.round(height * scale) };
  return new Paragraph({ alignment: "center", children: [new ImageRun({ type, data, transformation })] });
}

/** Three in a row, the first one with the most room. */
function facts(paper: Paper): Table {
  const shares = [50, 25, 25];
  const rows: Row[] = [];
  for (let place = 0; place < paper.facts.length; place += shares.length) {
    const cells = shares.map((_, column) => {
      const { name, value } = paper.facts[place + column] ?? { name: "", value: "" };
      const margins = { top: twips(place === 0 ? 0 : 8), left: twips(6), right: twips(6) };
      return { margins, children: [line(name, SMALL, paper), line(value, FACT, paper)] };
    });
    rows.push({ cells });
  }
  return grid(shares, rows, paper);
}

export function titledTable({ title, ...rows }: Rows, paper: InLanguage): Block[] {
  const place = { keepNext: true, indent: { start: twips(6) }, spacing: { after: twips(3) } };
  return [line(title, HEADING, paper, place), table(rows, paper)];
}

export function table({ columns, rows }: Omit<Rows, "title">, paper: InLanguage): Table {
  const row = (texts: string[], style: Style, more: Partial<Cell>): Cell[] =>
    columns.map(({ isAmount }, place) => ({
      ...more,
      margins: { top: twips(5), bottom: twips(5), left: twips(6), right: twips(6) },
      borders: { ...NO_BORDERS, bottom: border(HAIRLINE, 0.75) },
      children: lines(texts[place] ?? "", style, paper, { atEnd: isAmount }),
    }));
  const names = columns.map(({ name }) => name);
  return grid(
    columns.map(({ share }) => share),
    [
      { cells: row(names, COLUMN, { shading: band }), isHead: true },
      ...rows.map((texts) => ({ cells: row(texts, TEXT, {}) })),
    ],
    paper,
  );
}

function pageNumber(lang: Paper["lang"]): Paragraph {
  const [page, of] = PAGE_WORDS[lang];
  return pageLine([`${page} `, PageNumber.CURRENT, ` ${of} `, PageNumber.TOTAL_PAGES], lang === "ar");
}

/** The number of a page without words, for files in both languages. */
export const barePageNumber = () => pageLine([PageNumber.CURRENT, " / ", PageNumber.TOTAL_PAGES], false);

function pageLine(children: IRunOptions["children"], rightToLeft: boolean): Paragraph {
  return new Paragraph({
    bidirectional: rightToLeft,
    alignment: AlignmentType.END,
    children: [new TextRun({ children, rightToLeft, ...look(SMALL) })],
  });
}
