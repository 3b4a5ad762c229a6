/*
 * Checks that with a payment still waiting on this device, the export is rejected and no request
 * for the document reaches the clinic at all.
 */
import { expect, test } from "vitest";
import { leavePaymentWaiting, openPage, pathOf, server } from "../../../../data/offline/clinic-fixture.ts";
import { exportProfileDocx } from "./export-profile.ts";

test("no file is made while the clinic lacks something that was written on this device", async () => {
  await openPage();
  await leavePaymentWaiting();
  await expect(exportProfileDocx("p1", ["billing"], "ar", "")).rejects.toThrow("has not got");
  expect(server.log.map(pathOf).filter((path) => path.includes("profile-docx"))).toEqual([]);
});
