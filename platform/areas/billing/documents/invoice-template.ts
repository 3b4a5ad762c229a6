// The clinic's own Word file for invoices: stored, removed, and filled in.
import type { Area } from "../../../core/platform.ts";

export const invoiceTemplate: Area = { name: "invoice-template" };
