// The sign-in service is away and the person's session has run out, while the clinic's server goes on answering.
import { expect, isIn, openAs, test } from "./clinic.ts";
import { isKept, SENT_BY, sessionIsKept, syncChip } from "./network.ts";
import { addPatient } from "./records.ts";

// Takes the sign-in service away and ends the session, then lets a reloaded page live on what the
// device has kept. One patient is known before the break, one is added behind the page's back, and
// one is entered on the page itself, which tells kept, fresh and waiting records apart.
test("lists show this device's copies and new work waits, until both meet the clinic again without a reload", async ({
  page,
  clinic,
}) => {
  await clinic.ask("dentist", "POST", "/patients", { fullName: "نور عادل", sex: "female" });
  await openAs(page, "dentist", "/app/profiles");
  await expect(page.getByText("نور عادل")).toBeVisible();
  // Both the session and the list have to be kept before the break, or the reload would have
  // nothing to show.
  await sessionIsKept(page);
  await isKept(page, "listPatients");

  await clinic.rule({ path: "/hosted-auth/*", status: 503 });
  await clinic.endSession("dentist", "expire");
  await clinic.ask("dentist", "POST", "/patients", { fullName: "زينة فاضل", sex: "female" });
  await page.reload();
  await isIn(page, "dentist");
  await expect(page.getByText("نور عادل")).toBeVisible();
  await expect(page.getByText("دون اتصال — تُعرض آخر نسخة محفوظة على هذا الجهاز.")).toBeVisible();
  await expect(page.getByText("زينة فاضل")).toHaveCount(0);
  await addPatient(page, "حيدر صالح");
  await expect(syncChip(page)).toHaveText("غير متصل · 1 بالانتظار");
  await page.goBack();
  await page.goBack();
  await expect(page.getByText("نور عادل")).toBeVisible();

  await clinic.rule({ path: "/hosted-auth/*", times: 0 });
  await expect(page.getByText("زينة فاضل")).toBeVisible();
  await expect(syncChip(page)).toBeHidden(SENT_BY);
  // Exactly one match means that the waiting patient was neither lost nor sent twice.
  expect(await clinic.ask("dentist", "GET", "/patients?q=حيدر صالح")).toHaveLength(1);
});
