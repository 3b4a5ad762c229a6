// Gives somebody the Word file from which a clinic makes its own invoices.
import { fetchInvoiceTemplateReference } from "../../../data/api/invoice-template.ts";
import { deliverFile } from "../../../shell/files/deliver-file.ts";

/** Besides the errors of the request, it throws a `FileDeliveryError` when the file can't be saved. */
export async function downloadInvoiceTemplateReference(chooserTitle: string): Promise<void> {
  const file = await fetchInvoiceTemplateReference();
  await deliverFile(file, "invoice-template-reference.docx", { chooserTitle });
}
