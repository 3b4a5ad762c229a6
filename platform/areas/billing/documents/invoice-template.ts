// The clinic's own Word file for invoices: stored, removed, and filled in.
import type { InvoiceTemplateStatus } from "../../../../src/data/records/billing.ts";
import { INVOICE_TEMPLATE_MAX_BYTES } from "../../../../src/data/tables/upload-limits.ts";
import { readClinicValue, writeClinicValue } from "../../../core/clinic-values.ts";
import { DOCUMENT_TYPES, sendDocument } from "../../../core/documents/send-document.ts";
import type { Area, Platform } from "../../../core/platform.ts";
import { Refusal } from "../../../core/refusal.ts";
import type { Call } from "../../../core/route.ts";
import { besideOthers } from "../../../core/side-thread.ts";
import { findOwnUpload, keepReceived, releaseFile } from "../../../core/uploads.ts";
import { letterheadOf } from "../../clinic/letterhead.ts";
import { editor, type Staff, staffRoutes } from "../../staff/staff-access.ts";
import type { InvoiceText } from "./invoice-text.ts";
import { taggedInvoice } from "./template-tags.ts";
import type { TemplateTask } from "./template-thread.ts";

const PATH = "/api/staff/invoice-template";
const LONGEST_NAME = 255;

type Stored = { key: string; filename: string | null; byteSize: number; updatedAt: string };

/**
 * A small file can be made so that filling it in takes hours, even one that was quick to try out. Only its own clinic
 * waits then.
 */
const threadOf = besideOthers<TemplateTask, Uint8Array<ArrayBuffer> | ArrayBuffer | null>(
  new URL("./template-thread.ts", import.meta.url),
  { warmUp: { template: new Uint8Array(), invoices: [] } },
);
/** A usual file takes a tenth of a second. */
const TRIAL_MS = 5000;

export const invoiceTemplate: Area = {
  name: "invoice-template",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get(PATH, status);
    staff.post(PATH, store, {
      may: editor,
      fileBytes: () => INVOICE_TEMPLATE_MAX_BYTES,
      prepare: refuseUnusable,
    });
    staff.delete(
      PATH,
      (call) => {
        if (!call.isRepeated) replace(call, null);
        return status(call);
      },
      { may: editor },
    );
    staff.get(`${PATH}/reference`, (_call, document: Response) => document, { prepare: sendReference });
  },
};

const storedTemplate = (platform: Platform, clinicId: string): Stored | null =>
  readClinicValue<Stored | null>(platform, clinicId, "invoiceTemplate", null);

export const hasTemplate = (platform: Platform, clinicId: string): boolean =>
  storedTemplate(platform, clinicId) !== null;

/** The invoice in the clinic's own layout; null when that can't be had. */
export async function inOwnLayout(platform: Platform, clinicId: string, invoice: InvoiceText) {
  const stored = storedTemplate(platform, clinicId);
  const upload = stored && findOwnUpload(platform, clinicId, stored.key);
  if (!upload || platform.files.size(upload.key) === null) return null;
  const template = platform.files.read(upload.key);
  // A file that takes too long, or all the memory, can't be used either.
  return threadOf(clinicId)({ template, invoices: [invoice] }).catch(() => null);
}

function status({ platform, who }: Call<Staff>): InvoiceTemplateStatus {
  const stored = storedTemplate(platform, who.clinicId);
  const { filename = null, byteSize = null, updatedAt = null } = stored ?? {};
  return { hasTemplate: stored !== null, filename, byteSize, updatedAt };
}

/** A template is tried out before an invoice needs it. It may be for one language only. */
async function refuseUnusable({ platform, who, file }: Call<Staff>): Promise<void> {
  if (!platform.settings.fileStorage) throw new Refusal(501, "no_file_storage");
  const bytes = platform.files.readUnfinished(file.key);
  // No invoice waits for it, not even one of this clinic.
  const tryOut = threadOf(`trial of ${who.clinicId}`);
  const invoices = [taggedInvoice("ar"), taggedInvoice("en")];
  const filled = await tryOut({ template: bytes, invoices }, TRIAL_MS).catch(() => null);
  if (!filled) throw new Refusal(422, "not_usable");
}

function store(call: Call<Staff>) {
  const { platform, who, file, query } = call;
  const about = { clinicId: who.clinicId, purpose: "invoice template", contentType: DOCUMENT_TYPES.docx };
  const filename = query.get("filename")?.trim().slice(0, LONGEST_NAME) || null;
  const byteSize = file.bytes;
  const key = keepReceived(platform, about, file);
  replace(call, { key, filename, byteSize, updatedAt: platform.clock.iso() });
  return { ok: true, filename, byteSize };
}

function replace({ platform, who }: Call<Staff>, next: Stored | null): void {
  const last = storedTemplate(platform, who.clinicId);
  if (last) releaseFile(platform, last.key);
  writeClinicValue(platform, who.clinicId, "invoiceTemplate", next);
}

async function sendReference({ platform, who }: Call<Staff>): Promise<Response> {
  const reference = {
    ar: await letterheadOf(platform, who.clinicId, "ar"),
    en: await letterheadOf(platform, who.clinicId, "en"),
  };
  const document = await threadOf(who.clinicId)({ reference });
  if (!document) throw new Error("the reference was not made");
  return sendDocument(document, "invoice-template-reference", "docx");
}
