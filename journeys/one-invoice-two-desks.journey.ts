// Two people take money for the same invoice, one of them without a network.
import { expect, signIn, test } from "./clinic.ts";
import { cutNetwork, joinNetwork, SENT_BY, syncChip } from "./network.ts";
import { openBill, paid, patientWhoOwes, pay } from "./records.ts";

test("both desks show the same sum from the moment the network is back", async ({
  page,
  context,
  browser,
  clinic,
}) => {
  const owing = await patientWhoOwes(clinic, "نور عادل");
  // A browser context of its own has its own storage and network, so cutting the first desk off
  // leaves this one connected.
  const otherDesk = await (await browser.newContext({ baseURL: clinic.url })).newPage();
  await otherDesk.addInitScript(() => localStorage.setItem("dc_theme_seen", "1"));
  const desks = [page, otherDesk];
  await Promise.all([signIn(page, "dentist"), signIn(otherDesk, "reception")]);
  for (const desk of desks) await openBill(desk, owing);

  await cutNetwork(context);
  await pay(page, 10_000);
  // The clinic knows nothing of this payment yet. The sum comes from the desk's own unsent change.
  await expect(paid(page)).toHaveText("١٠٬٠٠٠ د.ع");
  await pay(otherDesk, 30_000);
  await expect(paid(otherDesk)).toHaveText("٣٠٬٠٠٠ د.ع");

  // The clinic answers again, but takes no payments yet.
  await clinic.rule({ method: "POST", path: "/api/staff/*", status: 503 });
  await joinNetwork(context);
  // Reads work again while the payment still waits: 30,000 from the clinic and the desk's own
  // 10,000 make 40,000.
  await expect(paid(page)).toHaveText("٤٠٬٠٠٠ د.ع");
  // Zero times lifts the rule above, and the waiting payment can go through.
  await clinic.rule({ method: "POST", path: "/api/staff/*", times: 0 });
  await expect(syncChip(page)).toBeHidden(SENT_BY);
  await otherDesk.reload();
  // A payment counted both as waiting and as received would show 50,000 here.
  for (const desk of desks) await expect(paid(desk)).toHaveText("٤٠٬٠٠٠ د.ع");
  await otherDesk.context().close();
});
