// Alerts in a browser while the app is closed. The push service is a double, but the service worker is the real one and
// gets exactly what the clinic sends.
import type { BrowserContext, Page } from "@playwright/test";
import { installPushService } from "../doubles/push-service.ts";
import { readOutbox } from "../platform/core/outbox.ts";
import { demoBookings } from "../platform/seed/bookings.ts";
import { seats } from "../platform/seed/people.ts";
import { demoPortalUsers } from "../platform/seed/portal.ts";
import { findChromium } from "../scripts/chromium.ts";
import { type Clinic, expect, isIn, signIn, test } from "./clinic.ts";
import { cutNetwork, joinNetwork, signOutOffline } from "./network.ts";
import { signInPatient, takeInHand } from "./patients.ts";

test.use({ wasAskedForAlerts: false, launchOptions: { executablePath: findChromium() } });
// Granted beforehand, because a test can't press the browser's own permission question. Both steps
// apply to the whole context, so tabs opened later have the permission and the push double as
// well.
test.beforeEach(async ({ context }) => {
  await context.grantPermissions(["notifications"]);
  await context.addInitScript(installPushService, {});
});

const prompt = (page: Page) => page.locator("[data-push-prompt]");

/**
 * The query has neither a filter nor an order, so it tells something definite only while at most
 * one device is registered. With none it gives undefined, which the tests use as proof that alerts
 * are off.
 */
const registration = ({ platform }: Clinic) =>
  platform.store.get<{ token: string; accountId: string }>("select token, accountId from pushDevices");

async function isNotAskedAgain(page: Page): Promise<void> {
  await page.reload();
  await isIn(page, "dentist");
  await page.waitForTimeout(1500); // the question would come after 900 ms, and no event says that it won't
  // A count of 0 is true as soon as it is looked at, so without the wait before it this would pass
  // ahead of the question.
  await expect(prompt(page)).toHaveCount(0);
}

/** What the clinic sends when a colleague writes the dentist a note on a patient. */
async function noteOnPatient(clinic: Clinic) {
  const [patient] = await clinic.ask("owner", "GET", "/patients");
  await clinic.ask("owner", "POST", `/patients/${patient.id}/annotations`, {
    body: "اتصل بالمختبر",
    visibility: "private",
    sharedWith: [seats.dentist.id],
  });
  // The newest push is taken to be the one for this note, so nothing else may be sent in between.
  // If there is none, token stays undefined and the caller's comparison fails.
  const { token, data } = pushes(clinic).at(-1) ?? {};
  return { patient, token, message: { data } };
}

/**
 * Reads what the clinic has put in its outbox, in the order kept there. The cast checks nothing at
 * run time, which is why both fields are optional.
 */
const pushes = ({ platform }: Clinic) =>
  readOutbox(platform)
    .filter(({ kind }) => kind === "push")
    .map(({ content }) => content as { token?: string; data?: object });

/** Gives the browser a message, as the push service would. */
async function deliver(page: Page, message: object): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  // The listener is added before ServiceWorker.enable, since enabling is what makes the browser
  // report its registrations. An event with an empty list is passed over, and the promise keeps
  // the first id it gets.
  const registrationId = new Promise<string>((resolve) => {
    browser.on("ServiceWorker.workerRegistrationUpdated", ({ registrations: [registered] }) => {
      if (registered) resolve(registered.registrationId);
    });
  });
  await browser.send("ServiceWorker.enable");
  // The protocol takes the payload as a string, so the message is serialised as the worker will
  // parse it.
  await browser.send("ServiceWorker.deliverPushMessage", {
    origin: new URL(page.url()).origin,
    registrationId: await registrationId,
    data: JSON.stringify(message),
  });
}

/**
 * Waits for an active worker, then gives each alert as "title: body". The list belongs to the
 * worker's registration, so any tab of the same origin sees the same alerts.
 */
const shownAlerts = (page: Page) =>
  page.evaluate(async () => {
    const worker = await navigator.serviceWorker.ready;
    return (await worker.getNotifications()).map(({ title, body }) => `${title}: ${body}`);
  });

/** The debugging protocol sometimes loses a message. A real push service would send it again. */
const receive = (page: Page, message: object) =>
  expect(async () => {
    // Each new attempt delivers the message again, so it can arrive twice. Tests that then expect
    // exactly one alert also need the repeat not to add a second.
    await deliver(page, message);
    await expect.poll(() => shownAlerts(page), { timeout: 5000 }).not.toEqual([]);
  }).toPass();

/** A headless browser shows no alert to press, so the worker gets the event itself. */
async function pressAlert(context: BrowserContext): Promise<void> {
  const [worker] = context.serviceWorkers();
  // The script is a string because it runs in the worker, where registration and NotificationEvent
  // are globals. It presses the first alert in the list, and nothing happens if the context has no
  // worker.
  await worker?.evaluate(`registration.getNotifications().then(([notification]) => {
    dispatchEvent(new NotificationEvent("notificationclick", { notification }));
  })`);
}

test("a dentist turns alerts on, and pressing one opens the patient's chart", async ({
  page,
  context,
  clinic,
}) => {
  await signIn(page, "dentist");
  await expect(prompt(page)).toContainText("إشعارات العيادة");
  // Being signed in is not enough to register the browser. The row appears only after the button
  // is pressed, and it then belongs to the dentist's account.
  expect(registration(clinic)).toBeUndefined();
  await page.getByRole("button", { name: "تفعيل" }).click();
  await expect(prompt(page)).toContainText("تم التفعيل ✓");
  expect(registration(clinic)?.accountId).toBe(seats.dentist.userId);
  await page.getByRole("button", { name: "حسنًا" }).click();
  await isNotAskedAgain(page);

  const { patient, token, message } = await noteOnPatient(clinic);
  expect(token).toBe(registration(clinic)?.token);
  await receive(page, message);
  expect(await shownAlerts(page)).toEqual([expect.stringContaining("اتصل بالمختبر")]);
  // What somebody has begun to type would be lost if the app were loaded anew.
  const app = await page.evaluateHandle(() => document.documentElement);
  await pressAlert(context);
  await expect(page).toHaveURL(`${clinic.url}/app/profiles?id=${patient.id}`);
  // The handle points to the root element from before the press. A full load would replace that
  // document, and the handle would no longer give a connected element.
  expect(await app.evaluate((element) => element.isConnected)).toBe(true);
  expect(await shownAlerts(page)).toEqual([]);
});

test("after “not now” nobody is asked again", async ({ page, clinic }) => {
  await signIn(page, "dentist");
  await page.getByRole("button", { name: "ليس الآن" }).click();
  await expect(prompt(page)).toContainText("متى شئت");
  // The farewell text goes away without another press.
  await expect(prompt(page)).toHaveCount(0);
  await isNotAskedAgain(page);
  expect(registration(clinic)).toBeUndefined();
});

test("a patient's phone tells them that their request was accepted, and nothing more once they have signed out", async ({
  page,
  context,
  clinic,
}) => {
  await signInPatient(page, "sara");
  await page.getByRole("button", { name: "تفعيل" }).click();
  await expect(prompt(page)).toContainText("تم التفعيل ✓");
  await page.getByRole("button", { name: "حسنًا" }).click();
  const confirmed = page.locator("[data-portal-visit-state=booked]");
  // One visit is booked at the start. The approval below makes Sara's request the second, which
  // the portal must show after the alert is pressed.
  await expect(confirmed).toHaveCount(1);

  await clinic.ask("reception", "POST", `/reservations/${demoBookings.saraRequest.id}/approve`);
  const { token, data } = pushes(clinic).at(-1) ?? {};
  expect(token).toBe(registration(clinic)?.token);
  await receive(page, { data });
  expect(await shownAlerts(page)).toEqual([expect.stringContaining("تأكّد موعدك")]);
  await pressAlert(context);
  await takeInHand(page);
  await expect(confirmed).toHaveCount(2);

  await page.getByRole("button", { name: "خروج" }).click();
  await expect(page).toHaveURL(/\/portal\/login$/);
  // Signing out must remove the device row at the clinic too, or pushes would still be addressed
  // to this browser.
  expect(registration(clinic)).toBeUndefined();
});

test("a sign-out takes that side's alerts off the browser, and later ones name nobody", async ({
  page,
  context,
  clinic,
}) => {
  await signIn(page, "dentist");
  await page.getByRole("button", { name: "تفعيل" }).click();
  await expect(prompt(page)).toContainText("تم التفعيل ✓");
  await page.getByRole("button", { name: "حسنًا" }).click();
  // The second tab shares the context, and so the service worker. That puts the alerts of the
  // staff side and of the patient side into one list.
  const patient = await context.newPage();
  await signInPatient(patient, "sara");

  const { message } = await noteOnPatient(clinic);
  // This message is written by hand, so the patient's alert has a fixed text that can be compared
  // in full.
  const visit = { title: "تذكير موعد", body: "غداً", url: "/portal", tag: "visit" };
  const [ofStaff, ofPatient] = [expect.stringContaining("اتصل بالمختبر"), "تذكير موعد: غداً"];
  const receiveBoth = () =>
    expect(async () => {
      await deliver(page, message);
      await deliver(page, { data: visit });
      // Both messages are repeated until exactly two alerts are shown, so a repeat must not leave
      // a third one behind.
      await expect.poll(() => shownAlerts(page), { timeout: 5000 }).toHaveLength(2);
    }).toPass();
  await receiveBoth();
  expect(await shownAlerts(page)).toEqual(expect.arrayContaining([ofStaff, ofPatient]));
  await cutNetwork(context);
  // With the network cut the clinic can't help, so the browser itself has to clear the staff alert
  // and leave the patient's alone.
  await signOutOffline(page);
  await expect.poll(() => shownAlerts(page)).toEqual([ofPatient]);

  // It was sent before the sign-out.
  await receiveBoth();
  // There are exactly two alerts at this point, so these two patterns cover the whole list. The
  // same staff message that showed the note's text before now gives only a general line.
  expect(await shownAlerts(page)).toEqual(
    expect.arrayContaining([expect.stringMatching(/^تافرين · Tavrin: لديك تنبيه/), ofPatient]),
  );
  await joinNetwork(context);
  await patient.getByRole("button", { name: "خروج" }).click();
  await expect(patient).toHaveURL(/\/portal\/login$/);
  expect(await shownAlerts(page)).toEqual([expect.stringMatching(/^تافرين · Tavrin/)]);
  // The general alert outlives the patient's sign-out and goes when somebody signs in on the staff
  // side again.
  await signIn(page, "reception");
  await expect.poll(() => shownAlerts(page)).toEqual([]);
});

test("a patient who hasn't opened the portal for a month still gets alerts, until somebody else signs in on the phone", async ({
  page,
  clinic,
}) => {
  await signInPatient(page, "sara");
  await page.getByRole("button", { name: "تفعيل" }).click();
  await expect(prompt(page)).toContainText("تم التفعيل ✓");
  // Only the clinic's clock moves, by 31 days. That is enough to end the portal session, as the
  // login page shows, while the device stays registered.
  clinic.platform.clock.advance(31 * 24 * 60 * 60_000);
  await page.reload();
  await expect(page).toHaveURL(/\/portal\/login$/);
  const { sara, ahmed } = demoPortalUsers;
  // Compares the number of pushes before and after one answer to Sara. It looks as soon as the
  // request is done, so the push must be in the outbox by then.
  const hearsAnswer = async () => {
    const before = pushes(clinic).length;
    await clinic.ask("dentist", "POST", `/patients/${sara.patient.id}/queries/answer`, { body: "نعم" });
    return pushes(clinic).length > before;
  };
  expect(await hearsAnswer()).toBe(true);

  await signInPatient(page, "ahmed");
  // Checked before the poll below: Sara's alerts must have stopped once Ahmed is signed in, even
  // if the browser is registered for him a little later.
  expect(await hearsAnswer()).toBe(false);
  await expect.poll(() => registration(clinic)?.accountId).toBe(ahmed.id);
});
