// The invoice as a Word file. It looks like the PDF, and people can still change its text.
import { VerticalAlignTable } from "docx";
import {
  ACCENT,
  restStyle,
  SMALL,
  SOFT,
  STRONG,
  type Style,
  TEXT,
  TOTAL,
} from "../../../core/documents/look.ts";
import type { Fact } from "../../../core/documents/paper.ts";
import {
  type Block,
  border,
  gap,
  grid,
  line,
  NO_BORDERS,
  titledTable,
  twips,
  wordFile,
} from "../../../core/documents/word.ts";
import type { InvoiceText } from "./invoice-text.ts";

/**
 * An invoice without payments hands over an empty array, and invoiceBlocks then leaves out both
 * the table and the gap after it.
 */
export const invoiceDocx = (invoice: InvoiceText): Promise<ArrayBuffer> =>
  wordFile(invoice, invoiceBlocks(invoice, invoice.payments ? titledTable(invoice.payments, invoice) : []));

/** What stands under the letterhead. `credit` is a further line of the sums, of three texts. */
export function invoiceBlocks(invoice: InvoiceText, payments: Block[], credit?: SumsLine): Block[] {
  // The gap after the payments belongs to the condition, so that an invoice without them doesn't
  // get two gaps in a row above the signature.
  return [
    ...titledTable(invoice.items, invoice),
    gap(),
    sums(invoice, credit),
    gap(),
    ...(payments.length > 0 ? [...payments, gap()] : []),
    signature(invoice),
  ];
}

type SumsLine = Fact & { first: string };

function sums(invoice: InvoiceText, credit?: SumsLine): Block {
  const { total, paid, rest, state } = invoice;
  const restLook = restStyle(rest.isOwed);
  // `amount` falls back to `style`. Only the total passes its own, so its value is set in TOTAL
  // while its name stays STRONG.
  const row = (
    first: string,
    { name, value }: typeof total,
    style: Style,
    amount = style,
    top = NO_BORDERS.top,
  ) => {
    const borders = { ...NO_BORDERS, top };
    // This compares the object itself: the row given STRONG gets 5 above its text, the others 1.
    const margins = { top: twips(style === STRONG ? 5 : 1), left: twips(6), right: twips(6) };
    // Word then keeps a paragraph on the page of the one after it, so that a page can't end
    // between the sums.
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
  // The shares add up to 100. The wide first column holds the state beside the total, or an empty
  // text when there is none.
  return grid(
    [54, 18, 28],
    [
      row(state ?? "", total, STRONG, TOTAL, border(ACCENT, 1.5)),
      row("", paid, TEXT),
      row("", rest, restLook),
      ...(credit ? [row(credit.first, credit, restStyle(false))] : []),
    ],
    invoice,
  );
}

function signature(invoice: InvoiceText): Block {
  const { signature, thanks, issued } = invoice;
  // The three gaps leave room to sign, and the cell's bottom border is the line to sign on.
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
  // The last row goes without keepNext, since nothing that follows has to stay with it.
  const below = [
    { children: [line(signature.value, TEXT, invoice)] },
    { children: [line(issued, SMALL, invoice, { atEnd: true })] },
  ];
  return grid([36, 64], [{ cells }, { cells: below }], invoice);
}
