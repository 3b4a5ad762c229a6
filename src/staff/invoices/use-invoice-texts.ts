// The texts of the invoices screen, which no other screen loads.
import { invoices as arabic } from "../workspace/dictionary/ar/invoices.ts";
import { invoices as english } from "../workspace/dictionary/en/invoices.ts";
import { useStaff } from "../workspace/staff-context.tsx";

const COPY = { en: english, ar: arabic };

export const useInvoiceTexts = (): typeof english => COPY[useStaff().lang];
