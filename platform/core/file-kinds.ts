// What the platform takes as a file: the formats that the clients know, told by the same bytes.
import { formatForContentType, MAX_MEDIA_BYTES } from "../../src/data/tables/media-formats.ts";
import { sniffMediaFormat } from "../../src/data/tables/sniff-media.ts";

export const MEBIBYTE = 1024 * 1024;

/** The largest body that any request may have. */
export const MAX_FILE_BYTES = MAX_MEDIA_BYTES;

export type FileType = {
  /** The name under which it is stored. */
  type: string;
  kind: {
    /** Whether these are the bytes of such a file. Raw data has no mark: any bytes will do. */
    hasMark(bytes: Uint8Array): boolean;
  };
};

/** Undefined for a content type that is not taken. */
export function findFileType(contentType: string): FileType | undefined {
  const format = formatForContentType(contentType.split(";", 1)[0] ?? "");
  if (!format) return undefined;
  const hasMark = (bytes: Uint8Array) => !format.sniffable || sniffMediaFormat(bytes)?.kind === format.kind;
  return { type: format.contentTypes[0], kind: { hasMark } };
}
