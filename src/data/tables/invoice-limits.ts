// How large a payment and its texts may be, and how many invoices one answer may hold.

export const INVOICE_PAGE_MAX = 200;

export const INVOICE_PAYMENT_MAX_IQD = 1_000_000_000;

/** In characters. */
export const INVOICE_PAYMENT_NOTE_MAX = 300;
/** Of the names of payer and recipient. */
export const INVOICE_PAYMENT_PARTY_MAX = 120;
