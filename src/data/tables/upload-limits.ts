// Which files the app uploads beside those of patients, and how large they may be.
export const MEBIBYTE = 1024 * 1024;

/** Of staff photos, the clinic's logo and all pictures of its public site. */
export const PICTURE_FORMATS = ["jpeg", "png", "webp"] as const;
export const PICTURE_TYPES = PICTURE_FORMATS.map((format): string => `image/${format}`);
/** Agreed names of the same, for the logo and for the public site. */
export const LOGO_TYPES = PICTURE_TYPES;
export const SITE_IMAGE_TYPES = PICTURE_TYPES;

export const STAFF_PHOTO_MAX_BYTES = 8 * MEBIBYTE;
/** The logo is one of its pictures. */
export const SITE_IMAGE_MAX_BYTES = 20 * MEBIBYTE;

/** The clinic's own Word file for invoices. */
export const INVOICE_TEMPLATE_MAX_BYTES = 5 * MEBIBYTE;
