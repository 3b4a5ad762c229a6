// The owner reads in the activity log who changed what, and takes a change back.
import { putPhoto } from "../platform/records-fixture.ts";
import { demoPatients } from "../platform/seed/patients.ts";
import { clinics } from "../platform/seed/people.ts";
import { expect, nameOf, openAs, test } from "./clinic.ts";

test("the log says how the clinic was renamed, and an undo brings the old name back", async ({
  page,
  clinic,
}) => {
  // The seed's name is kept here because both the log's sentence and the header after the undo are
  // compared with it.
  const before = clinics.nakhla.nameAr;
  await clinic.ask("owner", "PATCH", "/site-content/brand", { nameAr: "عيادة النخيل" });
  await openAs(page, "owner", "/app/datasec");
  const header = page.locator("[data-role=app-header]");
  await expect(header).toContainText("عيادة النخيل");

  const entries = page.locator("[data-activity-row]");
  // The sentence names the old name first. The undo adds a row with the names the other way round,
  // so this filter still finds only the original change.
  const renamed = entries.filter({ hasText: `من «${before}» إلى «عيادة النخيل»` });
  await renamed.getByRole("button", { name: "تراجع" }).click();
  // Only the answer gets lost.
  await clinic.rule({ path: "/api/staff/activity/*", method: "POST", drop: "after" });
  await page.getByRole("dialog").getByRole("button", { name: "تراجع", exact: true }).click();
  await expect(page.getByText("تم التراجع عن التغيير.")).toBeVisible();
  await expect(header).toContainText(before);
  // The undo is itself logged as the newest row, under the name of the owner who made it.
  await expect(entries.first()).toContainText(`من «عيادة النخيل» إلى «${before}»`);
  await expect(entries.first()).toContainText(nameOf("owner"));
  await expect(renamed).toContainText("تم التراجع عنه");
  // The undone row must stay in view although a row was added above it.
  await expect(renamed).toBeInViewport();

  const actions = await page.locator("[data-activity-filter-action]").innerText();
  expect(actions).toContain("تسجيل دفعة");
  // No Latin letter may appear among the choices, so an action without an Arabic label fails here.
  expect(actions).not.toMatch(/[a-z]/i);

  await page.getByRole("button", { name: "الفوترة" }).click();
  const payment = entries.filter({ hasText: "تسجيل دفعة" }).first();
  await expect(payment).toContainText("لا يمكن التراجع عن حركات مالية");
  // The text above has already appeared, so a count of 0 can't come from a row that is still
  // loading.
  await expect(payment.getByRole("button", { name: "تراجع" })).toHaveCount(0);
});

test("the owner reads who deleted the X-ray, and of which patient", async ({ page, clinic }) => {
  const { id, fullNameAr } = demoPatients.sara;
  // The photo is put in place directly, and the dentist deletes it, so the sentence must name the
  // dentist and not the owner who reads it.
  const xray = putPhoto(clinic.platform, id, { lane: "diagnostic", captionAr: "الفك العلوي" });
  await clinic.ask("dentist", "DELETE", `/media/${xray}`);
  await openAs(page, "owner", "/app/datasec");
  // A string here is compared with the whole sentence: person, action, patient and caption.
  await expect(page.locator("[data-activity-sentence]").first()).toHaveText(
    `${nameOf("dentist")}: حذف صورة أشعة — ${fullNameAr} (الفك العلوي)`,
  );
});
