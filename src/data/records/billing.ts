// What was done on a visit and what it costs, invoices and payments.
import type { Id, Iso } from "./session.ts";

export type MxItem = {
  id: Id;
  visitId: Id;
  kind: "procedure" | "drug";
  name: string;
  /** Thousands of dinars. */
  cost: number;
};

export type Invoice = {
  visitId: Id;
  invoiceNo: number | null;
  dateISO: Iso;
  /** Visits without lines have an invoice too. */
  lineCount: number;
  lines: { id: Id; kind: "procedure" | "drug"; name: string; costIqd: number }[];
  totalIqd: number;
  paidIqd: number;
  /** Negative when overpaid. */
  remainingIqd: number;
  payments: Payment[];
};

export type ClinicInvoiceRow = Omit<Invoice, "lines" | "payments"> & {
  patientId: Id;
  patientName: string;
  patientNameAr: string;
};

export type Payment = {
  id: Id;
  visitId: Id;
  patientId: Id;
  kind: "payment" | "refund";
  /** Always positive. */
  amountIqd: number;
  method: "cash" | "card" | "transfer" | "mixed";
  methodNote: string;
  payer: string;
  recipient: string;
  paidAtISO: Iso;
  createdAtISO: Iso;
  recordedBy: Id | null;
};

/** What the clinic writes on the head of its papers. An empty text is not printed. */
export type PrintHeaderForm = {
  name: string;
  nameAr: string;
  addressEn: string;
  addressAr: string;
  phone: string;
  email: string;
  website: string;
  /** For a prescription whose dentist is not known. */
  rxSignatureDefault: string;
  /** For a prescription whose patient has no coming booking. */
  rxNextVisitDefault: string;
};

export type PrintHeader = PrintHeaderForm & {
  /** Empty when the clinic has no logo. */
  logoMediaId: string;
  city: string;
  cityAr: string;
};
