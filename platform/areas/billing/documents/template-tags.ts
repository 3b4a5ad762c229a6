// The {tags} that the clinic's own Word file for invoices may hold, and what they are replaced by.
import { fmtIqd } from "../../../../src/data/tables/money.ts";
import { asLine, asNumber, inItself, joinFacts } from "../../../core/documents/directions.ts";
import type { Paper, Table } from "../../../core/documents/paper.ts";
import { INVOICE_WORDS, type InvoiceText, itemTable, paymentTable } from "./invoice-text.ts";

/**
 * A text replaces its tag, a boolean keeps or drops the section of that name, and a list repeats
 * its section once for each record.
 */
export type Tags = Record<string, string | boolean | Record<string, string>[]>;

/**
 * The keys are the tags that clinics have in their own files, so renaming one breaks those files.
 * When 25,000 was paid for 20,000, `remaining` is written as zero and `credit` as 5,000; the two
 * never share the amount.
 */
export function tagsOf(invoice: InvoiceText): Tags {
  const { lang, clinic, rest, payments } = invoice;
  const isAr = lang === "ar";
  const contacts = joinFacts([asNumber(clinic.phone), clinic.email, clinic.website], isAr);
  return {
    arabic: isAr,
    english: !isAr,
    // For what the clinic notes in its file and never wants to print.
    help: false,
    clinic: value(clinic.name),
    place: value(clinic.place),
    contacts: value(contacts),
    number: value(invoice.mark),
    date: value(invoice.date),
    patient: value(invoice.patient),
    patientPhone: asNumber(asLine(invoice.phone)),
    items: rowsOf(invoice.items, ["no", "item", "type", "amount"]),
    total: value(invoice.total.value),
    paid: value(invoice.paid.value),
    remaining: value(rest.isCredit ? fmtIqd(0, isAr) : rest.value),
    credit: rest.isCredit ? value(rest.value) : "",
    state: value(invoice.state ?? ""),
    hasPayments: payments !== null,
    payments: payments ? rowsOf(payments, ["when", "entry", "sum"]) : [],
    receivedBy: value(invoice.signature.value),
    issued: value(invoice.issued),
  };
}

/**
 * Single texts and table cells alike pass through here, so a change reaches nearly every tag.
 * `patientPhone` goes its own way through `asNumber`.
 */
const value = (text: string): string => inItself(asLine(text));

/**
 * Names are matched to cells by position, so they must follow the columns of `itemTable` and
 * `paymentTable`. A column added there without a name here would shift the tags after it. A cell
 * that is missing becomes an empty text.
 */
const rowsOf = ({ rows }: Table, names: string[]) =>
  rows.map((texts) => Object.fromEntries(names.map((name, place) => [name, value(texts[place] ?? "")])));

/** An invoice with the tags where its own words would be. */
export function taggedInvoice(lang: Paper["lang"], logo: Paper["logo"] = null, letter = "") {
  // The titles and heads come from the real tables, built from empty lists, so that the reference
  // file can't drift from the printed invoice. Only the rows are replaced by tags.
  const isAr = lang === "ar";
  const words = INVOICE_WORDS[lang];
  return {
    lang,
    logo,
    clinic: {
      ...{ name: "{clinic}", otherName: "", letter, place: "{place}" },
      ...{ phone: "", email: "{contacts}", website: "" },
    },
    title: words.invoice,
    mark: "{number}",
    patient: "{patient}",
    latinName: "",
    phone: "{patientPhone}",
    date: "{date}",
    facts: [
      { name: words.patient, value: "{patient}" },
      { name: words.date, value: "{date}" },
      { name: words.phone, value: "{patientPhone}" },
    ],
    items: {
      ...itemTable({ lines: [] }, isAr),
      rows: [["{no}", "{#items}{item}", "{type}", "{amount}{/items}"]],
    },
    total: { name: words.total, value: "{total}" },
    paid: { name: words.paid, value: "{paid}" },
    rest: { name: words.remaining, value: "{remaining}", isOwed: true, isCredit: false },
    state: "{state}",
    payments: {
      ...paymentTable({ payments: [] }, isAr, ""),
      rows: [["{#payments}{when}", "{entry}", "{sum}{/payments}"]],
    },
    signature: { name: words.receivedBy, value: "{receivedBy}" },
    thanks: words.thanks,
    issued: "{issued}",
    issuedAt: new Date(0),
  } satisfies InvoiceText;
}

/**
 * Runs `tagsOf` on the tagged invoice, so a new tag is listed by itself. A list adds its own name
 * and the keys of its first row: `items`, `no`, `item`, `type`, `amount`. Both tables there must
 * therefore keep a row. This runs on loading and must stay below `value` and `rowsOf`, which are
 * constants.
 */
export const TAG_NAMES = Object.entries(tagsOf(taggedInvoice("en"))).flatMap(([name, value]) =>
  Array.isArray(value) ? [name, ...Object.keys(value[0] ?? {})] : name,
);
