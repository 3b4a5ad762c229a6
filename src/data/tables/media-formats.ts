// The file formats that a patient's media may have: their names, extensions and limits.
import type { MediaItem } from "../records/media.ts";
import { MEBIBYTE } from "./upload-limits.ts";

export type MediaKind = MediaItem["type"];

/** Files are stored with the first content type and named with the first extension. */
export type MediaFormat = {
  format: string;
  /**
   * Decides the size limit, and doesn't follow from the content type: "image/tiff" is
   * "diagnostic", so it may have 80 MiB, not the 20 of an "image".
   */
  kind: MediaKind;
  /**
   * The tuple type demands at least one entry, so the first can be read without a check.
   */
  contentTypes: readonly [string, ...string[]];
  exts: readonly [string, ...string[]];
  /** The same in both languages. */
  label: string;
  /** Whether `sniffMediaFormat` can know it by its bytes. */
  sniffable: boolean;
};

/**
 * Lookups take the first match, so a content type or extension may stand in one entry only. Write
 * both in lower case, and extensions without a dot, because the wanted name is lowered before it
 * is compared. The order here is also the order in `acceptAttribute`.
 */
export const MEDIA_FORMATS: readonly MediaFormat[] = [
  {
    format: "jpeg",
    kind: "image",
    contentTypes: ["image/jpeg", "image/jpg"],
    exts: ["jpg", "jpeg"],
    label: "JPEG",
    sniffable: true,
  },
  { format: "png", kind: "image", contentTypes: ["image/png"], exts: ["png"], label: "PNG", sniffable: true },
  {
    format: "webp",
    kind: "image",
    contentTypes: ["image/webp"],
    exts: ["webp"],
    label: "WebP",
    sniffable: true,
  },
  {
    format: "bmp",
    kind: "image",
    contentTypes: ["image/bmp", "image/x-ms-bmp", "image/x-bmp"],
    exts: ["bmp"],
    label: "BMP",
    sniffable: true,
  },
  { format: "gif", kind: "image", contentTypes: ["image/gif"], exts: ["gif"], label: "GIF", sniffable: true },
  {
    format: "avif",
    kind: "image",
    contentTypes: ["image/avif"],
    exts: ["avif"],
    label: "AVIF",
    sniffable: true,
  },
  {
    format: "dicom",
    kind: "diagnostic",
    contentTypes: ["application/dicom"],
    exts: ["dcm", "dicom"],
    label: "DICOM",
    sniffable: true,
  },
  {
    format: "tiff",
    kind: "diagnostic",
    contentTypes: ["image/tiff", "image/x-tiff"],
    exts: ["tif", "tiff"],
    label: "TIFF",
    sniffable: true,
  },
  {
    format: "jp2",
    kind: "diagnostic",
    contentTypes: ["image/jp2", "image/jpx", "image/jpeg2000"],
    exts: ["jp2", "j2k", "jpf", "jpx"],
    label: "JPEG 2000",
    sniffable: true,
  },
  {
    format: "heif",
    kind: "diagnostic",
    contentTypes: ["image/heic", "image/heif"],
    exts: ["heic", "heif"],
    label: "HEIF",
    sniffable: true,
  },
  {
    format: "pdf",
    kind: "pdf",
    contentTypes: ["application/pdf"],
    exts: ["pdf"],
    label: "PDF",
    sniffable: true,
  },
  { format: "mp4", kind: "video", contentTypes: ["video/mp4"], exts: ["mp4"], label: "MP4", sniffable: true },
  {
    format: "webm",
    kind: "video",
    contentTypes: ["video/webm"],
    exts: ["webm"],
    label: "WebM",
    sniffable: true,
  },
  {
    format: "quicktime",
    kind: "video",
    contentTypes: ["video/quicktime"],
    exts: ["mov"],
    label: "QuickTime",
    sniffable: true,
  },
  {
    format: "opaque",
    kind: "attachment",
    contentTypes: ["application/octet-stream"],
    exts: ["img", "hdr", "raw", "mhd", "mha"],
    label: "raw image data",
    sniffable: false,
  },
];

/** How much of a file's start `sniffMediaFormat` needs: the mark of a DICOM file comes after 128 free bytes. */
export const MAGIC_HEAD_BYTES = 132;

/** The largest file of any kind. */
export const MAX_MEDIA_BYTES = 80 * MEBIBYTE;

/**
 * Takes any string: a kind without a limit of its own, even an unknown one, gets the largest.
 */
export function maxBytesForKind(kind: string): number {
  if (kind === "image") return 20 * MEBIBYTE;
  if (kind === "pdf") return 10 * MEBIBYTE;
  return MAX_MEDIA_BYTES;
}

/**
 * The whole type must match. One with parameters after a semicolon isn't found and gives null.
 */
export function formatForContentType(contentType: string | null): MediaFormat | null {
  // Null becomes an empty string, which no entry lists, so it needs no branch of its own.
  const wanted = clean(contentType);
  return MEDIA_FORMATS.find(({ contentTypes }) => contentTypes.includes(wanted)) ?? null;
}

/** `ext` comes without its dot. */
export function formatForExt(ext: string): MediaFormat | null {
  // Case and outer blanks don't matter, but a dot does: "JPG" finds JPEG, ".jpg" nothing.
  const wanted = clean(ext);
  return MEDIA_FORMATS.find(({ exts }) => exts.includes(wanted)) ?? null;
}

export function kindForContentType(contentType: string | null): MediaKind | null {
  return formatForContentType(contentType)?.kind ?? null;
}

export function formatLabelForContentType(contentType: string | null): string | null {
  return formatForContentType(contentType)?.label ?? null;
}

/**
 * The extension to name a stored file with, whichever alias came in: "image/jpg" gives "jpg" and
 * "image/heif" gives "heic".
 */
export function canonicalExtForContentType(contentType: string | null): string | null {
  return formatForContentType(contentType)?.exts[0] ?? null;
}

/**
 * Any extension of the format will do, not only the first: "image/jpeg" agrees with "JPEG". An
 * unknown type agrees with nothing, whatever the extension.
 */
export function extAgreesWithContentType(contentType: string | null, ext: string): boolean {
  return formatForContentType(contentType)?.exts.includes(clean(ext)) ?? false;
}

/** The `accept` of a file input, for these kinds or for all. */
export function acceptAttribute(kinds?: readonly MediaKind[]): string {
  // Only a missing list means all kinds. An empty one lets no format through, and the result is
  // "".
  const formats = MEDIA_FORMATS.filter(({ kind }) => !kinds || kinds.includes(kind));
  // Extensions are listed besides the types because a browser may not know the type of a rarer
  // file, such as ".dcm".
  return [
    ...formats.flatMap(({ contentTypes }) => contentTypes),
    ...formats.flatMap(({ exts }) => exts.map((ext) => `.${ext}`)),
  ].join(",");
}

/**
 * Used on content types and extensions alike, so both are compared in the form in which the table
 * writes them.
 */
function clean(name: string | null): string {
  return name?.trim().toLowerCase() ?? "";
}
