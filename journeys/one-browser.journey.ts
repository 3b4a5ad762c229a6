// Several people at one browser: nobody sends, sees or leaves behind what is another's.
import type { Page } from "@playwright/test";
import { expect, signIn, test } from "./clinic.ts";
import {
  addPatient,
  connection,
  cutNetwork,
  everythingIsSent,
  joinNetwork,
  openRecords,
  sessionIsKept,
  writesOf,
} from "./records.ts";

const signOut = (page: Page) => page.getByRole("button", { name: "تسجيل الخروج", exact: true }).click();

for (const way of ["stays signed in", "signs out"]) {
  test(`one person's unsent changes wait while a person of another clinic works and then ${way}`, async ({
    page,
    context,
    clinic,
  }) => {
    // she is no newcomer, whom the terms would stop first
    await clinic.ask("secondOwner", "POST", "/consent");
    await openRecords(page, "dentist");
    await cutNetwork(context);
    await addPatient(page, "حيدر صالح");
    await expect(connection(page)).toContainText("بانتظار الإرسال: 1");
    await clinic.endSession("dentist", "revoke");
    await joinNetwork(context);
    await page.reload();
    await expect(page).toHaveURL(`${clinic.url}/login`);
    const before = (await clinic.requests("/api/staff/")).length;

    await openRecords(page, "secondOwner");
    await expect(page.getByText("حيدر صالح")).toHaveCount(0);
    await sessionIsKept(page);
    await cutNetwork(context);
    await page.reload();
    await expect(connection(page)).toBeVisible();
    await expect(page.getByText("حيدر صالح")).toHaveCount(0);
    await joinNetwork(context);
    await everythingIsSent(page);
    if (way === "signs out") {
      await signOut(page);
      await expect(page).toHaveURL(`${clinic.url}/go`);
    }
    expect((await writesOf(clinic, before)).filter((write) => !write.includes("/superadmin/exit"))).toEqual(
      [],
    );

    await openRecords(page, "dentist");
    await expect(page.getByRole("link", { name: "حيدر صالح" })).toBeVisible();
    // the list may show the patient while he is still on his way
    await expect.poll(() => clinic.ask("dentist", "GET", "/patients?q=حيدر صالح")).toHaveLength(1);
    expect(await clinic.ask("secondOwner", "GET", "/patients?q=حيدر صالح")).toEqual([]);
  });
}

/** Of the clinic's data and the person: databases with their keys, storage and cookies. */
const leftOnDevice = (page: Page) =>
  page.evaluate(async () => {
    const databases = (await indexedDB.databases()).map(({ name }) => name);
    const stored = Object.keys(localStorage).filter((key) => key.startsWith("tvr.offline"));
    return [...databases, ...stored, ...(document.cookie.match(/hosted-auth[^=]*/g) ?? [])];
  });

test("signing out with unsent changes asks first, and then leaves nothing on the device", async ({
  page,
  context,
  clinic,
}) => {
  await openRecords(page, "dentist");
  const before = (await clinic.requests("/api/staff/")).length;
  await cutNetwork(context);
  await addPatient(page, "حيدر صالح");
  await signOut(page);
  const question = page.getByRole("dialog", { name: "تغيير واحد لم يُرسل بعد" });
  await question.getByRole("button", { name: "البقاء في الحساب" }).click();
  await expect(connection(page)).toContainText("بانتظار الإرسال: 1");
  expect(await leftOnDevice(page)).not.toEqual([]);

  await signOut(page);
  await question.getByRole("button", { name: "الحذف وتسجيل الخروج" }).click();
  await expect(page).toHaveURL(`${clinic.url}/go`);
  await expect.poll(() => leftOnDevice(page)).toEqual([]);

  await joinNetwork(context);
  await signIn(page, "dentist");
  await openRecords(page, "dentist");
  expect(await writesOf(clinic, before)).toEqual([]);
});

test("an answer that comes after the sign-out stores nothing on the device", async ({ page, clinic }) => {
  await openRecords(page, "dentist");
  const isOut = Promise.withResolvers<void>();
  await page.route(/\/api\/staff\/patients\?/, async (route) => {
    const response = await route.fetch();
    await isOut.promise;
    await route.fulfill({ response });
  });
  const answer = page.waitForResponse(/\/api\/staff\/patients\?/);
  await page.getByRole("searchbox").fill("نور");
  await expect.poll(() => clinic.requests("/api/staff/patients?")).toHaveLength(1);
  await signOut(page);
  await expect(page).toHaveURL(`${clinic.url}/go`);
  isOut.resolve();
  expect((await answer).status()).toBe(200);
  await (await answer).finished();
  await page.evaluate(() => new Promise((resolve) => requestIdleCallback(resolve)));
  expect(await leftOnDevice(page)).toEqual([]);
});
