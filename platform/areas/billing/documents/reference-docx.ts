// The Word file from which a clinic makes its own invoices: a page for each language, with the tags in their places, and
// below them what they mean.
import { SMALL } from "../../../core/documents/look.ts";
import type { Paper } from "../../../core/documents/paper.ts";
import {
  type Block,
  barePageNumber,
  framedFile,
  gap,
  grid,
  line,
  paperHead,
  titledTable,
} from "../../../core/documents/word.ts";
import { invoiceBlocks } from "./invoice-docx.ts";
import { INVOICE_WORDS } from "./invoice-text.ts";
import { taggedInvoice } from "./template-tags.ts";

export type Letterheads = Record<Paper["lang"], Pick<Paper, "clinic" | "logo">>;

const HELP = {
  ar: [
    "عدّل النصوص والألوان والخطوط كما تشاء، وأبقِ الوسوم المكتوبة بين أقواس: تحلّ محلها بيانات الفاتورة.",
    "هذه الصفحة للفواتير العربية، والتالية للفواتير الإنجليزية. هذا الشرح لا يُطبع أبداً.",
  ],
  en: [
    "Change texts, colours and fonts as you like, and keep the tags in braces: the invoice’s own details replace them.",
    "This page is for invoices in English, the one before it for those in Arabic. This explanation is never printed.",
  ],
};

const MEANINGS = [
  {
    tags: "{clinic} {place} {contacts}",
    ar: "اسم العيادة وعنوانها ووسائل الاتصال",
    en: "The clinic’s name, address and contacts",
  },
  { tags: "{number} {date}", ar: "رقم الفاتورة وتاريخها", en: "The invoice’s number and date" },
  { tags: "{patient} {patientPhone}", ar: "اسم المريض وهاتفه", en: "The patient’s name and phone" },
  {
    tags: "{#items}{no} {item} {type} {amount}{/items}",
    ar: "بنود الفاتورة، سطر لكل بند",
    en: "The items, a row for each",
  },
  {
    tags: "{total} {paid} {remaining}",
    ar: "الإجمالي والمدفوع والمتبقي",
    en: "The total, what is paid and what remains",
  },
  {
    tags: "{#credit}{credit}{/credit}",
    ar: "رصيد المريض، إن وُجد",
    en: "The patient’s credit, if there is any",
  },
  { tags: "{state}", ar: "حالة التسديد", en: "How much of it is paid, in words" },
  {
    tags: "{#hasPayments}{/hasPayments}",
    ar: "يُطبع ما بينهما إن وُجدت دفعات",
    en: "What is between them is printed if there are payments",
  },
  {
    tags: "{#payments}{when} {entry} {sum}{/payments}",
    ar: "الدفعات، سطر لكل دفعة",
    en: "The payments, a row for each",
  },
  {
    tags: "{receivedBy} {issued}",
    ar: "مستلم المبلغ وتاريخ الإصدار",
    en: "Who received the money, and the day of issue",
  },
];

export function referenceDocx(letterheads: Letterheads): Promise<ArrayBuffer> {
  const frame = {
    title: "{number} · {patient}",
    creator: letterheads.ar.clinic.name,
    continued: line("{clinic} · {number} · {patient}", SMALL, { lang: "en" }, { isCentred: true }),
    foot: barePageNumber(),
  };
  return framedFile(frame, [
    ...section("arabic", invoiceIn("ar", letterheads)),
    ...section("help", [...explanation("ar"), newPage()]),
    ...section("english", invoiceIn("en", letterheads)),
    ...section("help", explanation("en")),
  ]);
}

/** Is printed only for invoices that have what it is named after. The lines with the name vanish. */
function section(name: string, blocks: Block[]): Block[] {
  const mark = (text: string) => line(text, SMALL, { lang: "en" });
  return [mark(`{#${name}}`), ...blocks, mark(`{/${name}}`)];
}

/**
 * Belongs to an explanation, so that it is never printed. Some programs save the page break as a part of the text: in a line
 * that begins or ends a section, it would stay in the invoice.
 */
const newPage = () => line("English", SMALL, { lang: "en" }, { pageBreakBefore: true });

function invoiceIn(lang: Paper["lang"], letterheads: Letterheads): Block[] {
  const { logo, clinic } = letterheads[lang];
  const invoice = taggedInvoice(lang, logo, clinic.letter);
  const payments = section("hasPayments", titledTable(invoice.payments, invoice));
  const credit = { first: "{#credit}", name: INVOICE_WORDS[lang].credit, value: "{credit}{/credit}" };
  return [...paperHead(invoice), ...invoiceBlocks(invoice, payments, credit)];
}

function explanation(lang: Paper["lang"]): Block[] {
  const paper = { lang };
  const rows = MEANINGS.map((meaning) => ({
    cells: [meaning.tags, meaning[lang]].map((text) => ({ children: [line(text, SMALL, paper)] })),
  }));
  return [...HELP[lang].map((text) => line(text, SMALL, paper)), gap(6), grid([45, 55], rows, paper)];
}
