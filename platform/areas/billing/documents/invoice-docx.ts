// The invoice as a Word file. It looks like the PDF, and people can still change its text.
import {
  AlignmentType,
  BorderStyle,
  Document,
  Footer,
  Header,
  type IBorderOptions,
  ImageRun,
  type IParagraphOptions,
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
import type { InvoiceText, Table as Rows } from "./invoice-text.ts";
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
  restStyle,
  SMALL,
  SOFT,
  STRONG,
  type Style,
  TEXT,
  TITLE,
  TOTAL,
} from "./look.ts";

/** A Word file holds no fonts, so it is one that people have, with Arabic letters. */
const FONT = "Arial";
/** Word measures lengths in twentieths of a point. */
const twips = (points: number) => Math.round(points * 20);
/** A line and a quarter, in parts of 240. Without the rule some programs cut the logo off. */
const SPACING = { line: 300, lineRule: "auto" } as const;
const PAGE = { width: twips(595), height: twips(842) };
const WIDTH = PAGE.width - twips(2 * MARGIN);

export async function invoiceDocx(invoice: InvoiceText): Promise<ArrayBuffer> {
  const { title, number, patient, clinic, payments } = invoice;
  const margin = twips(MARGIN);
  const foot = new Footer({ children: [pageNumber(invoice)] });
  const document = new Document({
    title: asLine(`${title} ${number} · ${patient}`),
    creator: asLine(clinic.name),
    styles: { default: { document: { run: { font: FONT }, paragraph: { spacing: SPACING } } } },
    sections: [
      {
        properties: {
          // The first page has the letterhead instead of the header.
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
        headers: { default: new Header({ children: [continued(invoice)] }) },
        footers: { default: foot, first: foot },
        children: [
          letterhead(invoice),
          gap(),
          facts(invoice),
          gap(),
          ...rows(invoice.items, invoice),
          gap(),
          sums(invoice),
          gap(),
          ...(payments ? [...rows(payments, invoice), gap()] : []),
          signature(invoice),
        ],
      },
    ],
  });
  return Packer.toArrayBuffer(document);
}

type InLanguage = Pick<InvoiceText, "lang">;
type Place = Pick<IParagraphOptions, "keepNext" | "indent" | "spacing"> & { atEnd?: boolean };

/** Word orders words by what each run says of its direction. */
function line(given: string, style: Style, { lang }: InLanguage, { atEnd = false, ...place }: Place = {}) {
  const text = asLine(given);
  const { isRtl, levels } = directionsOf(text);
  const isLikeDocument = isRtl === (lang === "ar");
  return new Paragraph({
    ...place,
    bidirectional: isRtl,
    // "End" is the left side of a paragraph that runs from right to left. What "right" is there, programs disagree about.
    alignment: isLikeDocument === atEnd ? AlignmentType.END : undefined,
    children: stretches(text, (index) => (levels[index] ?? 0) % 2 === 1).map(
      (stretch) => new TextRun({ text: stretch.text, rightToLeft: stretch.key, ...look(style) }),
    ),
  });
}

const look = ({ size, color, isBold }: Style) => ({ size: size * 2, color: color.slice(1), bold: isBold });

const gap = () => new Paragraph({ spacing: { line: twips(14), lineRule: "exact" } });

const NONE: IBorderOptions = { style: BorderStyle.NONE };
const NO_BORDERS = { top: NONE, bottom: NONE, left: NONE, right: NONE };
const border = (color: string, points: number): IBorderOptions => ({
  style: BorderStyle.SINGLE,
  color: color.slice(1),
  size: points * 8,
});
const band = { fill: BAND.slice(1) };

type Cell = Omit<ITableCellOptions, "children"> & { children: Paragraph[] };

/** `shares` of the width, in percent. */
function grid(shares: number[], given: { cells: Cell[]; isHead?: boolean }[], { lang }: InLanguage): Table {
  const widths = shares.map((share) => Math.round((WIDTH * share) / 100));
  return new Table({
    visuallyRightToLeft: lang === "ar",
    width: { size: WIDTH, type: WidthType.DXA },
    columnWidths: widths,
    layout: TableLayoutType.FIXED,
    borders: { ...NO_BORDERS, insideHorizontal: NONE, insideVertical: NONE },
    margins: { left: twips(6), right: twips(6) },
    rows: given.map(
      ({ cells, isHead }) =>
        new TableRow({
          tableHeader: isHead,
          cantSplit: true,
          children: cells.map(
            (cell, place) =>
              new TableCell({ ...cell, width: { size: widths[place] ?? 0, type: WidthType.DXA } }),
          ),
        }),
    ),
  });
}

function letterhead(invoice: InvoiceText): Table {
  const { clinic, logo, title, number, lang } = invoice;
  const contacts = joinFacts([asNumber(clinic.phone), clinic.email, clinic.website], lang === "ar");
  const cell = {
    shading: band,
    verticalAlign: VerticalAlignTable.CENTER,
    borders: { ...NO_BORDERS, bottom: border(ACCENT, 2) },
    margins: { top: twips(12), bottom: twips(12), left: twips(6), right: twips(6) },
  };
  const names = [line(clinic.name, CLINIC, invoice)];
  for (const text of [clinic.place, contacts]) if (text) names.push(line(text, SMALL, invoice));
  const paper = [line(title, TITLE, invoice, { atEnd: true }), line(number, TEXT, invoice, { atEnd: true })];
  const cells = [
    { ...cell, children: [mark(logo, clinic.letter)] },
    { ...cell, children: names },
    { ...cell, children: paper },
  ];
  return grid([14, 61, 25], [{ cells }], invoice);
}

/** In pixels. */
const MARK = 60;

function mark(logo: Logo | null, letter: string): Paragraph {
  if (!logo)
    return new Paragraph({ alignment: "center", children: [new TextRun({ text: letter, ...look(LETTER) })] });
  const { type, bytes: data, width, height } = logo;
  const scale = MARK / Math.max(width, height);
  const transformation = { width: Math.round(width * scale), height: Math.round(height * scale) };
  return new Paragraph({ alignment: "center", children: [new ImageRun({ type, data, transformation })] });
}

function facts(invoice: InvoiceText): Table {
  const cells = invoice.facts.map(({ name, value }) => ({
    children: [line(name, SMALL, invoice), line(value, FACT, invoice)],
  }));
  return grid([50, 25, 25].slice(0, cells.length), [{ cells }], invoice);
}

/** The head is repeated on every page that the table goes on to. */
function rows({ title, columns, rows }: Rows, invoice: InvoiceText): (Paragraph | Table)[] {
  const row = (texts: string[], style: Style, more: Partial<Cell>): Cell[] =>
    columns.map(({ isAmount }, place) => ({
      ...more,
      margins: { top: twips(5), bottom: twips(5), left: twips(6), right: twips(6) },
      borders: { ...NO_BORDERS, bottom: border(HAIRLINE, 0.75) },
      children: [line(texts[place] ?? "", style, invoice, { atEnd: isAmount })],
    }));
  const names = columns.map(({ name }) => name);
  return [
    line(title, HEADING, invoice, {
      keepNext: true,
      indent: { start: twips(6) },
      spacing: { after: twips(3) },
    }),
    grid(
      columns.map(({ share }) => share),
      [
        { cells: row(names, COLUMN, { shading: band }), isHead: true },
        ...rows.map((texts) => ({ cells: row(texts, TEXT, {}) })),
      ],
      invoice,
    ),
  ];
}

function sums(invoice: InvoiceText): Table {
  const { total, paid, rest, state } = invoice;
  const restLook = restStyle(rest.isOwed);
  const row = (first: string, { name, value }: typeof total, style: Style, amount = style, top = NONE) => {
    const borders = { ...NO_BORDERS, top };
    const margins = { top: twips(style === STRONG ? 5 : 1), left: twips(6), right: twips(6) };
    const keepNext = true;
    return {
      cells: [
        { margins, children: [line(first, restLook, invoice, { keepNext })] },
        {
          borders,
          verticalAlign: VerticalAlignTable.CENTER,
          children: [line(name, style, invoice, { keepNext })],
        },
        { borders, margins, children: [line(value, amount, invoice, { keepNext, atEnd: true })] },
      ],
    };
  };
  return grid(
    [54, 18, 28],
    [
      row(state ?? "", total, STRONG, TOTAL, border(ACCENT, 1.5)),
      row("", paid, TEXT),
      row("", rest, restLook),
    ],
    invoice,
  );
}

function signature(invoice: InvoiceText): Table {
  const { signature, thanks, issued } = invoice;
  const cells = [
    {
      borders: { ...NO_BORDERS, bottom: border(SOFT, 0.75) },
      children: [line(signature.name, SMALL, invoice, { keepNext: true }), gap(), gap(), gap()],
    },
    {
      verticalAlign: VerticalAlignTable.BOTTOM,
      children: [line(thanks, STRONG, invoice, { keepNext: true, atEnd: true })],
    },
  ];
  const below = [
    { children: [line(signature.value, TEXT, invoice)] },
    { children: [line(issued, SMALL, invoice, { atEnd: true })] },
  ];
  return grid([36, 64], [{ cells }, { cells: below }], invoice);
}

/** The header of the second page and of those after it. */
function continued(invoice: InvoiceText): Paragraph {
  const { clinic, title, number, patient, lang } = invoice;
  return line(joinFacts([clinic.name, `${title} ${number}`, patient], lang === "ar"), SMALL, invoice);
}

function pageNumber({ pageWords: [page, of], lang }: InvoiceText): Paragraph {
  const rightToLeft = lang === "ar";
  const children = [`${page} `, PageNumber.CURRENT, ` ${of} `, PageNumber.TOTAL_PAGES];
  return new Paragraph({
    bidirectional: rightToLeft,
    alignment: AlignmentType.END,
    children: [new TextRun({ children, rightToLeft, ...look(SMALL) })],
  });
}
