// Patients open their portal where there is no network, such as in a lift, and are offered its updates.
import type { Page } from "@playwright/test";
import { LIST } from "../src/shell/kept-pages/kept-pages.ts";
import { expect, test } from "./clinic.ts";
import { signInPatient } from "./patients.ts";
import { buildOf, OwnBrowser, OwnClinic } from "./restartable.ts";

/** Signs in, and answers the build that the phone has kept. */
async function keepPortal(page: Page, { url }: OwnClinic): Promise<string | null> {
  await signInPatient(page, "sara", url);
  const kept = () => page.evaluate(async (list) => (await (await caches.match(list))?.json())?.portal, LIST);
  await expect.poll(kept).toBeTruthy();
  return buildOf(page);
}

test("the portal says that it needs a connection, and shows the visits as soon as there is one, in its newest build", async () => {
  await using clinic = await OwnClinic.open();
  await using browser = await OwnBrowser.open();
  let [page] = browser.context.pages() as [Page];
  const before = await keepPortal(page, clinic);
  // As a sign-out does. Then only what the phone has kept is left.
  await (await browser.context.newCDPSession(page)).send("Network.clearBrowserCache");

  await clinic.stop();
  await browser.restart();
  [page] = browser.context.pages() as [Page];
  for (const path of ["/portal/login", "/portal"]) {
    await page.goto(clinic.url + path);
    await expect(page.getByRole("heading", { name: "لا يوجد اتصال بالإنترنت" })).toBeVisible();
  }
  await clinic.update();
  await expect(page.locator("[data-portal-page=visits]")).toBeVisible();
  expect(await buildOf(page)).not.toBe(before);
});

test("whoever has begun to write a question may stay when they are asked, and reload later", async () => {
  await using clinic = await OwnClinic.open();
  await using browser = await OwnBrowser.open();
  const [page] = browser.context.pages() as [Page];
  const before = await keepPortal(page, clinic);

  await clinic.update();
  // Longer than a page waits for the clinic, so the kept one opens.
  await clinic.rule({ path: "/portal", delayMs: 10_000, times: 1 });
  await page.reload();
  const reload = page.getByRole("button", { name: "إعادة التحميل" });
  await expect(reload).toBeVisible();
  await page.getByRole("button", { name: "اسأل" }).click();
  const question = page.getByPlaceholder("اكتب رسالة");
  await question.fill("متى أراجعكم؟");
  const asked = page.getByRole("dialog", { name: "كتبت شيئاً ولم يُحفظ بعد" });
  await reload.click();
  await asked.getByRole("button", { name: "البقاء في الصفحة" }).click();
  await expect(reload).toBeEnabled();
  await expect(question).toHaveValue("متى أراجعكم؟");

  // The browser doesn't ask once more: that would keep the page here.
  await reload.click();
  await asked.getByRole("button", { name: "الحذف وإعادة التحميل" }).click();
  await expect.poll(() => buildOf(page)).not.toBe(before);
});
