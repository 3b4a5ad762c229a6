// Reads, replaces and removes the clinic's own Word file for invoices, and fetches the one from which a clinic begins.
import type { InvoiceTemplateStatus } from "../records/billing.ts";
import { staffFetch } from "../requests/staff-fetch.ts";
import { INVOICE_TEMPLATE_MAX_BYTES } from "../tables/upload-limits.ts";

/**
 * Serves both to recognise a file and as the content type of the upload, so a file whose own type
 * is empty is still sent as a Word file.
 */
export const DOCX_TYPE = "application/vnd.openxmlformats-officedocument.wordprocessingml.document";
const PATH = "/api/staff/invoice-template";

export const NO_TEMPLATE: InvoiceTemplateStatus = {
  hasTemplate: false,
  filename: null,
  byteSize: null,
  updatedAt: null,
};

/**
 * "type" and "size" arise before anything is sent, "denied" and "invalid" from the status of an
 * upload. "upload" is the rest, also for a failed reading of the status or the reference.
 */
export type InvoiceTemplateErrorCode = "type" | "size" | "denied" | "invalid" | "upload";

export class InvoiceTemplateError extends Error {
  override readonly name = "InvoiceTemplateError";
  readonly code: InvoiceTemplateErrorCode;

  constructor(code: InvoiceTemplateErrorCode, message: string) {
    super(message);
    this.code = code;
  }
}

/** Fails when the clinic can't say. */
export async function readInvoiceTemplate(): Promise<InvoiceTemplateStatus> {
  const response = await staffFetch(PATH, { cache: "no-store" });
  // The body is read only after a success. If that body is no JSON, the error of `json()` itself
  // reaches the caller.
  const status = response.ok ? await response.json() : null;
  if (typeof status?.hasTemplate !== "boolean") {
    throw new InvoiceTemplateError("upload", `status → ${response.status}`);
  }
  return status;
}

/**
 * Statuses that aren't listed give undefined and are left to the general check in
 * `uploadInvoiceTemplate`.
 */
const REFUSALS: Record<number, [InvoiceTemplateErrorCode, message: string]> = {
  403: ["denied", "not an editor"],
  422: ["invalid", "not a valid template"],
};

/** Throws an `InvoiceTemplateError`, or without a network an `ApiNetworkError`. */
export async function uploadInvoiceTemplate(file: File): Promise<InvoiceTemplateStatus> {
  // Devices without Word often know no type for such a file.
  if (file.type !== DOCX_TYPE && !/\.docx$/i.test(file.name)) {
    // Reached only when type and name both fail: "A.DocX" without a type goes on, "a.doc" as
    // application/msword stops here.
    throw new InvoiceTemplateError("type", "not a .docx");
  }
  if (file.size < 1 || file.size > INVOICE_TEMPLATE_MAX_BYTES)
    throw new InvoiceTemplateError("size", "too large");
  const response = await staffFetch(`${PATH}?filename=${encodeURIComponent(file.name)}`, {
    method: "POST",
    headers: { "content-type": DOCX_TYPE },
    body: file,
  });
  // Looked up before the body is read, so a 403 or 422 keeps its own code whatever came with it.
  const refusal = REFUSALS[response.status];
  if (refusal) throw new InvoiceTemplateError(...refusal);
  // An answer without JSON becomes null, so the error below can name the status instead of a
  // parsing failure.
  const answer = await response.json().catch(() => null);
  if (!response.ok || answer?.ok !== true) {
    throw new InvoiceTemplateError("upload", `upload → ${response.status}`);
  }
  // What the clinic answers goes before what the file says. The time is always this device's own,
  // taken after the answer.
  return {
    hasTemplate: true,
    filename: answer.filename ?? file.name,
    byteSize: answer.byteSize ?? file.size,
    updatedAt: new Date().toISOString(),
  };
}

/** True when it was removed. */
export async function removeInvoiceTemplate(): Promise<boolean> {
  // A request that fails becomes null and so ends as false; this function doesn't reject for want
  // of a network.
  const response = await staffFetch(PATH, { method: "DELETE" }).catch(() => null);
  return response?.ok === true;
}

/** Throws like `uploadInvoiceTemplate`. */
export async function fetchInvoiceTemplateReference(): Promise<Blob> {
  const response = await staffFetch(`${PATH}/reference`);
  if (!response.ok) throw new InvoiceTemplateError("upload", `reference → ${response.status}`);
  return response.blob();
}
