// Two people take money for the same invoice, one of them without a network.
import { expect, test } from "./clinic.ts";
import { cutNetwork, joinNetwork } from "./network.ts";
import { everythingIsSent, openFile, openRecords, patientWhoOwes, pay } from "./records.ts";

test("both desks show the same sum from the moment the network is back", async ({
  page,
  context,
  browser,
  clinic,
}) => {
  await patientWhoOwes(clinic, "نور عادل");
  const otherDesk = await (await browser.newContext({ baseURL: clinic.url })).newPage();
  const desks = [page, otherDesk];
  await Promise.all([openRecords(page, "dentist"), openRecords(otherDesk, "reception")]);
  for (const desk of desks) await openFile(desk, "نور عادل");
  const paid = (desk = page) => desk.getByRole("article", { name: "فاتورة" }).locator("dd").nth(1);

  await cutNetwork(context);
  await pay(page, 10_000);
  await expect(paid()).toHaveText("١٠٬٠٠٠ د.ع");
  await pay(otherDesk, 30_000);
  await expect(paid(otherDesk)).toHaveText("٣٠٬٠٠٠ د.ع");

  // The clinic answers again, but takes no payments yet.
  await clinic.rule({ method: "POST", path: "/api/staff/*", status: 503 });
  await joinNetwork(context);
  await expect(paid()).toHaveText("٤٠٬٠٠٠ د.ع");
  await clinic.rule({ method: "POST", path: "/api/staff/*", times: 0 });
  await everythingIsSent(page);
  await otherDesk.reload();
  for (const desk of desks) await expect(paid(desk)).toHaveText("٤٠٬٠٠٠ د.ع");
  await otherDesk.context().close();
});
