// The thread on which documents are made.
import { parentPort } from "node:worker_threads";
import type { DocumentFormat } from "../../../core/documents/send-document.ts";
import type { InvoiceText } from "./invoice-text.ts";

export type DocumentTask = { format: DocumentFormat; invoice: InvoiceText };

/** Each needs a large package, so only the one that is asked for is loaded. */
const MAKERS = {
  pdf: async (invoice: InvoiceText) => (await import("./invoice-pdf.ts")).invoicePdf(invoice),
  docx: async (invoice: InvoiceText) => (await import("./invoice-docx.ts")).invoiceDocx(invoice),
};

parentPort?.on("message", async ({ format, invoice }: DocumentTask) => {
  parentPort?.postMessage(await MAKERS[format](invoice));
});
