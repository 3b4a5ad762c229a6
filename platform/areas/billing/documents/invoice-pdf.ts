// The invoice as a PDF: what stands where on its pages.
import { buffer } from "node:stream/consumers";
import PDFDocument from "pdfkit";
import { asNumber, joinFacts } from "../../../core/documents/directions.ts";
import {
  ACCENT,
  BAND,
  CLINIC,
  COLUMN,
  FACT,
  LETTER,
  restStyle,
  SMALL,
  SOFT,
  STRONG,
  TEXT,
  TITLE,
  TOTAL,
} from "../../../core/documents/look.ts";
import { PAGE_WORDS } from "../../../core/documents/paper.ts";
import type { InvoiceText } from "./invoice-text.ts";
import { PAD, Pages } from "./pdf-pages.ts";
import { addFonts, lineHeight, turnLigatures } from "./pdf-text.ts";

export async function invoicePdf(invoice: InvoiceText): Promise<Uint8Array<ArrayBuffer>> {
  try {
    // The await is needed here: a promise returned without it would fail outside of this try, and
    // the second attempt would never be made.
    return await draw(invoice);
  } catch (error) {
    // Without a logo, a second attempt would only repeat the first, so the error goes on to the
    // caller.
    if (!invoice.logo) throw error;
    // A damaged logo must not keep anybody from getting an invoice.
    return draw({ ...invoice, logo: null });
  }
}

async function draw(invoice: InvoiceText): Promise<Uint8Array<ArrayBuffer>> {
  const { title, mark, patient, clinic, lang, issuedAt } = invoice;
  // With bufferPages, finished pages stay open until the end. numberPages needs that, because it
  // goes back to each of them once their count is known.
  const doc = new PDFDocument({
    size: "A4",
    margin: 0,
    bufferPages: true,
    lang,
    displayTitle: true,
    info: { Title: `${title} ${mark} · ${patient}`, Author: clinic.name, CreationDate: issuedAt },
  });
  addFonts(doc);
  // The callback uses `pages` before the constructor has returned it, so it can run only later,
  // when a further page begins.
  const pages = new Pages(doc, lang, () => drawContinued(pages, invoice));
  drawLetterhead(pages, invoice);
  drawFacts(pages, invoice);
  pages.table(invoice.items);
  drawSums(pages, invoice);
  if (invoice.payments) pages.table(invoice.payments);
  drawSignature(pages, invoice);
  // This has to follow everything that can add a page, and come before end(), which closes the
  // buffered pages.
  numberPages(pages, invoice);
  turnLigatures(doc);
  // The document is a stream. Without end() the buffer below would wait forever.
  doc.end();
  return buffer(doc);
}

const SIGN = 46;

function drawLetterhead(pages: Pages, { clinic, logo, title, mark, lang }: InvoiceText): void {
  const { doc, width } = pages;
  const pad = 12;
  const paper = { start: width - pad - 130, width: 130, atEnd: true };
  // The names begin at 12 + 46 + 12 = 70 and end 12 before the paper's title. On a width of 500,
  // the title starts at 358 and the names get 276, up to 346.
  const names = { start: pad + SIGN + pad, width: paper.start - 3 * pad - SIGN };
  const contacts = joinFacts([asNumber(clinic.phone), clinic.email, clinic.website], lang === "ar");
  // The texts are set before anything is drawn, because the band's height depends on their lines
  // and the band must be painted first, or it would cover them.
  const name = pages.set(clinic.name, CLINIC, names);
  const place = [clinic.place, contacts].flatMap((text) => pages.set(text, SMALL, names));
  const textHeight = [...name, ...place].reduce((sum, { style }) => sum + lineHeight(style), 0);
  // The band is at least 46 + 24 = 70 high and grows with a long name or address.
  const height = Math.max(SIGN, textHeight) + 2 * pad;

  const { y } = pages;
  doc.rect(pages.left({ start: 0, width }), y, width, height).fill(BAND);
  // Gives the top of a part that is centred in the band. In a band of 70, the sign of 46 starts 12
  // below `y`.
  const middle = (part: number) => y + (height - part) / 2;
  const sign = { start: pad, width: SIGN };
  const [left, top] = [pages.left(sign), middle(SIGN)];
  if (logo) {
    doc.image(Buffer.from(logo.bytes), left, top, { fit: [SIGN, SIGN], align: "center", valign: "center" });
  } else {
    doc.roundedRect(left, top, SIGN, SIGN, 6).fill("#fff");
    const [letter] = pages.set(clinic.letter, LETTER, sign);
    // The letter is centred by its measured width: one that is 20 wide starts 13 into the sign.
    // Without a set line, the width counts as 0.
    const start = pad + (SIGN - (letter?.width ?? 0)) / 2;
    pages.write(clinic.letter, LETTER, { start, width: SIGN }, middle(33));
  }
  const nameHeight = pages.draw(name, names, middle(textHeight));
  pages.draw(place, names, middle(textHeight) + nameHeight);
  const titleHeight = pages.write(title, TITLE, paper, middle(40));
  pages.write(mark, TEXT, paper, middle(40) + titleHeight);
  pages.y += height;
  pages.rule(undefined, ACCENT, 2);
  pages.y += 16;
}

/** More than any name needs. Only old records have longer ones, which would leave no room on the page. */
const NAME_LINES = 8;

/** The top of the second page and of those after it. */
function drawContinued(pages: Pages, { clinic, title, mark, patient, lang }: InvoiceText): void {
  const half = pages.width / 2;
  const first = { start: PAD, width: half - 2 * PAD };
  const second = { start: half, width: half - PAD, atEnd: true };
  const what = joinFacts([`${title} ${mark}`, patient], lang === "ar");
  // Both halves start at the same height, so the page moves down by the taller one.
  const heights = [
    pages.draw(pages.set(clinic.name, COLUMN, first).slice(0, NAME_LINES), first),
    pages.draw(pages.set(what, SMALL, second).slice(0, NAME_LINES), second),
  ];
  pages.y += Math.max(...heights) + 4;
  pages.rule(undefined, ACCENT, 1);
  pages.y += 12;
}

function drawFacts(pages: Pages, { facts }: InvoiceText): void {
  const shares = [0.5, 0.25, 0.25];
  let start = PAD;
  const heights = facts.map(({ name, value }, place) => {
    const full = pages.width * (shares[place] ?? 0);
    const box = { start, width: full - 12 };
    start += full;
    const height = pages.write(name, SMALL, box);
    // The value goes right below its name, however many lines that took. pages.y moves only after
    // the last fact, which keeps them side by side.
    return height + pages.write(value, FACT, box, pages.y + height);
  });
  pages.y += Math.max(...heights) + 16;
}

function drawSums(pages: Pages, { total, paid, rest, state }: InvoiceText): void {
  // Comes before `y` is read, since a page begun here would change it.
  pages.keep(90);
  const width = 230;
  const box = { start: pages.width - width, width };
  const name = { start: box.start, width: 100 };
  const amount = { start: box.start + 80, width: width - 80 - PAD, atEnd: true };
  const { y } = pages;
  pages.rule(box, ACCENT, 1.5);
  pages.y += 8;
  pages.write(total.name, STRONG, name, pages.y + 4);
  pages.y += pages.write(total.value, TOTAL, amount) + 2;
  pages.write(paid.name, TEXT, name);
  pages.y += pages.write(paid.value, TEXT, amount) + 2;
  const style = restStyle(rest.isOwed);
  pages.write(rest.name, style, name);
  pages.y += pages.write(rest.value, style, amount) + 20;
  // Uses the height from before the rows were written, so that the state stands level with the
  // total's name: 8 + 4 below the rule's `y`.
  if (state) pages.write(state, style, { start: PAD, width: 200 }, y + 12);
}

function drawSignature(pages: Pages, { signature, thanks, issued }: InvoiceText): void {
  pages.keep(90);
  pages.y += 10;
  const box = { start: PAD, width: 180 };
  const end = { start: pages.width - 240, width: 240 - PAD, atEnd: true };
  pages.write(signature.name, SMALL, box);
  // Room to sign above the rule. The thanks and the date of issue are then placed around that
  // rule, 12 above it and 4 below.
  pages.y += 44;
  pages.rule(box, SOFT);
  pages.write(thanks, STRONG, end, pages.y - 12);
  pages.write(issued, SMALL, end, pages.y + 4);
  pages.y += 4;
  pages.y += pages.write(signature.value, TEXT, box);
}

function numberPages(pages: Pages, { lang }: InvoiceText): void {
  const { doc } = pages;
  const [page, of] = PAGE_WORDS[lang];
  const { count } = doc.bufferedPageRange();
  // A single page needs no number.
  if (count === 1) return;
  for (let place = 0; place < count; place++) {
    doc.switchToPage(place);
    const text = `${page} ${place + 1} ${of} ${count}`;
    // doc.page is the page just switched to, so the number stands 42 above that page's own bottom
    // edge.
    pages.write(text, SMALL, { start: 0, width: pages.width - PAD, atEnd: true }, doc.page.height - 42);
  }
}
