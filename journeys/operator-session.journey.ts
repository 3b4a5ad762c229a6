// The platform's operator works in a clinic under somebody else's name. They always see that, and can always leave.
import type { Page } from "@playwright/test";
import { clinics } from "../platform/seed/people.ts";
import { emailOf, enterPassword, expect, nameOf, type Person, test } from "./clinic.ts";
import { cutNetwork, joinNetwork, SENT_BY, signOutOffline, syncChip } from "./network.ts";
import { sitDown } from "./operator.ts";
import { signInPatient, takeInHand } from "./patients.ts";

async function signInAsOperator(page: Page): Promise<void> {
  await page.goto("/login");
  // Doesn't wait for a particular page, because where the operator lands depends on whether they
  // already have a seat.
  await enterPassword(page, emailOf("operator"));
}

const banner = (page: Page) => page.locator("[data-superadmin-banner]");
const leave = (page: Page) => page.getByRole("button", { name: "إنهاء التقمّص" }).click();

test("banner and chip name the seat on every screen, until the operator leaves it", async ({
  page,
  clinic,
}) => {
  // Takes the dentist's seat at the clinic before the sign-in, so the operator is in it from the
  // first screen on.
  sitDown(clinic);
  await signInAsOperator(page);
  const saysWhoseSeat = async () => {
    await expect(banner(page)).toContainText(`${nameOf("dentist")} — طبيب في ${clinics.nakhla.nameAr}`);
    await expect(page.locator("[data-superadmin-identity-chip]")).toContainText(nameOf("dentist"));
  };
  await saysWhoseSeat();
  for (const screen of ["الحجوزات", "ملفات المرضى", "المحادثات"]) {
    await page.getByRole("navigation").getByRole("button", { name: screen }).click();
    // Waits for the new screen's title. Without it the next check could still be looking at the
    // banner of the screen before.
    await expect(page.locator("[data-header-title]")).toContainText(screen);
    await saysWhoseSeat();
  }
  await leave(page);
  await expect(page).toHaveURL(/\/app\/superadmin$/);
  await expect(page.locator("[data-role=app-header]")).toContainText(nameOf("operator"));
  await expect(banner(page)).toBeHidden();
});

test("the operator can leave a clinic that doesn't open, even after server errors", async ({
  page,
  clinic,
}) => {
  sitDown(clinic);
  // Without a number of times this rule lasts until it is lifted below, whereas the next two end
  // after two answers each.
  await clinic.rule({ path: "/api/staff/session", status: 500 });
  await clinic.rule({ path: "/api/staff/superadmin/status", status: 503, times: 2 });
  await clinic.rule({ path: "/api/staff/superadmin/exit", status: 503, times: 2 });
  await signInAsOperator(page);
  // The clinic can't be drawn without its session, but a banner for this case still offers the way
  // out.
  await expect(banner(page)).toHaveAttribute("data-superadmin-recovery");
  await leave(page);
  // The server refused, so the banner stays and the operator tries again.
  await expect(page).toHaveURL(/\/app\/superadmin$/);
  await expect(banner(page)).toBeVisible();
  // Lifts the lasting rule, since the operator's own pages need a session to open too.
  await clinic.rule({ path: "/api/staff/session", times: 0 });
  await leave(page);
  await expect(page.locator("[data-role=app-header]")).toContainText(nameOf("operator"));
  await expect(banner(page)).toBeHidden();
});

test("a half-typed patient doesn't keep the operator in the clinic", async ({ page, clinic }) => {
  sitDown(clinic);
  await signInAsOperator(page);
  await page.getByRole("button", { name: "إضافة", exact: true }).click();
  await page.getByLabel("الاسم الكامل").fill("حيدر صالح");
  // Dismissing a question about leaving the page means staying on it. If the half-typed form
  // raised one, the operator would not get out and the test would fail.
  page.on("dialog", (question) => question.dismiss());
  await leave(page);
  await expect(page).toHaveURL(/\/app\/superadmin$/);
});

test("what the operator writes in a clinic that they have left in another window waits until they are back there", async ({
  page,
  clinic,
}) => {
  sitDown(clinic);
  await signInAsOperator(page);
  await page.getByRole("button", { name: "إضافة", exact: true }).click();
  await page.getByLabel("الاسم الكامل").fill("حيدر صالح");
  await page.getByRole("button", { name: "ذكر" }).click();
  // The seat changes while the patient is on the way to the clinic. Before, any request would tell this window of it.
  let isHere = true;
  // The handler runs before the request goes on, so the page still believes it is in the dentist's
  // clinic while the platform already has the operator in another. The flag limits this to the
  // first attempt: sending again later must not move them once more.
  await page.route("**/api/staff/patients?*", (route) => {
    if (isHere && route.request().method() === "POST") {
      isHere = false;
      sitDown(clinic, "secondOwner");
    }
    return route.continue();
  });
  await page.getByRole("button", { name: "حفظ المريض" }).click();
  // The visit there goes on, and this window joins it.
  await expect(banner(page)).toContainText(nameOf("secondOwner"));

  // Back to the first clinic, again without telling the window.
  sitDown(clinic);
  // The window may still be joining: then its own way to another page breaks this one off.
  await expect(() => page.goto("/app")).toPass();
  await expect(banner(page)).toContainText(nameOf("dentist"));
  await expect(syncChip(page)).toBeHidden(SENT_BY);
  const find = (person: Person) => clinic.ask(person, "GET", "/patients?q=حيدر صالح");
  // Exactly one: the first attempt and the later one may not both have made a patient.
  await expect.poll(() => find("dentist")).toHaveLength(1);
  // The refused attempt must not have put the patient into the clinic where the operator was at
  // that moment.
  expect(await find("secondOwner")).toEqual([]);
});

/** The operator signs in, and opens a patient's portal as their console does. */
async function lookAtPortal(page: Page) {
  await signInAsOperator(page);
  // The requests below are made by the page itself and need the cookies of a finished sign-in.
  await expect(page).toHaveURL(/\/app/);
  const entered = await page.evaluate(async (clinicId) => {
    const ask = (path: string, body?: string) =>
      fetch(`/api/staff/superadmin/${path}`, { method: "POST", body });
    await ask("switch", JSON.stringify({ clinicId, role: "patient", minutes: 60 }));
    // Entering the portal comes second, because the switch before it has set the clinic and the
    // role of patient. The status of this last step is what the caller checks.
    return (await ask("enter-portal")).status;
  }, clinics.nakhla.id);
  expect(entered).toBe(200);
  const portal = await page.context().newPage();
  await portal.goto("/portal");
  const visits = portal.locator("[data-portal-visit]");
  // The visits must be seen here first, or their absence later on would say nothing.
  await expect(visits.first()).toBeVisible();
  return { portal, visits };
}

test("after an operator has signed out without a network, nobody sees the patient at whom they looked", async ({
  page,
  context,
  clinic,
}) => {
  const { portal, visits } = await lookAtPortal(page);
  await cutNetwork(context);
  await signOutOffline(page);
  await expect(page).toHaveURL(/\/go$/);
  // The portal tab had no part in the sign-out. It must have dropped the patient by the time
  // somebody turns to it, still without a network.
  await takeInHand(portal);
  await expect(portal).toHaveURL(/\/portal\/login$/);
  await expect(visits).toHaveCount(0);
  // A patient's sign-in needs the clinic, so the network has to be back first.
  await joinNetwork(context);
  await signInPatient(portal, "sara");
  // The portal now belongs to the patient in their own right, with no trace of the operator's
  // look.
  await expect(portal.locator("[data-portal-impersonation]")).toHaveCount(0);
  // The clinic hears of the end as soon as it can be reached.
  const status = () => clinic.ask("operator", "GET", "/superadmin/status");
  // The sign-out happened while the clinic was away, so its end of the visit can arrive only now,
  // and perhaps not at once.
  await expect.poll(status).toMatchObject({ active: false });
});

for (const when of ["when they leave it", "after an hour"]) {
  test(`an operator who looks at a patient's portal comes back to their console ${when}`, async ({
    page,
    clinic,
  }) => {
    const { portal, visits } = await lookAtPortal(page);
    const preview = portal.locator("[data-portal-impersonation]");
    await expect(preview).toBeVisible();

    if (when === "when they leave it") await preview.getByRole("button").click();
    else {
      // The same 60 minutes that lookAtPortal asked for, so the visit has just run out.
      clinic.platform.clock.advance(60 * 60_000);
      await takeInHand(portal);
    }
    await expect(portal).toHaveURL(/\/app\/superadmin$/);
    await expect(visits).toHaveCount(0);
    // Opening the portal again shows that the access itself has ended, and that the tab was not
    // merely sent elsewhere.
    await portal.goto("/portal");
    await expect(portal).toHaveURL(/\/portal\/login$/);
  });
}
