// Fills in the clinic's own Word file.
import Docxtemplater from "docxtemplater";
import PizZip from "pizzip";
import { setFilledDirections } from "../../../core/documents/filled-directions.ts";
import { DOCUMENT_TYPES } from "../../../core/documents/send-document.ts";
import { unzip } from "../../../core/documents/unzip.ts";
import { MEBIBYTE } from "../../../core/file-kinds.ts";
import type { InvoiceText } from "./invoice-text.ts";
import { dropTemplateLinks } from "./template-links.ts";
import { TAG_NAMES, type Tags, tagsOf } from "./template-tags.ts";

/** Some pictures are much larger than in the file. */
const MAX_UNPACKED_BYTES = 50 * MEBIBYTE;

/** Word likes to begin a line with a capital letter, so any will do. */
const NAMES = new Map(TAG_NAMES.map((name) => [name.toLowerCase(), name]));

/** Throws when it can't be used for an invoice in this language. */
export function fillTemplate(template: Uint8Array, invoice: InvoiceText): Uint8Array<ArrayBuffer> {
  const zip = new PizZip();
  for (const [name, content] of unzip(template, MAX_UNPACKED_BYTES)) {
    zip.file(name, content, { createFolders: false });
  }
  if (!zip.file("[Content_Types].xml")?.asText().includes(`${DOCUMENT_TYPES.docx}.main`))
    throw new Error("not a Word document");
  dropTemplateLinks(zip);
  const document = new Docxtemplater(zip, {
    paragraphLoop: true,
    errorLogging: false,
    parser: (given) => {
      const tag = NAMES.get(given.trim().toLowerCase());
      if (!tag) throw new Error(`unknown tag: ${given}`);
      return { get: (scope: Tags) => scope[tag] };
    },
    nullGetter: ({ value }) => {
      throw new Error(`outside of its list: ${value}`);
    },
  });
  const tags = tagsOf(invoice);
  document.render(tags);
  // Without the headers and footers, which a page for another language has too.
  const text = document.getFullText();
  const isPrinted = (value: Tags[string]) =>
    typeof value === "string" && value !== "" && text.includes(value);
  if (!Object.values(tags).some(isPrinted)) throw new Error("nothing of the invoice would be printed");
  const styles = zip.file("word/styles.xml")?.asText() ?? "";
  for (const part of zip.file(/^word\/[^/]+\.xml$/)) {
    zip.file(part.name, setFilledDirections(part.asText(), styles));
  }
  return Uint8Array.from(document.toUint8Array());
}
