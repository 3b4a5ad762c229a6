// Which files the platform takes: the formats that the clients know, recognised by the same first bytes.
import { formatForContentType } from "../../src/data/tables/media-formats.ts";
import { sniffMediaFormat } from "../../src/data/tables/sniff-media.ts";

export { MEBIBYTE } from "../../src/data/tables/upload-limits.ts";

export type FileType = {
  /** The name under which it is stored. */
  type: string;
  kind: {
    /** Whether the bytes begin like such a file. Formats without a mark take any bytes. */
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
