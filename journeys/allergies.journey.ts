// An allergy counts once it is typed: nobody has to press "Save", and nobody replaces what a colleague has recorded.
import type { Page } from "@playwright/test";
import { putBooking, putPatient } from "../platform/records-fixture.ts";
import { expect, openAs, signIn, test } from "./clinic.ts";

const field = (page: Page, name: string) => page.locator(`[data-bl-field=${name}]`);

/**
 * Taps the field's edit control, fills the text box that opens inside it and stops there. No
 * button is pressed and the box isn't left, so at this point the words are typed but nothing has
 * marked them as finished. Call goOn afterwards for that.
 */
async function type(page: Page, text: string): Promise<void> {
  await field(page, "drugAllergy").locator("[data-bl-edit]").tap();
  await field(page, "drugAllergy").getByRole("textbox").fill(text);
}

/**
 * Opens the editor of a different field. This is how the test ends the typing: the person simply
 * moves on to the next thing.
 */
const goOn = (page: Page) => field(page, "pastMedicalSurgical").locator("[data-bl-edit]").tap();

test("the dentist and the desk each type an allergy while reads fail, and go on: both see both", async ({
  browser,
  clinic,
}) => {
  const name = "نور عادل";
  const id = putPatient(clinic.platform, { fullName: name, fullNameAr: name });
  const slotStart = clinic.platform.clock.iso();
  putBooking(clinic.platform, { patientId: id, name, nameAr: name, slotStart, status: "arrived" });
  await clinic.ask("owner", "PATCH", `/patients/${id}/baseline`, { pastMedicalSurgical: "سكري" });
  // Both people get a touch screen because Playwright's tap() throws in a context without
  // hasTouch.
  const phone = { baseURL: clinic.url, viewport: { width: 390, height: 844 }, hasTouch: true };
  // One context per person keeps their storage and sign-ins apart, as on two devices.
  const [dentist, desk] = await Promise.all(
    (["dentist", "reception"] as const).map(async (person) => {
      const page = await (await browser.newContext(phone)).newPage();
      await page.addInitScript(() => localStorage.setItem("dc_theme_seen", "1"));
      await signIn(page, person);
      return page;
    }),
  );
  if (!dentist || !desk) throw new Error("two people are needed");

  await dentist.goto(`/app/profiles?id=${id}&section=baseline`);
  await desk.getByRole("button", { name: "المالية" }).tap();
  await desk.locator("[data-fin-queue-row]").filter({ hasText: name }).tap();
  // The desk's text stays unfinished in its box while the dentist records another allergy. That
  // order creates the clash that is resolved further down.
  await type(desk, "لاتكس");

  const banner = dentist.getByRole("region", { name: "حساسية دوائية" });
  await type(dentist, "البنسلين");
  await expect(banner.getByRole("textbox")).toHaveCount(0);
  await goOn(dentist);
  // The dentist typed penicillin, and the banner answers with a warning about amoxicillin, so it
  // shows more than the typed word.
  await expect(banner).toContainText("لا تصف أموكسيسيلين");

  // From here reads of the baseline fail, so the desk has to finish its entry without being able
  // to fetch what the dentist wrote.
  await clinic.rule({ method: "GET", path: `/api/staff/patients/${id}/baseline`, status: 500 });
  await goOn(desk);
  // The desk's own line comes first and the dentist's follows on a new line. If the later entry
  // replaced the earlier one, just one of the two would be here.
  await expect(field(desk, "drugAllergy").getByRole("textbox")).toHaveValue("لاتكس\nالبنسلين");
  // The same rule without a status lets the reads through again, which the reload below depends
  // on.
  await clinic.rule({ method: "GET", path: `/api/staff/patients/${id}/baseline` });
  await dentist.reload();
  await expect(banner).toContainText("لاتكس");
  await expect(banner).toContainText("البنسلين");
  for (const page of [dentist, desk]) await page.context().close();
});

test("a chart lies open, colleagues record an allergy, pin a warning and correct the plan: it shows within a minute", async ({
  page,
  clinic,
}) => {
  const id = putPatient(clinic.platform, { fullName: "نور عادل", fullNameAr: "نور عادل" });
  const record = (drugAllergy: string) =>
    clinic.ask("owner", "PATCH", `/patients/${id}/baseline`, { drugAllergy });
  await record("NKDA");
  const steps = `/patients/${id}/plan-steps`;
  const step = await clinic.ask("owner", "POST", steps, { stage: "next", title: "قلع 48", notes: "" });
  // The fake clock has to be in place before the page loads, so that the timers the page starts
  // belong to it.
  await page.clock.install();
  await openAs(page, "dentist", `/app/profiles?id=${id}`);
  const banner = page.getByRole("region", { name: "حساسية دوائية" });
  // The recorded value is the short code, while the banner spells it out in Arabic.
  await expect(banner).toContainText("لا توجد حساسية دوائية معروفة");
  const summary = page.locator("[data-role=summary-card]");
  await expect(summary).toContainText("قلع 48");
  await record("حساسية شديدة من اللاتكس");
  const warning = { body: "يأخذ الوارفارين", visibility: "pinned" };
  await clinic.ask("owner", "POST", `/patients/${id}/annotations`, warning);
  await clinic.ask("owner", "PATCH", `/plan-steps/${step.id}`, { title: "قلع 38" });
  // Jumps 59 seconds ahead, just inside the promised minute, and fires the timers that fall due.
  // Nothing reloads the page or touches it between the three changes and the checks.
  await page.clock.fastForward(59_000);
  await expect(banner).toContainText("حساسية شديدة من اللاتكس");
  await expect(summary).toContainText("يأخذ الوارفارين");
  await expect(summary).toContainText("قلع 38");
});
