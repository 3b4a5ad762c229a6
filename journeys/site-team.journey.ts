// The clinic presents its team on the public site. Patients can book the dentists whom it shows there.
import type { Page } from "@playwright/test";
import { siteServices } from "../platform/seed/site.ts";
import { expect, openAs, test } from "./clinic.ts";
import { signInPatient } from "./patients.ts";

// The width matters further down, where the page's `scrollWidth` has to be exactly 390. Change
// both together.
test.use({ viewport: { width: 390, height: 844 } });

/** Also found as "د. نور عادل", the name of her seat. */
const NAME = "الدكتورة نور عادل";
const OPINION = "شرحت لي كل خطوة بهدوء";

// The staff page and the patient's page share one browser context, so both sign-ins live side by
// side and each step on the staff page can be checked at once from the patient's side. The member
// goes from draft to published and back to draft, and `dentistsFor` is asked after each of these.
test("a dentist who joins the team page, on a phone and by keyboard, can be booked until they leave it again", async ({
  page,
  clinic,
}) => {
  const seat = {
    email: "noor@clinic.example",
    password: "Harbour 34",
    role: "clinician",
    fullName: "د. نور عادل",
  };
  // The seat comes first and bears another form of the name than `NAME`, so a match on `NAME`
  // can't come from the seat's own name.
  await clinic.ask("owner", "POST", "/seats", seat);
  const patient = await page.context().newPage();
  await signInPatient(patient, "sara");

  await openAs(page, "reception", "/app/siteadmin?edit=1");
  await page.getByRole("tab", { name: "الأطباء والفريق" }).click();
  await page.getByRole("button", { name: "أضف عضو فريق" }).press("Enter");
  const added = page.locator("[data-content-new]");
  await added.getByLabel("الاسم · العربية").fill(NAME);
  await added.getByLabel("سنوات الخبرة").pressSequentially("١٢");
  // The clinic makes the member, but the answer is lost.
  const made = { method: "POST", path: "/api/staff/site-content/team" };
  await clinic.rule({ ...made, drop: "after", status: 502, times: 2 });
  await page.keyboard.press("Enter");
  await expect(page.getByText(/لم يتأكّد الحفظ/)).toBeVisible();
  // The form is sent again although the member may exist by now. The count of 1 below shows that
  // the repeat made no second one.
  await added.getByRole("button", { name: "أضف العضو" }).press("Enter");

  const member = page.getByRole("article").filter({ hasText: NAME });
  await expect(member).toHaveCount(1);
  // The wait starts before the press and is awaited after it. Started later, it could miss the
  // event.
  const chooser = page.waitForEvent("filechooser");
  await member.getByRole("button", { name: "ارفع صورة" }).press("Enter");
  // Any real PNG will do as the photo, so a screenshot spares a fixture file.
  const buffer = await page.screenshot();
  await (await chooser).setFiles({ name: "noor.png", mimeType: "image/png", buffer });
  await expect(member.getByRole("img", { name: "تم ضبط الصورة" })).toBeVisible();

  await member.getByRole("button", { name: "أضف رأياً" }).press("Enter");
  const review = member.getByRole("form", { name: "أضف رأياً" });
  await review.getByLabel("الرأي · العربية").fill(OPINION);
  await review.getByRole("button", { name: "5" }).press("Space");
  await review.getByRole("button", { name: "أضف رأياً" }).press("Enter");
  const opinion = member.getByRole("listitem").filter({ hasText: OPINION });
  await opinion.getByRole("button", { name: "نشر" }).press("Enter");
  await expect(opinion.getByRole("button", { name: "إلغاء النشر" })).toBeFocused();
  // Publishing the opinion must not publish the member it belongs to. `toContain` compares whole
  // entries here, so a button counts if its text is exactly `NAME`.
  expect(await dentistsFor(patient)).not.toContain(NAME);

  // Names match by part, so "نشر" also finds the opinion's "إلغاء النشر" button inside the same
  // article. `first()` takes the member's own. Afterwards two labels say "منشور": the member's and
  // the opinion's.
  await member.getByRole("button", { name: "نشر" }).first().press("Enter");
  await expect(member.getByText("منشور", { exact: true })).toHaveCount(2);
  // A wider document would mean that something sticks out sideways on the phone.
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(390);
  expect(await dentistsFor(patient)).toContain(NAME);
  await patient.goto("/site/team");
  const shown = patient.getByRole("listitem").filter({ hasText: NAME });
  await expect(shown).toContainText(OPINION);
  await expect
    .poll(() => shown.locator("img").evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0);

  await member.getByRole("button", { name: "إلغاء النشر" }).first().press("Enter");
  // Exactly one draft label may match, or the locator would fail as ambiguous. So the opinion
  // stays published while its member is withdrawn.
  await expect(member.getByText("مسودّة", { exact: true })).toBeVisible();
  expect(await dentistsFor(patient)).not.toContain(NAME);
  await patient.goto("/site/team");
  // Without this wait, a count of 0 would also hold on a page that has drawn nothing yet.
  await expect(patient.getByRole("heading", { level: 1 })).toBeVisible();
  await expect(shown).toHaveCount(0);
});

/** Whom a patient can choose now, when they book a check-up. */
async function dentistsFor(patient: Page): Promise<string[]> {
  // Loading the portal anew makes each call read the present choice instead of a dialog left from
  // before.
  await patient.goto("/portal");
  await patient.locator("[data-portal-book-new]").click();
  const dialog = patient.locator("[data-portal-book-dialog]");
  await dialog.getByRole("button", { name: siteServices.checkup.nameAr, exact: true }).click();
  // `allTextContents` doesn't wait, so the first dentist must be there before the texts are read.
  // The result holds the texts of the dialog's other buttons too.
  await expect(dialog.getByRole("button", { name: /^اختيار / }).first()).toBeVisible();
  return dialog.getByRole("button").allTextContents();
}
