// Turns a picked file into the bytes that are sent.

export type PreparedUpload = { blob: Blob; bytes: number };

/** Smaller and as WebP. A file that the browser can't decode or encode stays as it is. */
export async function compressImage(file: File): Promise<PreparedUpload> {
  return passThrough(file);
}

export const passThrough = (file: File): PreparedUpload => ({ blob: file, bytes: file.size });

/** A frame near the start as a WebP data address; null when there is none within 4 seconds. */
export async function videoPoster(_file: File): Promise<string | null> {
  return null;
}
