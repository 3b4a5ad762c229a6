// Fills in the clinic's own Word file. Whoever made it may have built a trap into it, so it gets nothing but the texts
// of the invoice, and what could act on the device that opens it is refused.
import Docxtemplater, { type DXT } from "docxtemplater";
import PizZip from "pizzip";
import { setFilledDirections } from "../../../core/documents/filled-directions.ts";
import { unzip } from "../../../core/documents/unzip.ts";
import { MEBIBYTE } from "../../../core/file-kinds.ts";
import type { InvoiceText } from "./invoice-text.ts";
import { type Tags, taggedInvoice, tagsOf } from "./template-tags.ts";

/** With its pictures. */
const MAX_UNPACKED_BYTES = 20 * MEBIBYTE;
/** Text takes a hundred times its size in memory while it is filled in. Usual templates have a tenth of this. */
const MAX_TEXT_BYTES = 3 * MEBIBYTE;

/** Throws when it can't be used for an invoice in this language. */
export function fillTemplate(template: Uint8Array, invoice: InvoiceText): Uint8Array<ArrayBuffer> {
  const zip = new PizZip();
  for (const [name, content] of harmlessParts(template)) zip.file(name, content, { createFolders: false });
  const parts: DXT.Part[] = [];
  const document = new Docxtemplater(zip, {
    modules: [{ name: "tags", set: ({ inspect }) => parts.push(...(inspect?.postparsed ?? [])) }],
    paragraphLoop: true,
    errorLogging: false,
    nullGetter: () => "",
    // Only what the invoice has itself: every object also has a "constructor", which leads to running code.
    parser: (tag) => ({ get: (scope) => (Object.hasOwn(scope, tag) ? scope[tag] : undefined) }),
  });
  const printed = countPrinted(parts, [tagsOf(taggedInvoice(invoice.lang))]);
  if (printed === 0) throw new Error("nothing of the invoice would be printed");
  document.render(tagsOf(invoice));
  const styles = zip.file("word/styles.xml")?.asText() ?? "";
  for (const part of zip.file(/^word\/[^/]+\.xml$/)) {
    zip.file(part.name, setFilledDirections(part.asText(), styles));
  }
  return Uint8Array.from(document.toUint8Array());
}

/** How many tags there are whose text is printed. Throws at an unknown one: what it should say would be missing. */
function countPrinted(parts: DXT.Part[], known: Tags[]): number {
  let count = 0;
  for (const { type, value: tag, module, subparsed = [], inverted } of parts) {
    if (type !== "placeholder") continue;
    const found = known.findLast((tags) => Object.hasOwn(tags, tag))?.[tag];
    if (found === undefined || (module && module !== "loop")) throw new Error(`unknown tag: ${tag}`);
    if (!module) count++;
    else if (typeof found !== "object") {
      const inside = countPrinted(subparsed, known);
      if (found !== Boolean(inverted)) count += inside;
    } else {
      // Lists in lists could grow without an end.
      if (known.length > 1) throw new Error(`a list in a list: ${tag}`);
      count += countPrinted(subparsed, inverted ? known : [...known, found[0] ?? {}]);
    }
  }
  return count;
}

const WORD_FILE = "application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml";
/** Programs and foreign objects inside the file. */
const ACTIVE_PART = /vba|activex|oleobject/i;
/** Fields that start programs or read files of the device. */
const ACTIVE_FIELD = /^\s*(?:DDE|DDEAUTO|LINK|INCLUDE\w*|DATABASE|IMPORT|RD)\b/i;

function harmlessParts(template: Uint8Array): Map<string, Buffer | string> {
  const parts = new Map<string, Buffer | string>(unzip(template, MAX_UNPACKED_BYTES));
  if (!parts.get("[Content_Types].xml")?.includes(WORD_FILE)) throw new Error("not a Word document");
  let textBytes = 0;
  for (const [name, content] of parts) {
    if (ACTIVE_PART.test(name)) throw new Error(`active content: ${name}`);
    if (!/\.(?:xml|rels)$/i.test(name)) continue;
    textBytes += content.length;
    if (textBytes > MAX_TEXT_BYTES) throw new RangeError("too much text");
    let text = content.toString();
    if (/\0|<!DOCTYPE/i.test(text)) throw new Error(`not plain XML: ${name}`);
    // A document names the template that it was once begun with, and Word would fetch that one and its macros.
    text = text.replace(/<w:attachedTemplate [^>]*>|<Relationship [^>]*\/attachedTemplate"[^>]*>/g, "");
    for (const [link] of text.matchAll(/<Relationship [^>]*TargetMode="External"[^>]*>/g)) {
      if (!/\/hyperlink"/.test(link)) throw new Error(`reaches outside: ${name}`);
    }
    if (fieldsOf(text).some((field) => ACTIVE_FIELD.test(field))) throw new Error(`active field: ${name}`);
    parts.set(name, text);
  }
  return parts;
}

/** What each field is told to do. Word may cut that into several pieces. */
function fieldsOf(xml: string): string[] {
  const simple = [...xml.matchAll(/<w:fldSimple [^>]*w:instr="([^"]*)/g)].map(([, text]) => text ?? "");
  const others = xml
    .split('w:fldCharType="begin"')
    .slice(1)
    .map((field) => [...field.matchAll(/<w:instrText(?: [^>]*)?>([^<]*)/g)].map(([, text]) => text).join(""));
  return [...simple, ...others];
}
