// The clinic's logo as PDF and Word files can hold it.
import { cleanPicture } from "../clean-picture.ts";
import { MEBIBYTE } from "../file-kinds.ts";
import type { Platform } from "../platform.ts";
import { findOwnUpload } from "../uploads.ts";
import { pictureHead, type Size, turnOf } from "./picture-size.ts";
import { smallPicture } from "./small-picture.ts";

export type Logo = Size & { type: "png" | "jpg"; bytes: Uint8Array };

/** A larger file is made smaller, or every invoice would be too large to be sent to a patient. */
const MAX_BYTES = MEBIBYTE / 2;
/** The same for more pixels, however small their file is: with 4,000 by 4,000, every invoice would take seconds. */
const MAX_PIXELS = 1_000_000;
/** In pixels: at the head of a paper, finer than anybody sees. */
const LONGEST = 512;

/** Null when the clinic has none that can be used. */
export async function readLogo(platform: Platform, clinicId: string, mediaId: string): Promise<Logo | null> {
  const upload = findOwnUpload(platform, clinicId, mediaId);
  if (!upload || !platform.files.size(upload.key)) return null;
  const known = smallLogos.get(upload.key);
  if (known) return known;
  const bytes = Buffer.from(platform.files.read(upload.key));
  const { format, width, height } = pictureHead(bytes) ?? {};
  if (!format || !width || !height) return null;
  const isPaperKind = format === "png" || format === "jpeg";
  const isSmall = bytes.length <= MAX_BYTES && width * height <= MAX_PIXELS;
  // Papers never turn a picture the right way up, so one that needs it is drawn anew.
  if (isPaperKind && isSmall && turnOf(bytes) === 0) {
    // Patients get the papers, and not the place where a phone took the picture.
    const clean = cleanPicture(bytes);
    return clean && { type: format === "png" ? "png" : "jpg", bytes: clean, width, height };
  }
  const small = smallPicture(clinicId, { picture: bytes, longest: LONGEST, type: "png" }).then(
    (picture) => picture && { ...picture, type: "png" as const },
  );
  remember(upload.key, small);
  // Perhaps it only took too long.
  if (!(await small)) smallLogos.delete(upload.key);
  return small;
}

/** By the logo's file, so that not every document waits for it. */
const smallLogos = new Map<string, Promise<Logo | null>>();
const MAX_REMEMBERED = 100;

function remember(key: string, logo: Promise<Logo | null>): void {
  const [oldest] = smallLogos.keys();
  if (oldest && smallLogos.size >= MAX_REMEMBERED) smallLogos.delete(oldest);
  smallLogos.set(key, logo);
}
