// The thread for the clinic's own Word file. It is not the one of the other documents, because nobody knows how long that
// file will take.
import { parentPort } from "node:worker_threads";
import type { InvoiceText } from "./invoice-text.ts";
import type { Letterheads } from "./reference-docx.ts";

type Filling = { template: Uint8Array; invoice: InvoiceText };
export type TemplateTask = Filling | { reference: Letterheads };

/** Answers null when the file can't be used. */
parentPort?.on("message", async (task: TemplateTask) => {
  parentPort?.postMessage("reference" in task ? await makeReference(task.reference) : await fill(task));
});

const makeReference = async (letterheads: Letterheads) =>
  (await import("./reference-docx.ts")).referenceDocx(letterheads);

async function fill({ template, invoice }: Filling) {
  const { fillTemplate } = await import("./fill-template.ts");
  try {
    return fillTemplate(template, invoice);
  } catch {
    return null;
  }
}
