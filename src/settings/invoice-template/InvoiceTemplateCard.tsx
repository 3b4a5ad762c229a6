// The clinic's own Word file for invoices.
export function InvoiceTemplateCard() {
  return null;
}
