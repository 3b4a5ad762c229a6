// The invoice of a visit as a file, which the clinic makes: it is fetched and given to the person.
import { catchUpFully } from "../../../../data/offline/reads/catch-up.ts";
import { patientsWithWaiting } from "../../../../data/offline/reads/invoices-here.ts";
import type { Id } from "../../../../data/records/session.ts";
import { staffFetch } from "../../../../data/requests/staff-fetch.ts";
import type { Lang } from "../../../../shell/boot/language.ts";
import { deliverAnswer, type FileDeliveryResult } from "../../../../shell/files/deliver-file.ts";

export type InvoiceFormat = "pdf" | "docx";

export type InvoiceDocument = {
  /** The clinic has a template of its own, but it could not be used for this invoice. */
  templateFellBack: boolean;
  delivery: FileDeliveryResult;
};

type Wanted = {
  patientId: Id;
  visitId: Id;
  format: InvoiceFormat;
  lang: Lang;
  /** The title of the folder chooser or the share sheet. */
  chooserTitle: string;
};

/** Payments and items that wait on this device are sent first. If that fails, no file is made: it would lack them. */
export async function downloadInvoiceDocument(wanted: Wanted): Promise<InvoiceDocument> {
  const { format, lang, chooserTitle } = wanted;
  const [patientId, visitId] = await catchUpFully("downloadInvoiceDocument", [
    wanted.patientId,
    wanted.visitId,
  ]);
  if ((await patientsWithWaiting([{ patientId, visitId }])).length > 0) {
    throw new Error("the clinic has not got all of this invoice yet");
  }
  const [patient, visit] = [patientId, visitId].map(encodeURIComponent);
  const path = `/api/staff/patients/${patient}/invoices/${visit}/${format}?lang=${lang}`;
  const response = await staffFetch(path, { method: "POST" });
  return {
    templateFellBack: response.headers.get("x-invoice-doc-source") === "template-fallback",
    delivery: await deliverAnswer(response, `invoice.${format}`, { chooserTitle }),
  };
}
