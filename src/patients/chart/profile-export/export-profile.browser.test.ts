/*
 * Checks that a profile export is refused, and not even requested, while a payment written offline
 * has yet to reach the clinic.
 */
import { expect, test } from "vitest";
import { createInvoicePayment } from "../../../data/clinic-data/invoices.ts";
import {
  cutNetwork,
  joinNetwork,
  openPage,
  pathOf,
  refuse,
  server,
} from "../../../data/offline/clinic-fixture.ts";
import { exportProfileDocx } from "./export-profile.ts";

test("no file is made while the clinic lacks something that was written on this device", async () => {
  await openPage();
  cutNetwork();
  const payment = { kind: "payment", amountIqd: 25_000, method: "cash", payer: "", recipient: "" } as const;
  await createInvoicePayment("p1", "v1", payment);
  joinNetwork();
  // The network is back but the clinic refuses the payment, so it still waits on the device when
  // the export starts.
  server.answers["POST /patients/p1/invoices/v1/payments"] = refuse(503);
  await expect(exportProfileDocx("p1", ["billing"], "ar", "")).rejects.toThrow("has not got");
  expect(server.log.map(pathOf).filter((path) => path.includes("profile-docx"))).toEqual([]);
});
