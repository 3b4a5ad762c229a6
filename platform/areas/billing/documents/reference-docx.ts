// The Word file from which a clinic makes its own invoices: one in each language, with the tags in their places, and what
// they mean.
import { HEADING, SMALL, TEXT } from "../../../core/documents/look.ts";
import type { Paper } from "../../../core/documents/paper.ts";
import {
  type Block,
  barePageNumber,
  framedFile,
  gap,
  line,
  paperHead,
  table,
  titledTable,
} from "../../../core/documents/word.ts";
import { invoiceBlocks } from "./invoice-docx.ts";
import { INVOICE_WORDS } from "./invoice-text.ts";
import { taggedInvoice } from "./template-tags.ts";

export type Letterheads = Record<Paper["lang"], Pick<Paper, "clinic" | "logo">>;

const HELP = {
  ar: {
    title: "كيف يعمل هذا القالب",
    lines: [
      "عدّل النصوص والألوان والخطوط كما تشاء، وأبقِ الوسوم بين الأقواس: تحلّ محلها بيانات الفاتورة.",
      "الصفحة الأولى للفواتير العربية والثانية للإنجليزية. هذه الصفحة لا تُطبع أبداً.",
    ],
  },
  en: {
    title: "How this template works",
    lines: [
      "Change texts, colours and fonts as you like, and keep the tags in braces: the invoice’s own details replace them.",
      "The first page is for invoices in Arabic, the second for those in English. This page is never printed.",
    ],
  },
};

/** Sections are printed only for invoices that have what they are named after. */
const MEANINGS = [
  [
    "{clinic} {place} {contacts}",
    "اسم العيادة وعنوانها ووسائل الاتصال",
    "The clinic’s name, address and contacts",
  ],
  ["{number} {date}", "رقم الفاتورة وتاريخها", "The invoice’s number and date"],
  ["{patient} {patientPhone}", "اسم المريض وهاتفه", "The patient’s name and phone"],
  ["{#items}{no} {item} {type} {amount}{/items}", "بنود الفاتورة، سطر لكل بند", "The items, a row for each"],
  ["{total} {paid} {remaining}", "الإجمالي والمدفوع والمتبقي", "The total, what is paid and what remains"],
  ["{#credit}{credit}{/credit}", "رصيد المريض، إن وُجد", "The patient’s credit, if there is any"],
  ["{state}", "حالة التسديد", "How much of it is paid, in words"],
  [
    "{#hasPayments}{/hasPayments}",
    "يُطبع ما بينهما إن وُجدت دفعات",
    "What is between them is printed if there are payments",
  ],
  ["{#payments}{when} {entry} {sum}{/payments}", "الدفعات، سطر لكل دفعة", "The payments, a row for each"],
  ["{receivedBy} {issued}", "مستلم المبلغ وتاريخ الإصدار", "Who received the money, and the day of issue"],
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
    ...section("english", invoiceIn("en", letterheads), true),
    ...section("help", explanation(), true),
  ]);
}

/** The paragraphs with the section's name vanish when the file is filled in. */
function section(name: string, blocks: Block[], pageBreakBefore = false): Block[] {
  const mark = (text: string, place = {}) => line(text, SMALL, { lang: "en" }, place);
  return [mark(`{#${name}}`, { pageBreakBefore }), ...blocks, mark(`{/${name}}`)];
}

function invoiceIn(lang: Paper["lang"], letterheads: Letterheads): Block[] {
  const { logo, clinic } = letterheads[lang];
  const invoice = taggedInvoice(lang, logo, clinic.letter);
  const payments = invoice.payments ? titledTable(invoice.payments, invoice) : [];
  const credit = { first: "{#credit}", name: INVOICE_WORDS[lang].credit, value: "{credit}{/credit}" };
  return [...paperHead(invoice), ...invoiceBlocks(invoice, section("hasPayments", payments), credit)];
}

function explanation(): Block[] {
  const told = (["ar", "en"] as const).flatMap((lang) => [
    line(HELP[lang].title, HEADING, { lang }),
    ...HELP[lang].lines.map((text) => line(text, TEXT, { lang })),
    gap(),
  ]);
  const columns = [
    { name: "الوسم · Tag", share: 40 },
    { name: "العربية", share: 28 },
    { name: "English", share: 32 },
  ];
  return [...told, table({ columns, rows: MEANINGS }, { lang: "en" })];
}
