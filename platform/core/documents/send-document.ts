// The answer with a document that was made for somebody.
import { attachment } from "../uploads.ts";

export const DOCUMENT_TYPES = {
  pdf: "application/pdf",
  docx: "application/vnd.openxmlformats-officedocument.wordprocessingml.document",
};

export type DocumentFormat = keyof typeof DOCUMENT_TYPES;

/** Nobody can read a longer one, and the headers of an answer have a limit. */
const LONGEST_NAME = 120;

export const sendDocument = (
  bytes: Uint8Array<ArrayBuffer> | ArrayBuffer,
  name: string,
  format: DocumentFormat,
  headers: Record<string, string> = {},
): Response =>
  new Response(bytes, {
    headers: {
      "content-type": DOCUMENT_TYPES[format],
      "content-disposition": attachment(`${name.slice(0, LONGEST_NAME).trim()}.${format}`),
      "x-content-type-options": "nosniff",
      ...headers,
    },
  });
