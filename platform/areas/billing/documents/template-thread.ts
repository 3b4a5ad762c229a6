// The thread for the clinic's own Word file. It is not the one of the other documents, because nobody knows how long that
// file will take.
import { parentPort } from "node:worker_threads";
import type { InvoiceText } from "./invoice-text.ts";
import type { Letterheads } from "./reference-docx.ts";

type Filling = { template: Uint8Array; invoices: InvoiceText[] };
export type TemplateTask = Filling | { reference: Letterheads };

/** Answers the first of the invoices for which the file can be used, or null. */
parentPort?.on("message", async (task: TemplateTask) => {
  parentPort?.postMessage("reference" in task ? await makeReference(task.reference) : await fill(task));
});

const makeReference = async (letterheads: Letterheads) =>
  (await import("./reference-docx.ts")).referenceDocx(letterheads);

async function fill({ template, invoices }: Filling) {
  const { fillTemplate } = await import("./fill-template.ts");
  for (const invoice of invoices) {
    try {
      return fillTemplate(template, invoice);
    } catch {}
  }
  return null;
}
