/*
 * Checks that a payment still waiting on the device stops the download before the clinic is asked
 * for a file.
 */
import { expect, test } from "vitest";
import {
  leavePaymentWaiting,
  openPage,
  pathOf,
  refuse,
  server,
} from "../../../../data/offline/clinic-fixture.ts";
import { downloadInvoiceDocument } from "./invoice-documents.ts";

test("no file is made of an invoice whose payment the clinic doesn't have yet", async () => {
  await openPage();
  await leavePaymentWaiting();
  const ofSomebodyElse = "/patients/p2/invoices/v1/pdf?lang=ar";
  server.answers[`POST ${ofSomebodyElse}`] = refuse(403);
  const download = (patientId: string) =>
    downloadInvoiceDocument({ patientId, visitId: "v1", format: "pdf", lang: "ar", chooserTitle: "" });
  await expect(download("p1")).rejects.toThrow("has not got");
  await expect(download("p2")).rejects.toThrow("403");
  // The second patient's request gets through and fails with 403, so its lone entry shows that p1
  // was held back by the waiting payment.
  const asked = server.log.map(pathOf).filter((path) => path.includes("/pdf"));
  expect(asked).toEqual([`POST ${ofSomebodyElse}`]);
});
