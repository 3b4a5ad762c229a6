// The invoice of a visit as a PDF or a Word file.
import { besideServer } from "../../../core/documents/side-thread.ts";
import { oneOf, readFields } from "../../../core/fields.ts";
import type { Area } from "../../../core/platform.ts";
import type { Call } from "../../../core/route.ts";
import { type Staff, staffRoutes } from "../../staff/staff-access.ts";
import type { DocumentTask } from "./document-thread.ts";
import { type InvoiceText, readInvoice } from "./invoice-text.ts";

const CONTENT_TYPES = {
  pdf: "application/pdf",
  docx: "application/vnd.openxmlformats-officedocument.wordprocessingml.document",
};

export const makeDocument = besideServer<DocumentTask, Uint8Array<ArrayBuffer>>(
  new URL("./document-thread.ts", import.meta.url),
);

export const invoiceDocuments: Area = {
  name: "invoice-documents",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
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
  format: DocumentTask["format"],
): Promise<Response> {
  const { lang } = readFields({ lang: call.query.get("lang") }, { lang: oneOf("ar", "en") });
  const invoice = readInvoice(call, lang);
  return new Response(await makeDocument({ format, invoice }), {
    headers: {
      "content-type": CONTENT_TYPES[format],
      "content-disposition": `attachment; filename="${fileName(invoice)}.${format}"`,
      "x-content-type-options": "nosniff",
      // The layout is the platform's own, not a template of the clinic.
      "x-invoice-doc-source": "built-in",
    },
  });
}

/** A quoted name can hold only plain letters, so a patient with an Arabic name alone is not in it. */
function fileName({ mark, latinName }: InvoiceText): string {
  const plain = latinName
    .normalize("NFKD")
    .replace(/\p{M}/gu, "")
    .replace(/[^A-Za-z0-9 .'-]+/g, " ");
  return `Invoice ${mark} ${plain}`.replace(/ +/g, " ").trim();
}
