// What was done on a visit and what it costs, invoices, payments, and the clinic's prices.
import type { Id, Iso } from "./session.ts";

/** In the order in which an invoice lists them. */
export const MX_KINDS = ["procedure", "drug"] as const;

export type MxItem = {
  id: Id;
  visitId: Id;
  kind: (typeof MX_KINDS)[number];
  name: string;
  /** Thousands of dinars. */
  cost: number;
  /** What its maker sent with it: a device whose answer was lost knows its own write again by this. */
  clientRef?: string | null;
};

export type Invoice = {
  visitId: Id;
  invoiceNo: number | null;
  dateISO: Iso;
  /** Visits without lines have an invoice too. */
  lineCount: number;
  lines: (Pick<MxItem, "id" | "kind" | "name" | "clientRef"> & { costIqd: number })[];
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

/** Some of the clinic's invoices, and the figures of all that match, also of those on other pages. */
export type ClinicInvoices = {
  invoices: ClinicInvoiceRow[];
  filteredTotalIqd: number;
  matched: number;
  /** Earlier versions of the platform send neither this nor the next one. */
  patientCount?: number;
  /** See `needsAttention`. */
  attentionCount?: number;
};

export const PAYMENT_KINDS = ["payment", "refund"] as const;

/** In the order of the buttons. */
export const PAYMENT_METHODS = ["cash", "card", "transfer", "mixed"] as const;
export type PaymentMethod = (typeof PAYMENT_METHODS)[number];

export type Payment = {
  id: Id;
  visitId: Id;
  patientId: Id;
  kind: (typeof PAYMENT_KINDS)[number];
  /** Always positive. */
  amountIqd: number;
  method: PaymentMethod;
  methodNote: string;
  payer: string;
  recipient: string;
  paidAtISO: Iso;
  createdAtISO: Iso;
  recordedBy: Id | null;
  /** As on `MxItem`. */
  clientRef?: string | null;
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

export const BILLABLE_KINDS = ["drug", "material"] as const;
export type BillableKind = (typeof BILLABLE_KINDS)[number];

/** A drug or a material in the clinic's price list. */
export type BillableItem = {
  id: Id;
  kind: BillableKind;
  name: string;
  nameAr: string;
  /** What the price is for, such as a tablet or a box. */
  unit: string;
  /** Null is not priced yet, 0 is free. */
  unitPriceIqd: number | null;
  /** Each item has its own. */
  sortOrder: number;
  archivedAt: Iso | null;
};

/** For clinics that haven't set their own, in percent. */
export const DEFAULT_DISCOUNT_CAP = 10;

export type BillingSettings = {
  /** The largest discount that needs no approval of the owner, 0 to 100. */
  discountCapPct: number;
  /** The clinic has not set its own. */
  isDefault: boolean;
};

/** The clinic's own Word file for invoices. */
export type InvoiceTemplateStatus = {
  hasTemplate: boolean;
  filename: string | null;
  byteSize: number | null;
  updatedAt: Iso | null;
};
