// Which files the app uploads beside those of patients, and how large they may be.
export const MEBIBYTE = 1024 * 1024;

/** For staff photos, the clinic's logo and all pictures of its public site. */
export const PICTURE_TYPES = ["image/jpeg", "image/png", "image/webp"];

export const STAFF_PHOTO_MAX_BYTES = 8 * MEBIBYTE;
/** The logo is one of its pictures. */
export const SITE_IMAGE_MAX_BYTES = 20 * MEBIBYTE;

/** The clinic's own Word file for invoices. */
export const INVOICE_TEMPLATE_MAX_BYTES = 5 * MEBIBYTE;
