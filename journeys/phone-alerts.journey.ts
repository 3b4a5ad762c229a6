// Alerts in the phone app reach the person who is signed in, and show as much as that person chose.
import type { Page } from "@playwright/test";
import { installPhone } from "../doubles/phone.ts";
import { readOutbox } from "../platform/core/outbox.ts";
import { seats } from "../platform/seed/people.ts";
import type { Notification } from "../src/data/records/alerts.ts";
import type { AndroidAlert } from "../src/shell/bridges/phone-runtime.ts";
import {
  type Clinic,
  emailOf,
  enterPassword,
  expect,
  openAs,
  type Person,
  signIn,
  signOut,
  test,
} from "./clinic.ts";
import { cutNetwork, joinNetwork, signOutOffline } from "./network.ts";

/**
 * Stored for the dentist alone. The clinic's registration must carry this same object, and the
 * detail "brief" leaves the dentist's alert without a body, where the receptionist, who has stored
 * nothing, sees the note's text.
 */
const brief = { popup: true, sound: false, vibrate: true, detail: "brief" };

test.use({ viewport: { width: 390, height: 844 }, hasTouch: true });
// Init scripts run before the page's own at each load, so the app finds the double and the choices
// when it starts. They can't see this scope, which is why the choices go in as a string argument.
test.beforeEach(async ({ page }) => {
  await page.addInitScript(installPhone, {});
  const choices = JSON.stringify({ [seats.dentist.id]: brief });
  await page.addInitScript((stored) => localStorage.setItem("tvr_notify_prefs", stored), choices);
});

const callsOf = (page: Page, name: string) =>
  page.evaluate((call) => window.phoneDouble?.calls.filter((made) => made.call === call) ?? [], name);

const shownAlerts = async (page: Page) =>
  (await callsOf(page, "localAlerts.show")).map((call) => call.with as AndroidAlert);

/** To whom the clinic sends this phone's alerts, and with which preferences. */
const registration = ({ platform }: Clinic) =>
  platform.store.get<{ accountId: string; prefs: object }>(
    "select accountId, prefs from pushDevices where token = 'phone-token'",
  );

type Push = { token: string; notification: { title: string; body: string }; data: Record<string, unknown> };

/** A colleague writes this person a note on a patient, and the phone gets what the clinic pushes to it. */
async function noteFor(person: Person, page: Page, clinic: Clinic) {
  const [patient] = await clinic.ask("owner", "GET", "/patients");
  // The length counts messages of every kind, so the old ones are cut off before the filters; the
  // other way round the count would not fit.
  const before = readOutbox(clinic.platform).length;
  await clinic.ask("owner", "POST", `/patients/${patient.id}/annotations`, {
    body: "اتصل بالمختبر",
    visibility: "private",
    sharedWith: [seats[person].id],
  });
  const pushes = readOutbox(clinic.platform)
    .slice(before)
    .filter(({ kind }) => kind === "push")
    .map(({ content }) => content as Push)
    .filter(({ token }) => token === "phone-token");
  // This loop does the delivery from the outbox to the phone. Title and body move to the top
  // level, while `data` stays an object of its own.
  for (const { notification, data } of pushes) {
    await page.evaluate((push) => window.phoneDouble?.emit("push.received", push), { ...notification, data });
  }
  return { patient, pushes };
}

test("a phone gets the alerts of the person who is signed in on it", async ({ page, clinic }) => {
  await signIn(page, "dentist");
  // `accountId` is the person's `userId`, while the stored choices are keyed by `id`. The page
  // registers in its own time, hence the poll.
  await expect.poll(() => registration(clinic)).toEqual({ accountId: seats.dentist.userId, prefs: brief });
  expect(await callsOf(page, "push.createChannel")).toHaveLength(5);

  const { patient } = await noteFor("dentist", page, clinic);
  await expect.poll(() => shownAlerts(page)).toHaveLength(1);
  const [alert] = await shownAlerts(page);
  expect(alert).toMatchObject({
    title: "ملاحظة · Note",
    body: "",
    channelId: "tavrin_alerts_hi_v_v1",
  });
  // The tap hands back the `extra` that the app itself put on the alert, so the patient's page
  // opens only if the alert carried what leads there.
  await page.evaluate((extra) => window.phoneDouble?.emit("localAlerts.tapped", { extra }), alert?.extra);
  await expect(page).toHaveURL(`${clinic.url}/app/profiles?id=${patient.id}`);

  await signOut(page);
  await expect(page).toHaveURL(`${clinic.url}/go`);
  // No poll here: the registration has to be gone by the time `/go` is shown.
  expect(registration(clinic)).toBeUndefined();
  expect((await noteFor("dentist", page, clinic)).pushes).toEqual([]);

  // The receptionist signs in on the same page, so the phone needs no second set-up.
  await page.getByRole("link", { name: "موظف" }).click();
  await enterPassword(page, emailOf("reception"));
  await expect.poll(() => registration(clinic)?.accountId).toBe(seats.reception.userId);
  expect(await callsOf(page, "push.register")).toHaveLength(1);
  await noteFor("reception", page, clinic);
  // One alert from the dentist's time and a new one make two, so the receptionist's is at index 1.
  await expect.poll(() => shownAlerts(page)).toHaveLength(2);
  expect((await shownAlerts(page))[1]?.body).toContain("اتصل بالمختبر");
});

test("a press on the alert of a colleague's message shows it, also where their conversation is open already", async ({
  page,
  clinic,
}) => {
  // The tap below leads to the address that is open already, so the message has to appear without
  // a change of address.
  const url = `/app/chats?thread=team:${seats.reception.id}`;
  await openAs(page, "dentist", url);
  await expect(page.getByRole("textbox", { name: "اكتب رسالة…" })).toBeVisible();
  await clinic.ask("reception", "POST", "/comms", { toId: seats.dentist.id, body: "لا تبدأ" });
  // What has just been read isn't read again.
  await expect(async () => {
    await page.evaluate((extra) => window.phoneDouble?.emit("localAlerts.tapped", { extra }), { url });
    await expect(page.locator("[data-msg-id]", { hasText: "لا تبدأ" })).toBeVisible({ timeout: 1000 });
  }).toPass({ timeout: 20_000 });
  const alert = async () =>
    (await clinic.ask("dentist", "GET", "/notifications")).find(
      ({ body }: Notification) => body === "لا تبدأ",
    );
  await expect.poll(async () => (await alert()).readAt).toBeTruthy();
});

test("after a sign-out without a network, alerts end as soon as there is one", async ({
  page,
  context,
  clinic,
}) => {
  await signIn(page, "dentist");
  await expect.poll(() => registration(clinic)?.accountId).toBe(seats.dentist.userId);
  await expect(page.getByRole("button", { name: "حسابي" })).toBeVisible();
  await cutNetwork(context);
  await signOutOffline(page);
  await expect(page).toHaveURL(`${clinic.url}/go`);
  // The clinic hasn't heard of the sign-out and still pushes once, so it is the phone that must
  // keep the alert back.
  expect((await noteFor("dentist", page, clinic)).pushes).toHaveLength(1);
  expect(await shownAlerts(page)).toEqual([]);

  // The first request after the network's return may still fail.
  await clinic.rule({ path: "/hosted-auth/sign-out", drop: "before", times: 1 });
  await joinNetwork(context);
  // Each round writes a new note and looks for its pushes. The rule drops the first sign-out
  // request, so the list gets empty only after the app has sent another.
  await expect.poll(async () => (await noteFor("dentist", page, clinic)).pushes).toEqual([]);
});
