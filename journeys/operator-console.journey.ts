// The platform's operator looks at a clinic from inside, and gives it its colours.
import type { Page } from "@playwright/test";
import { demoPatients } from "../platform/seed/patients.ts";
import { clinics, seats } from "../platform/seed/people.ts";
import { demoPortalUsers } from "../platform/seed/portal.ts";
import { contrastRatio } from "../src/site-theme/colours.ts";
import { siteTokens } from "../src/site-theme/site-tokens.ts";
import { type Clinic, emailOf, expect, nameOf, openAs, type Person, signIn, test } from "./clinic.ts";
import { SENT_BY } from "./network.ts";
import { signInPatient, staffPage, takeInHand } from "./patients.ts";
import { openSettings } from "./settings.ts";

const CONSOLE = "/app/superadmin";
const { nakhla, dhifaf } = clinics;

const banner = (page: Page) => page.locator("[data-superadmin-banner]");
/**
 * Exact, because Playwright otherwise also accepts names that merely contain the text.
 */
const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();

/** Signs in and opens this clinic in the console. */
async function openClinic(page: Page, { id } = nakhla): Promise<void> {
  // Somebody who has just ended a visit is back on the console already, so a second call goes
  // straight to the clinic's row without signing in again.
  if (!page.url().endsWith(CONSOLE)) {
    await openAs(page, "operator", CONSOLE);
  }
  await page.locator(`[data-clinic-id="${id}"]`).click();
  // The details have arrived when the seats of the staff are named. The buttons pressed by the
  // callers come after that.
  await expect(page.locator("[data-sa-detail]")).toContainText("مقاعد الطاقم");
}

test("the operator works in a clinic as its dentist until they end it, and both are in their trail", async ({
  page,
}) => {
  await openClinic(page);
  await press(page, "٣٠ دقيقة");
  await press(page, "تقمّص كطبيب");
  await expect(page).toHaveURL(/\/app$/);
  await expect(banner(page)).toContainText(`${nameOf("dentist")} — طبيب في ${nakhla.nameAr}`);
  // Some seconds may have gone by before the look, so anything from 30:00 down to 29:00 is right.
  await expect(page.locator("[data-superadmin-countdown]")).toContainText(/(30:00|29:\d\d)/);
  await expect(page.locator("[data-role=app-header]")).toContainText(nakhla.nameAr);

  // In the dentist's seat even the operator has only a dentist's rights, and the console is closed
  // to them until they leave it.
  await page.goto(CONSOLE);
  await expect(page.getByText("لا صلاحية لهذه الشاشة.")).toBeVisible();

  await press(page, "إنهاء التقمّص");
  await expect(page).toHaveURL(new RegExp(`${CONSOLE}$`));
  const trail = page.locator("[data-sa-audit-row]");
  // The newest comes first: the end stands above the start. A list of patterns also fixes the
  // number of rows, so a third entry would fail.
  await expect(trail).toHaveText([
    /^أنهى التقمّص/,
    new RegExp(`^تقمّص مقعداً${nameOf("dentist")} · طبيب — ${nakhla.nameAr}`),
  ]);
});

test("the operator doesn't reach the account of the owner in whose seat they are, and the clinic's log names both", async ({
  page,
  clinic,
  browser,
}) => {
  await openClinic(page);
  await press(page, "تقمّص كمدير اشتراك");
  await expect(banner(page)).toBeVisible();
  await openSettings(page, "account");
  // Waits until the account section is drawn. Otherwise the missing delete button below could
  // simply be one that hasn't appeared yet.
  await expect(page.locator("[data-settings-logout]")).toBeVisible();
  await expect(page.locator("[data-delete-account-open]")).toHaveCount(0);
  await openSettings(page, "team");
  const reception = page.locator("[data-seat-row]", { hasText: nameOf("reception") });
  await reception.getByRole("button", { name: "تغيير دور هذا الشخص" }).click();
  await page.getByRole("button", { name: "نعم، غيّر الدور إلى طبيب" }).click();
  await expect(reception).toContainText("طبيب 4");
  await expect(page.getByText("المصادقة الثنائية")).toHaveCount(0);

  // The real owner looks from a separate browser context, which the test has to close itself.
  const owner = await staffPage(browser, clinic, "owner");
  await owner.goto("/app/datasec");
  const newest = owner.locator("[data-activity-row]").first();
  // The entry must show the operator's own address and the name of the owner in whose seat they
  // acted.
  await expect(newest).toContainText(`${emailOf("operator")} (دعم كورفال) — بصفة ${nameOf("owner")}`);
  await owner.context().close();
});

const notesOf = async (clinic: Clinic, person: Person, patientId: string): Promise<string[]> =>
  (await clinic.ask(person, "GET", `/patients/${patientId}/annotations`)).map(
    ({ body }: { body: string }) => body,
  );

test("a note that is being saved when the time runs out waits until the operator is back in this clinic", async ({
  page,
  clinic,
}) => {
  const { id } = demoPatients.sara;
  const note = "تتصل بالمختبر قبل الخميس";
  await openClinic(page);
  await press(page, "٣٠ دقيقة");
  await press(page, "تقمّص كطبيب");
  await expect(banner(page)).toBeVisible();
  await page.goto(`/app/profiles?id=${id}&section=notes`);
  await press(page, "للاستقبال");
  await page.getByRole("textbox", { name: "اكتب ملاحظة…" }).fill(note);
  // Any other request after that time would close the chart before the press.
  await page.route(/\/annotations/, async (route) => {
    // Moves the platform's clock by the whole 30 minutes chosen above just as the note leaves the
    // page. The request then reaches the clinic when the visit is already over.
    if (route.request().method() === "POST") clinic.platform.clock.advance(30 * 60_000);
    await route.continue();
  });
  await press(page, "إرسال");
  await expect(page).toHaveURL(new RegExp(`${CONSOLE}$`));
  // The handler has to go, because the note is sent again later and would push the clock on by
  // another 30 minutes, ending that visit too.
  await page.unrouteAll();
  expect(await notesOf(clinic, "dentist", id)).not.toContain(note);

  // First a different clinic: the waiting note belongs to a patient of the first one and must stay
  // unsent during this visit.
  await openClinic(page, dhifaf);
  await press(page, "تقمّص كمدير اشتراك");
  await expect(banner(page)).toContainText(dhifaf.nameAr);
  await expect(page.locator("[data-role=app-header]")).toContainText(dhifaf.nameAr);
  await press(page, "إنهاء التقمّص");
  await expect(page.locator("[data-sa-audit-row]").first()).toBeVisible();

  await openClinic(page);
  await press(page, "تقمّص كطبيب");
  // Sending again may take a while, hence the long limit.
  await expect.poll(() => notesOf(clinic, "dentist", id), SENT_BY).toContain(note);
  const stored = clinic.platform.store.all("select clinicId from notes where body = ?", note);
  // The query isn't limited to one clinic, so a second copy or one in the wrong clinic would show
  // up as another row.
  expect(stored).toEqual([{ clinicId: nakhla.id }]);
});

test("as a patient the operator only looks, and the portal closes when they end it in the console", async ({
  page,
  context,
  clinic,
}) => {
  // This device has a patient of its own.
  const own = await context.newPage();
  // The tabs of one context share cookies and storage, so the operator's look at a patient happens
  // beside this patient's own sign-in.
  await signInPatient(own, "ahmed");
  // Kept for the end of the test, to recognise the same patient again.
  const greeting = await own.getByRole("heading", { level: 1 }).innerText();
  await own.close();
  const unread = () =>
    clinic.platform.store.all("select id from patientAlerts where readAt is null order by id");
  const before = unread();
  // With nothing unread from the start, the comparison after the visit would prove nothing.
  expect(before.length).toBeGreaterThan(0);
  await openClinic(page);
  await press(page, "تقمّص كمريض");
  const opened = page.waitForEvent("popup");
  await press(page, "افتح تطبيق المريض");
  const portal = await opened;
  await expect(portal.locator("[data-portal-impersonation]")).toBeVisible();
  const { patient } = demoPortalUsers.sara;
  const firstName = patient.fullNameAr.split(" ")[0] as string;
  await expect(portal.getByRole("heading", { level: 1 })).toContainText(firstName);
  const badge = portal.locator("[data-portal-nav-badge]");
  // Taken before the alerts are opened. For a patient, that visit could change the number.
  const count = await badge.allTextContents();
  await portal.locator("[data-portal-nav-item=alerts]").click();
  await expect(portal.locator("[data-portal-page=alerts]")).toBeVisible();
  // Loads the portal anew, so the badge shows what the platform holds rather than what the page
  // remembers.
  await portal.reload();
  await expect(badge).toHaveText(count);
  // The operator has seen the alerts, yet in the store they are as unread as before.
  expect(unread()).toEqual(before);

  await press(page, "إنهاء التقمّص");
  await expect(page.getByRole("button", { name: "تقمّص كمريض" })).toBeEnabled();
  await takeInHand(portal);
  await expect(portal).toHaveURL(new RegExp(`${CONSOLE}$`));
  // Nothing of the patient they looked at may remain in the tab once it is back at the console.
  await expect(portal.getByText(firstName)).toHaveCount(0);
  await portal.goto("/portal");
  // The device's own patient is still signed in, as before the operator came.
  await expect(portal.getByRole("heading", { level: 1 })).toHaveText(greeting);
});

test("portal and site have exactly the colours that the operator made in the lab, and all texts can be read", async ({
  page,
  clinic,
  browser,
}) => {
  await openClinic(page);
  await press(page, "مختبر الألوان");
  const lab = page.getByRole("dialog", { name: "مختبر الألوان" });
  await lab.getByRole("button", { name: /^عميق فاخر/ }).click();
  const wheel = lab.getByRole("slider", { name: "عجلة الصبغة" });
  // Straight below the middle.
  await wheel.click({ position: { x: 66, y: 125 } });
  // The wheel counts clockwise from the right, so a point straight below its middle is 90 degrees.
  await expect(wheel).toHaveAttribute("aria-valuenow", "90");
  // With Shift one press is a step of 10, from 90 to the hue of 100 that is expected below.
  await wheel.press("Shift+ArrowRight");
  // Goes to the end of the scale, the warmth of 100 expected below.
  await lab.getByRole("slider", { name: "الدفء" }).press("End");
  await lab.getByRole("button", { name: "تطبيق على العيادة" }).click();
  await expect(lab.getByRole("button", { name: "مُطبَّق على العيادة" })).toBeVisible();

  const { palette, brandGrade } = await (await page.request.get("/api/site/brand")).json();
  expect(brandGrade.lab).toMatchObject({ hue: 100, warmth: 100 });
  // A stranger whose device prefers dark pages must still get the clinic's colours.
  const visitor = await (await browser.newContext({ baseURL: clinic.url, colorScheme: "dark" })).newPage();
  await visitor.goto("/portal/login");
  await expect(visitor.getByLabel("اسم المستخدم", { exact: true })).toBeVisible();
  // Reads a custom property as it applies at this element. The portal is read at its app root, the
  // site at the html element.
  const shown = (name: string, root = "[data-app-root]") =>
    visitor.locator(root).evaluate((root, name) => getComputedStyle(root).getPropertyValue(name), name);
  // The expected values come from the same function the site's theme has, fed with the palette and
  // grade that the clinic now hands out.
  const wanted = siteTokens(palette, brandGrade);
  for (const name of ["--site-brand", "--site-canvas", "--site-ink", "--site-gold-ink", "--site-grad-cta"]) {
    // The name stands beside the value so that a failure says which colour is wrong.
    expect([name, await shown(name)]).toEqual([name, wanted[name]]);
  }
  for (const text of ["--site-ink", "--site-ink-soft", "--site-gold-ink", "--site-brand-deep"]) {
    // 4.5 to 1 is the least contrast that WCAG level AA asks of normal text.
    expect(contrastRatio(await shown(text), await shown("--site-canvas"))).toBeGreaterThanOrEqual(4.5);
  }
  await visitor.goto("/site");
  for (const name of ["--site-brand", "--site-canvas", "--site-ink"]) {
    expect([name, await shown(name, "html")]).toEqual([name, wanted[name]]);
  }
  await visitor.context().close();
});

for (const person of ["reception", "owner"] as const) {
  test(`the ${person} is refused the console, by its screen and by the platform`, async ({
    page,
    clinic,
  }) => {
    await signIn(page, person);
    await page.goto(CONSOLE);
    await expect(page.getByText("لا صلاحية لهذه الشاشة.")).toBeVisible();
    // The screen's refusal alone would not stop a direct request, so the platform is asked as
    // well.
    await expect(clinic.ask(person, "GET", "/superadmin/clinics")).rejects.toThrow("403");
    // The screen must refuse before it loads the console's trail, not after.
    expect((await clinic.requests("/api/staff/superadmin")).map(({ path }) => path)).not.toContain(
      "/api/staff/superadmin/audit?limit=40",
    );
  });
}

test("a page that the operator has open elsewhere never shows the clinic that they have entered meanwhile", async ({
  page,
  context,
  clinic,
}) => {
  await openClinic(page);
  const other = await context.newPage();
  await other.goto("/app/profiles");
  // This tab starts in the operator's own clinic, before they take a seat elsewhere in the first
  // one.
  await expect(other.locator("[data-role=app-header]")).toContainText(clinics.platform.nameAr);
  await press(page, "تقمّص كطبيب");
  await expect(banner(page)).toBeVisible();
  const from = (await clinic.requests()).length;
  // A read of the old page, before it has noticed anything.
  await other.getByRole("navigation").getByRole("button", { name: "الحجوزات" }).click();
  // The old tab has to move over to the entered clinic by itself, with the banner that says so.
  await expect(banner(other)).toContainText(nakhla.nameAr);
  await expect(other.locator("[data-role=app-header]")).toContainText(nakhla.nameAr);
  const answered = (await clinic.requests("/api/staff/")).slice(from);
  const ofOldPage = answered.filter(({ path }) => path.includes(`clinicId=${seats.operator.clinicId}`));
  expect(ofOldPage.filter(({ status }) => status === 200)).toEqual([]);
});
