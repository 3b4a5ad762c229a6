// A dentist adds a charge on the patient's chart while the network is down.
import { expect, openAs, test } from "./clinic.ts";
import { cutNetwork, isKept, joinNetwork, SENT_BY, syncChip } from "./network.ts";
import { patientWhoOwes } from "./records.ts";

test.use({ viewport: { width: 390, height: 844 }, hasTouch: true });

test("a charge added without a network, on a chart opened earlier today, reaches the clinic once", async ({
  page,
  context,
  clinic,
}) => {
  // The checks below count on one filling of 50 already being on this visit.
  const { id, visitId } = await patientWhoOwes(clinic, "هدى سالم");
  await openAs(page, "dentist", `/app/profiles?id=${id}`);
  // Both the charges and the visits must be on the device before the network goes, or the chart
  // could not be opened again without it.
  await isKept(page, "getMx");
  await isKept(page, "getVisits");
  await page.goto("/app");

  await cutNetwork(context);
  await page.goto(`/app/profiles?id=${id}&section=billing`);
  await expect(page.getByText("حشوة")).toBeVisible();
  await page.getByRole("button", { name: "تعديل", exact: true }).tap();
  await page.getByRole("button", { name: "+ إضافة إجراء" }).tap();
  await page.getByRole("textbox", { name: "الإجراء المُنجز" }).fill("تنظيف");
  // Typed with Arabic digits and the Arabic decimal sign. It must be read as 7.5, which with the
  // filling of 50 gives the total of 57.5 below.
  await page.getByRole("textbox", { name: "السعر" }).fill("٧٫٥");
  await page.getByRole("button", { name: "حفظ", exact: true }).tap();
  await expect(page.getByRole("button", { name: "تنظيف", exact: true })).toBeVisible();
  await expect(page.getByTestId("mx-grand")).toHaveText("٥٧٫٥ ألف د.ع");

  // The clinic gets it, but the answer is lost, so it is sent again.
  await clinic.rule({ method: "POST", path: `/api/staff/visits/${visitId}/mx`, drop: "after", times: 1 });
  await joinNetwork(context);
  await expect(syncChip(page)).toBeHidden(SENT_BY);
  const ledger = await clinic.ask("dentist", "GET", `/patients/${id}/mx`);
  // A charge that was saved twice would make a third entry and fail.
  expect(ledger[visitId].procedures).toMatchObject([
    { name: "حشوة", cost: 50 },
    { name: "تنظيف", cost: 7.5 },
  ]);
  // The entry made on the device must give way to the clinic's, not stand beside it.
  await expect(page.locator("[data-role=mx-card]").getByText("تنظيف")).toHaveCount(1);
});
