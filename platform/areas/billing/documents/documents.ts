// The invoice of a visit as a PDF or a Word file. Only the Word file can have the clinic's own layout.
import { LANGS } from "../../../../src/data/tables/in-language.ts";
import { type DocumentFormat, sendDocument } from "../../../core/documents/send-document.ts";
import { oneOf, readFields } from "../../../core/fields.ts";
import type { Area } from "../../../core/platform.ts";
import type { Call } from "../../../core/route.ts";
import { besideOthers } from "../../../core/side-thread.ts";
import { type Staff, staffRoutes } from "../../staff/staff-access.ts";
import type { DocumentTask } from "./document-thread.ts";
import { hasTemplate, inOwnLayout } from "./invoice-template.ts";
import { readInvoice } from "./invoice-text.ts";

/**
 * Asked by clinic id, so that a long document holds up its own clinic's next ones but not those of
 * others.
 */
export const threadOf = besideOthers<DocumentTask, Uint8Array<ArrayBuffer>>(
  new URL("./document-thread.ts", import.meta.url),
);

export const invoiceDocuments: Area = {
  name: "invoice-documents",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    // The document is made in `prepare`, which can wait for the thread. The handler merely passes
    // it on.
    const send = (_call: Call<Staff>, document: Response) => document;
    staff.post("/api/staff/patients/:id/invoices/:visitId/pdf", send, {
      prepare: (call) => answer(call, "pdf"),
    });
    staff.post("/api/staff/patients/:id/invoices/:visitId/docx", send, {
      prepare: (call) => answer(call, "docx"),
    });
  },
};

async function answer(
  call: Call<Staff, `${string}/:id/invoices/:visitId`>,
  format: DocumentFormat,
): Promise<Response> {
  // Read first, so that an unknown language is refused before the invoice is looked up.
  const { lang } = readFields({ lang: call.query.get("lang") }, { lang: oneOf(...LANGS) });
  const invoice = await readInvoice(call, lang);
  const { platform, who } = call;
  const hasOwn = format === "docx" && hasTemplate(platform, who.clinicId);
  // Null when the clinic's layout gives no document. The built-in one then takes its place, and
  // the header says "template-fallback", which tells this apart from a clinic without a template.
  // For a PDF the template is not even looked for.
  const own = hasOwn ? await inOwnLayout(platform, who.clinicId, invoice) : null;
  const source = own ? "template" : hasOwn ? "template-fallback" : "built-in";
  // The thread is asked only if there is no document in the clinic's own layout.
  return sendDocument(
    own ?? (await threadOf(who.clinicId)({ format, invoice })),
    `Invoice ${invoice.mark} ${invoice.latinName}`,
    format,
    { "x-invoice-doc-source": source },
  );
}
