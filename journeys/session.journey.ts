// Staying signed in, losing the session, and signing out.
import type { Page } from "@playwright/test";
import { putBooking, putPatient } from "../platform/records-fixture.ts";
import { demoBookings } from "../platform/seed/bookings.ts";
import { seats } from "../platform/seed/people.ts";
import {
  type Clinic,
  emailOf,
  enterPassword,
  expect,
  isIn,
  nameOf,
  signIn,
  signOut,
  test,
} from "./clinic.ts";
import { goOffline } from "./network.ts";
import { openBill, patientWhoOwes, pay } from "./records.ts";
import { openSettings } from "./settings.ts";

test("an expired access token is renewed once, without a sign on the screen", async ({ page, clinic }) => {
  await signIn(page, "dentist");
  await isIn(page, "dentist");
  // An open page could renew the token before the next one is opened.
  await page.goto("about:blank");
  // Only the access token runs out here; the session itself goes on and can be renewed. Elsewhere
  // "revoke" ends the session, and the person has to sign in again.
  await clinic.endSession("dentist", "expire");
  await page.goto("/app");
  await isIn(page, "dentist");
  // Whatever is asked before the new token is there is refused, and asked again.
  const answers = (await clinic.requests("/api/staff/session")).map(({ status }) => status);
  // Leaves out an answer that equals the one before it, so 200, 401, 401, 200 becomes 200, 401,
  // 200. How many requests were refused depends on timing, but the order doesn't.
  expect(answers.filter((status, index) => status !== answers[index - 1])).toEqual([200, 401, 200]);
  // However many requests were refused, they have to share a single renewal.
  expect(await clinic.requests("/hosted-auth/refresh")).toHaveLength(1);
});

test("a signed-in person goes from page to page without another check", async ({ page, clinic }) => {
  await signIn(page, "dentist");
  await isIn(page, "dentist");
  await page.getByRole("navigation").getByRole("button", { name: "الإعدادات" }).click();
  await expect(page.getByRole("heading", { name: "الإعدادات", level: 1 })).toBeVisible();
  await page.goBack();
  await isIn(page, "dentist");
  // The counts run from the start of the test, so the one request each belongs to the sign-in.
  // Opening the settings and going back must add none.
  for (const path of ["session", "consent", "notifications"]) {
    expect(await clinic.requests(`/api/staff/${path}`)).toHaveLength(1);
  }
});

test.describe("in a browser that keeps no pages", () => {
  // Without a service worker there is no kept copy of the page, so changing the language depends
  // on the network.
  test.use({ serviceWorkers: "block" });
  test("without a network the page says why the language can't change", async ({ page, context }) => {
    await signIn(page, "dentist");
    await openSettings(page, "appearance");
    const english = page.getByRole("button", { name: "English" });
    await expect(english).toBeVisible();
    await goOffline(context);
    await english.click();
    await expect(page.getByText("تعذّر تغيير اللغة. تحقّق من الاتصال.")).toBeVisible();
    // After the failure the same button has to work again without a reload. The English heading
    // proves that the language has changed.
    await context.setOffline(false);
    await english.click();
    await expect(page.getByRole("heading", { name: "Theme & language" })).toBeVisible();
  });
});

test("tabs that renew the session at the same moment all stay signed in", async ({
  page,
  context,
  clinic,
}) => {
  await signIn(page, "dentist");
  await isIn(page, "dentist");
  // Pages of one context share their cookies, so the three tabs hold the same session and compete
  // to renew it.
  const tabs = [page, await context.newPage(), await context.newPage()];
  await clinic.endSession("dentist", "expire");
  await Promise.all(tabs.map((tab) => tab.goto("/app")));
  for (const tab of tabs) await isIn(tab, "dentist");
  // One more round at the same moment: a tab that came out of the first one with an outdated token
  // would fail here.
  await Promise.all(tabs.map((tab) => tab.reload()));
  for (const tab of tabs) await isIn(tab, "dentist");
});

test("an ended session leads to the sign-in, and from there back to the same page", async ({
  page,
  clinic,
}) => {
  await page.goto("/go");
  await page.getByRole("link", { name: "موظف" }).click();
  await enterPassword(page, emailOf("dentist"));
  await isIn(page, "dentist");
  // Back from the app is the page with the choice of who signs in, so the link can be pressed
  // again below.
  await page.goBack();
  // A property of the window is gone as soon as another document is loaded. It shows at the end
  // that the way through the sign-in and back was made inside one document.
  await page.evaluate(() => Object.assign(window, { sameDocument: true }));

  await page.route(
    "**/api/staff/session",
    async (route) => {
      // The session ends before the request is let through, so this very check is the one that
      // finds out. The route works once, because the check after the new sign-in has to succeed.
      await clinic.endSession("dentist", "revoke");
      await route.continue();
    },
    { times: 1 },
  );
  await page.getByRole("link", { name: "موظف" }).click();
  await expect(page).toHaveURL(`${clinic.url}/login`);
  await enterPassword(page, emailOf("dentist"));
  await isIn(page, "dentist");
  expect(await page.evaluate(() => "sameDocument" in window)).toBe(true);
});

test("what was typed when the session ended is there again after signing in", async ({ page, clinic }) => {
  await signIn(page, "dentist");
  await page.getByRole("button", { name: "إضافة", exact: true }).click();
  const name = page.getByLabel("الاسم الكامل");
  await name.fill("حيدر صالح");
  await clinic.endSession("dentist", "revoke");
  // Any request finds out, perhaps one that the page makes by itself before the press.
  await Promise.race([page.getByRole("button", { name: "الإشعارات" }).click(), page.waitForURL(/login/)]);
  await enterPassword(page, emailOf("dentist"));
  // The sign-in leads back to the form that was open, not to the role's first screen.
  await expect(page).toHaveURL(`${clinic.url}/app/add`);
  await expect(name).toHaveValue("حيدر صالح");
});

test("whoever signs in again in the same tab after a new password sees colleagues' arrivals by themselves", async ({
  page,
  clinic,
}) => {
  const { platform } = clinic;
  // Each name gets a patient and a booking linked to it, and the ids of the two bookings are kept
  // for the arrivals.
  const [noor = "", ali = ""] = ["نور عادل", "علي كريم"].map((nameAr) =>
    putBooking(platform, { nameAr, patientId: putPatient(platform, { fullNameAr: nameAr }) }),
  );
  // The arrival is recorded by a colleague through the API, so this page can learn of it only by
  // asking. It is quiet first, so that no earlier request brings the news. Then the page's clock
  // jumps 30 seconds, which sets off its timers without a real wait.
  const arriveAndWait = async (id: string) => {
    await page.waitForLoadState("networkidle");
    await clinic.ask("reception", "POST", `/reservations/${id}/arrive`);
    await page.clock.fastForward(30_000);
  };
  const open = (screen: string) => page.locator(`nav [data-nav=${screen}]`).click();
  const arrival = page.locator(`article[data-res-id="${noor}"] [data-res-arrive]`);
  const arrived = page.locator("[data-role=home-status-col]").filter({ hasText: "وصلوا الآن" });

  // The clock has to be in place before the page loads, so that the page's own timers run on it.
  await page.clock.install();
  await signIn(page, "dentist");
  await open("reservations");
  await expect(arrival).toHaveAttribute("aria-pressed", "false");
  await open("home");
  await expect(arrived).toBeVisible();
  await page.waitForLoadState("networkidle");
  // The owner's reset gives the dentist a new password and ends the session that is open in this
  // tab. The old password would no longer do for the sign-in below.
  const { password } = await clinic.ask("owner", "POST", `/seats/${seats.dentist.id}/reset-credential`);
  // The screen shows this device's copies, and asks for what is new.
  await open("reservations");
  await expect(page).toHaveURL(/login/);
  // Reads of long lists are sent some seconds later.
  await page.clock.fastForward(10_000);
  await enterPassword(page, emailOf("dentist"), password);

  // The starting point has to be certain: if the booking already counted as arrived, the check
  // after the arrival would prove nothing.
  await expect(arrival).toHaveAttribute("aria-pressed", "false");
  await arriveAndWait(noor);
  await expect(arrival).toHaveAttribute("aria-pressed", "true");
  await open("home");
  await expect(arrived.getByText("نور عادل")).toBeVisible();
  // The second arrival happens while home is open, so that screen too has to follow by itself and
  // not only when it is opened.
  await arriveAndWait(ali);
  await expect(arrived.getByText("علي كريم")).toBeVisible();
});

/**
 * The session ends while the write is on its way, so that no other request finds out before. To be called before the page
 * loads, because a request that follows at once can slip through.
 */
async function endSessionAtWrite(page: Page, clinic: Clinic, address: string): Promise<void> {
  // Each call has its own flag, so each address ends the session once. The write that is sent
  // again after the new sign-in has to get through, and reads of the same address never count.
  let isOver = false;
  await page.route(address, async (route) => {
    if (route.request().method() === "POST" && !isOver) {
      isOver = true;
      // Awaited before the request goes on. The other way round the server could accept the write
      // before the session is over.
      await clinic.endSession("dentist", "revoke");
    }
    await route.continue();
  });
}

test("a new patient whose save finds the session ended is on the screen after signing in", async ({
  page,
  clinic,
}) => {
  // Comes before the sign-in, since that is what loads the page.
  await endSessionAtWrite(page, clinic, "**/api/staff/patients");
  await signIn(page, "dentist");
  await page.getByRole("button", { name: "إضافة", exact: true }).click();
  await page.getByLabel("الاسم الكامل").fill("حيدر صالح");
  await page.getByRole("button", { name: "ذكر" }).click();
  await page.getByRole("button", { name: "حفظ المريض" }).click();
  await enterPassword(page, emailOf("dentist"));
  await expect(page.getByRole("heading", { name: "حيدر صالح" })).toBeVisible();
  // The server is asked as well, because the heading alone could come from this device. Exactly
  // one match means that the patient was neither lost nor saved twice.
  await expect.poll(() => clinic.ask("dentist", "GET", "/patients?q=حيدر صالح")).toHaveLength(1);
});

test("a payment that finds the session ended reaches the clinic after signing in", async ({
  page,
  clinic,
}) => {
  const { id } = await patientWhoOwes(clinic, "نور عادل");
  // The pattern has no patient's id, so it holds for whichever bill is opened.
  await endSessionAtWrite(page, clinic, "**/payments");
  await signIn(page, "dentist");
  await openBill(page, { id });
  await pay(page, 10_000);
  await enterPassword(page, emailOf("dentist"));
  const invoices = () => clinic.ask("dentist", "GET", `/patients/${id}/invoices`);
  // Nothing is pressed again after the sign-in, so the payment has to be sent by itself. A payment
  // that was sent twice would give 20,000 and not 10,000.
  await expect.poll(async () => (await invoices()).invoices[0].paidIqd).toBe(10_000);
});

test("an answer to a patient and a corrected booking that find the session ended can be sent after signing in", async ({
  page,
  clinic,
}) => {
  // Two addresses are watched, so the session ends twice in this test: at the answer, and again at
  // the correction.
  await endSessionAtWrite(page, clinic, "**/queries/answer");
  await endSessionAtWrite(page, clinic, "**/reservations/*/contact");
  await signIn(page, "dentist");
  await page.getByRole("button", { name: "المحادثات" }).click();
  const answer = page.getByRole("textbox", { name: "اكتب رداً…" });
  await answer.fill("نهاية الشهر");
  await page.keyboard.press("Enter");
  await enterPassword(page, emailOf("dentist"));
  // Unlike the payment, the answer isn't sent by itself. It waits in its box until the person
  // presses Enter again, and must then be in the chat once.
  await expect(answer).toHaveValue("نهاية الشهر");
  await answer.press("Enter");
  await expect(page.getByText("تم إرسال الرد")).toBeVisible();
  await expect(page.locator("[data-msg-id]", { hasText: "نهاية الشهر" })).toHaveCount(1);

  await page.getByRole("button", { name: "الحجوزات" }).click();
  // The card is found by the name that the visitor gave. Until the correction is saved the new
  // name is only the value of a field, not text, so the same locator still finds the card after
  // the sign-in.
  const request = page.getByRole("article").filter({ hasText: demoBookings.requestOfVisitor.who.fullName });
  await request.getByRole("button", { name: "تعديل البيانات" }).click();
  await request.getByLabel("الاسم الكامل").fill("محمد سلام");
  await request.getByRole("button", { name: "تأكيد" }).click();
  await enterPassword(page, emailOf("dentist"));
  await expect(request.getByLabel("الاسم الكامل")).toHaveValue("محمد سلام");
  await request.getByRole("button", { name: "تأكيد" }).click();
  await expect(page.getByText("تم تحديث البيانات")).toBeVisible();
});

test("when the clinic cannot be reached, the page says so and opens later", async ({ page, clinic }) => {
  // The rule covers the staff's part of the API and not the hosted sign-in, so the password is
  // accepted and the app then finds that it can't load anything.
  await clinic.rule({ path: "/api/staff/*", drop: "before" });
  await signIn(page, "dentist");
  await expect(page.getByRole("heading", { name: "لا يوجد اتصال بالإنترنت" })).toBeVisible();
  // The same path with a count of 0 lifts the rule, so the next try gets through.
  await clinic.rule({ path: "/api/staff/*", times: 0 });
  await page.getByRole("button", { name: "إعادة المحاولة" }).click();
  await isIn(page, "dentist");
});

for (const network of ["with", "without"]) {
  test(`signing out ${network} a network leaves nothing for the next person`, async ({
    page,
    context,
    clinic,
  }) => {
    await signIn(page, "dentist");
    // Waits until the page has fetched what it needs, as in one of the two runs the network is cut
    // soon afterwards.
    await page.goto("/app/reservations", { waitUntil: "networkidle" });
    await isIn(page, "dentist");
    // The code of the account drawer is fetched a moment after the screen.
    await page.getByRole("button", { name: "حسابي" }).click();
    await expect(page.getByRole("dialog", { name: "حسابي" })).toBeVisible();
    await page.keyboard.press("Escape");
    // This is false in the run with a network, which changes nothing there.
    await context.setOffline(network === "without");
    await signOut(page);
    // Without a network the app asks first, and signs out only after a second press.
    if (network === "without") {
      const question = page.getByRole("dialog", { name: "لا يوجد اتصال بالعيادة الآن" });
      await question.getByRole("button", { name: "تسجيل الخروج" }).click();
    }
    await expect(page).toHaveURL(`${clinic.url}/go`);
    await expect(page.getByRole("heading", { name: "أهلاً بك في تافرين" })).toBeVisible();

    await context.setOffline(false);
    // The step back is what the next person at this device might try. It has to end at the
    // sign-in, without the dentist's name anywhere on the page.
    await page.goBack();
    await expect(page).toHaveURL(`${clinic.url}/login`);
    await expect(page.getByText(nameOf("dentist"))).toHaveCount(0);

    await enterPassword(page, emailOf("reception"));
    await isIn(page, "reception");
    // The receptionist's data may name the dentist elsewhere, so only the banner is checked, where
    // the signed-in person is named.
    await expect(page.getByRole("banner").getByText(nameOf("dentist"))).toHaveCount(0);
  });
}

test("pages of an installed app send the access token only to the clinic's API", async ({
  page,
  clinic,
  remotePages,
}) => {
  await signIn(page, "dentist", remotePages);
  await isIn(page, "dentist");
  // After a refused sign-in the page asks whether the e-mail is known. The first session still exists.
  await page.goto(`${remotePages}/login`);
  await enterPassword(page, "nobody@clinic.example");
  await expect(page.getByRole("alert")).toContainText("هذا البريد غير مسجَّل لدينا");
  // All patients are read when the page has nothing else to do, and other long lists after them.
  const allPatients = page.waitForResponse(/\/api\/staff\/patients$/);
  await page.goto(`${remotePages}/app`);
  await allPatients;
  await page.waitForLoadState("networkidle");
  // Another long list may be on its way by now. It is refused if the session ends first.
  const asked = async () => (await clinic.requests("/api/")).filter(({ method }) => method !== "OPTIONS");
  // A request that has no answer yet has no status and counts as 200. The path stands in both
  // pairs so that a failure tells which request it was.
  for (const { path, status } of await asked()) expect([path, status ?? 200]).toEqual([path, 200]);
  await signOut(page);
  await expect(page).toHaveURL(`${remotePages}/go`);

  // Preflight requests are left out by "asked", because browsers send those without the token,
  // whatever the page does.
  const requests = await asked();
  // The loop below would also pass with an empty list. These paths make sure that it sees requests
  // on both sides of the rule, inside /api/staff/ and outside it.
  const known = ["/api/staff/session", "/api/auth/email-exists", "/api/staff/superadmin/exit"];
  expect(requests).toEqual(
    expect.arrayContaining(known.map((path) => expect.objectContaining({ path, status: 200 }))),
  );
  for (const { path, headers } of requests) {
    // The header has to be there exactly when the path is under /api/staff/: /api/staff/session
    // needs it, and /api/auth/email-exists must not have it.
    expect([path, "authorization" in headers]).toEqual([path, path.startsWith("/api/staff/")]);
    // The API gets no cookie at all from these pages, so the token is what tells it who is asking.
    expect([path, "cookie" in headers]).toEqual([path, false]);
  }
});
