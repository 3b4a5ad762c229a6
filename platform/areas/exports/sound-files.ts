// Reads the clinic's files for exports and restores. A failing disk may lose one file and give all others: that one is then
// missing, and nobody is kept from saving or restoring the rest.
import { digest, type Files } from "../../core/files.ts";
import type { Platform } from "../../core/platform.ts";
import { findUpload, storedDigest, type Upload } from "../../core/uploads.ts";

/** Null for a file that is gone, or that the disk can't read any more. */
export function readFile(files: Files, key: string): Uint8Array<ArrayBuffer> | null {
  if (files.size(key) === null) return null;
  try {
    return files.read(key);
  } catch (error) {
    if (Object(error).code === "EIO") return null;
    throw error;
  }
}

/** The file as it was stored; null for a lost or damaged one. */
export function readSound(
  { files }: { files: Files },
  upload: Upload,
): { content: Uint8Array<ArrayBuffer>; sha256: string } | null {
  const content = readFile(files, upload.key);
  if (!content) return null;
  const sha256 = digest(content);
  const expected = storedDigest(upload);
  const isSound = expected === null ? !isBlank(content) : sha256 === expected;
  return isSound ? { content, sha256 } : null;
}

export function isSoundHere(source: Pick<Platform, "store" | "files">, key: string): boolean {
  const upload = findUpload(source, key);
  return upload !== undefined && readSound(source, upload) !== null;
}

/** Nothing is left of the file, and its size doesn't tell. */
const isBlank = (content: Uint8Array): boolean => !content.some((byte) => byte !== 0);
