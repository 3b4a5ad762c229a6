// Photos of patients are public exactly as long as the patient agrees, and a text that was changed can be brought back.
import { demoPosts } from "../platform/seed/site-content.ts";
import { expect, nameOf, openAs, test } from "./clinic.ts";

/**
 * Publishes a case with two photos and keeps asking for the photos' own addresses as consent is
 * given, outdated by a new photo, renewed and taken back. A visitor in a separate browser context
 * does the asking, so what counts is what the public gets, not what the editor shows. The second
 * test overwrites a post through the API and restores its text from the history panel.
 */
const { schoolWeek } = demoPosts;

test.use({ viewport: { width: 390, height: 844 } });

test("the photos of a case are gone for everybody the moment its patient's consent is taken back", async ({
  page,
  browser,
  clinic,
}) => {
  await openAs(page, "owner", "/app");
  const photo = (name: string) =>
    page.screenshot().then((buffer) => ({ name, mimeType: "image/png", buffer }));
  const photos = [await photo("before.png"), await photo("after.png")] as const;
  await page.goto("/app/siteadmin?edit=1");
  await page.getByRole("tab", { name: "قبل وبعد" }).click();
  await page.getByRole("button", { name: "أضف حالة" }).click();
  await page.getByLabel("عنوان الحالة · العربية").fill("تقويم هدى");
  await page.getByRole("button", { name: "أضف الحالة" }).click();

  // Locators are looked up afresh at each use, so the card and its controls are still found after
  // the reload further down.
  const card = page.locator("[data-result-card]", { hasText: "تقويم هدى" });
  // The match is exact because the label for unpublishing contains the word for publishing.
  const press = (name: string) => card.getByRole("button", { name, exact: true }).click();
  const consent = card.getByRole("checkbox");
  // The first one is still on its way when the second one is chosen.
  await clinic.rule({ path: "/api/staff/site-content/media/sign-upload", times: 1, delayMs: 1500 });
  const files = card.locator("input[type=file]");
  await files.nth(0).setInputFiles(photos[0]);
  await files.nth(1).setInputFiles(photos[1]);
  // Two replace buttons mean that both uploads have ended up in their own places, though the first
  // was held back by 1500 ms.
  await expect(card.getByRole("button", { name: "استبدال" })).toHaveCount(2);
  // Having both photos isn't enough: the case can't be published until consent is ticked.
  await expect(card.getByRole("button", { name: "نشر", exact: true })).toBeDisabled();
  await consent.press("Space");
  await expect(consent).toBeChecked();
  await press("نشر");
  await expect(card.getByRole("button", { name: "إلغاء النشر" })).toBeVisible();

  const visitor = await (await browser.newContext({ baseURL: clinic.url })).newPage();
  await visitor.goto("/site/results");
  const shown = visitor.getByRole("listitem").filter({ hasText: "تقويم هدى" }).locator("img");
  await expect(shown).toHaveCount(2);
  const addresses = await shown.evaluateAll((images) =>
    images.map((image) => (image as HTMLImageElement).src),
  );
  /** What this browser gets for them, which has them already. */
  const statuses = async () => {
    const answers: (number | undefined)[] = [];
    for (const address of addresses) answers.push((await visitor.goto(address))?.status());
    return answers;
  };
  expect(await statuses()).toEqual([200, 200]);

  // The patient hasn't agreed to another photo yet.
  await files.nth(1).setInputFiles(photos[0]);
  await expect(
    page.getByText("لن تظهر الحالة للزوار حتى تؤكّد موافقة المريض على الصورة الجديدة"),
  ).toBeVisible();
  // One new photo withdraws the whole case, so the photo that hasn't changed is gone too.
  expect(await statuses()).toEqual([404, 404]);
  await page.reload();
  await page.getByRole("tab", { name: "قبل وبعد" }).click();
  await card.getByRole("button", { name: "تعديل" }).click();
  const seen = card.locator("[data-result-photo] img");
  await expect(seen).toHaveCount(2);
  // Staff still see both pictures of the unpublished case, and a natural width above 0 shows that
  // they really loaded.
  await expect
    .poll(() => seen.evaluateAll((all) => all.every((image) => (image as HTMLImageElement).naturalWidth > 0)))
    .toBe(true);
  await consent.press("Space");
  await expect(consent).toBeChecked();
  await press("نشر");
  await expect(card.getByRole("button", { name: "إلغاء النشر" })).toBeVisible();
  // The first photo is public again at its old address. The second address belongs to the replaced
  // photo and stays gone even with the new consent.
  expect(await statuses()).toEqual([200, 404]);

  // The answer is lost, but the clinic has done it.
  await clinic.rule({ method: "PATCH", path: "/api/staff/site-content/results/*", times: 1, drop: "after" });
  await consent.press("Space");
  // The box has to show what the clinic has done, although the answer to the change was lost.
  await expect(consent).not.toBeChecked();
  await expect(card.getByRole("button", { name: "نشر", exact: true })).toBeDisabled();
  expect(await statuses()).toEqual([404, 404]);
  await visitor.goto("/site/results");
  await expect(visitor.getByText("تقويم هدى")).toHaveCount(0);
  await visitor.context().close();
});

test("a receptionist brings back the text that a post had before, by keyboard", async ({ page, clinic }) => {
  const changed = "نص كتبه أحدهم بالخطأ";
  await clinic.ask("owner", "PATCH", `/site-content/posts/${schoolWeek?.id}`, { bodyAr: changed });
  await page.goto("/site/updates");
  await expect(page.getByText(changed)).toBeVisible();

  await openAs(page, "reception", "/app/siteadmin");
  const history = page.locator("[data-revisions-panel]");
  // In a right-to-left page the left arrow goes to the next tab.
  await history.getByRole("tab", { name: "الهوية" }).press("ArrowLeft");
  // The newest entry comes first: the owner's change, and below it the text from before.
  const [latest, before] = [history.getByRole("listitem").nth(0), history.getByRole("listitem").nth(1)];
  await expect(latest).toContainText(nameOf("owner"));
  await expect(latest).toContainText("النص · العربية");
  await before.getByRole("button", { name: "استرجاع" }).press("Enter");
  const question = before.getByRole("alertdialog");
  await expect(question).toContainText(schoolWeek?.titleAr ?? "");
  await question.getByRole("button", { name: "استرجاع" }).press("Enter");
  // Bringing a text back adds a new entry at the top under the receptionist's name, so the history
  // keeps the mistake as well.
  await expect(latest).toContainText(nameOf("reception"));

  await page.goto("/site/updates");
  await expect(page.getByText(schoolWeek?.bodyAr ?? "")).toBeVisible();
  await expect(page.getByText(changed)).toHaveCount(0);
});
