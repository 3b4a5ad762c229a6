// What the clinic offers is edited on a phone: visitors read it, and patients book it.
import { siteServices } from "../platform/seed/site.ts";
import { type Clinic, expect, nameOf, openAs, test } from "./clinic.ts";
import { signInPatient } from "./patients.ts";

// Edits the clinic's services at phone size and checks them from the outside. The first test
// follows a new service from the form through lost answers, a price and a picture to a patient's
// booking, then hides it while that booking is still being filled in. The second moves a service
// up twice while one of the saves fails. Both compare the editor with what the public API and the
// site show.
test.use({ viewport: { width: 390, height: 844 } });

const EDITOR = "/app/siteadmin?edit=1";

/**
 * Asks without a session and keeps the order of the answer, so it serves for presence as well as
 * for the order of services.
 */
const publicNames = async (clinic: Clinic): Promise<string[]> => {
  const services = await (await fetch(`${clinic.url}/api/site/services`)).json();
  return services.map(({ nameAr }: { nameAr: string }) => nameAr);
};

test("a new service with its price and a picture is on the site, and patients book it until it is hidden", async ({
  page,
  clinic,
  browser,
}) => {
  await openAs(page, "owner", "/app");
  const photo = { name: "veneer.png", mimeType: "image/png", buffer: await page.screenshot() };
  await page.goto(EDITOR);
  await page.getByRole("tab", { name: "الخدمات والأسعار" }).click();
  await page.getByRole("button", { name: "أضِف خدمة" }).click();
  await page.getByLabel("اسم الخدمة · العربية").fill("عدسات خزفية");
  await page.getByLabel("المدة (دقيقة)").fill("٦٠");
  // The price is typed key by key, as a person would, in Arabic digits. The card then shows the
  // same amount with its thousands separated.
  await page.getByLabel("السعر (د.ع)").pressSequentially("٢٥٠٠٠٠");
  // Both answers are lost, but the clinic has made it.
  await clinic.rule({
    method: "POST",
    path: "/api/staff/site-content/services",
    times: 2,
    drop: "after",
    status: 502,
  });
  const create = page.getByRole("button", { name: "أضِف الخدمة" });
  await create.click();
  await expect(page.getByText(/لم يتأكّد الحفظ/)).toBeVisible();
  // The clinic already has the service, so pressing again repeats a creation that worked. The
  // single card below shows that no second one was made.
  await create.click();

  const card = page.locator("[data-ws-service]", { hasText: "عدسات خزفية" });
  await expect(card).toContainText("٢٥٠٬٠٠٠ د.ع");
  await expect(card).toHaveCount(1);
  await card.getByRole("button", { name: "معرض الأمثلة" }).click();
  await card.locator("input[type=file]").setInputFiles(photo);
  await card.getByLabel("التعليق · العربية").fill("قبل العلاج وبعده");
  // The wait starts before the click, so that a quick answer isn't missed.
  const saved = page.waitForResponse((answer) => answer.request().method() === "PATCH");
  await card.getByRole("button", { name: "حفظ" }).click();
  await expect(card.getByRole("button", { name: "حفظ" })).toBeDisabled();
  await saved;
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(390);

  const device = await browser.newContext({ baseURL: clinic.url, viewport: { width: 390, height: 844 } });
  const patient = await device.newPage();
  await patient.goto("/site/services");
  const shown = patient.getByRole("listitem").filter({ hasText: "عدسات خزفية" });
  await expect(shown).toContainText("٢٥٠٬٠٠٠ د.ع");
  await expect(shown).toContainText("قبل العلاج وبعده");
  await expect
    .poll(() => shown.locator("img").evaluate((image) => (image as HTMLImageElement).naturalWidth))
    .toBeGreaterThan(0);

  await signInPatient(patient, "sara");
  await patient.locator("[data-portal-book-new]").click();
  const dialog = patient.locator("[data-portal-book-dialog]");
  await dialog.getByRole("button", { name: "عدسات خزفية" }).click();
  await dialog.getByRole("button", { name: nameOf("owner") }).click();
  await dialog
    .getByRole("button", { name: /^اختيار / })
    .first()
    .click();
  await dialog.getByRole("textbox").fill("أريد عدسات");
  // The service is hidden after the patient has chosen it, so the dialog still offers to send a
  // request that the clinic must now refuse.
  await card.getByRole("button", { name: "إخفاء عن الموقع" }).click();
  await expect(card).toContainText("مخفية عن الموقع");
  await dialog.getByRole("button", { name: "أرسل طلب الحجز" }).click();
  await expect(dialog.getByRole("alert")).toBeVisible();
  // The note is unique to this request, so an empty result shows that nothing was booked despite
  // the alert.
  expect(clinic.platform.store.all("select id from reservations where note = 'أريد عدسات'")).toEqual([]);
  expect(await publicNames(clinic)).not.toContain("عدسات خزفية");
  await patient.goto("/site/services");
  // Seeing another service first proves that the list has loaded. Without it, the count of 0 could
  // pass on a page that is still empty.
  await expect(patient.getByText(siteServices.checkup.nameAr)).toBeVisible();
  await expect(shown).toHaveCount(0);
  await device.close();
});

test("services are put in order by keyboard, although the second half of a move gets lost", async ({
  page,
  clinic,
}) => {
  const { checkup, cleaning, filling } = siteServices;
  await openAs(page, "reception", EDITOR);
  await page.getByRole("tab", { name: "الخدمات والأسعار" }).click();
  const card = page.locator(`[data-ws-service="${filling.id}"]`);
  await card.getByRole("button", { name: "إجراءات أخرى" }).press("Enter");
  const up = card.getByRole("button", { name: "أعلى" });
  // The first move up swaps filling with cleaning. The change to cleaning fails once, so that move
  // is only half saved when the next one starts.
  await clinic.rule({
    method: "PATCH",
    path: `/api/staff/site-content/services/${cleaning.id}`,
    times: 1,
    status: 502,
  });
  await up.press("Enter");
  // This press goes to whatever has focus, so the second move happens only if the button kept its
  // focus while the card changed place.
  await page.keyboard.press("Enter");
  await expect(up).toBeFocused();
  // Two steps up take filling from third place to first: checkup, cleaning, filling becomes
  // filling, checkup, cleaning.
  const wanted = [filling, checkup, cleaning].map(({ nameAr }) => nameAr);
  await expect.poll(async () => (await publicNames(clinic)).slice(0, 3)).toEqual(wanted);
  await page.goto("/site/services");
  expect((await page.locator("[data-record]").getByRole("heading").allTextContents()).slice(0, 3)).toEqual(
    wanted,
  );
});
