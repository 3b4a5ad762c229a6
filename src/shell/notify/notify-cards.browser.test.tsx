/*
 * Renders the two notification cards in a real browser page and checks what they show, store and
 * send. `browser` plays the permission and the push service, while `stubPlatform` replaces `fetch`
 * and returns a list that grows with each registration request. Tests press controls found by
 * their data attributes, then poll, because most results arrive after asynchronous work.
 * Preferences are stored under the identity given to the card, usually "seat", and are read back
 * from there.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { installPhone } from "../../../doubles/phone.ts";
import { DEFAULT_NOTIFICATION_PREFS } from "../../data/tables/notify-detail.ts";
import { NotificationPrefsCard } from "./NotificationPrefsCard.tsx";
import { PushNotificationsCard } from "./PushNotificationsCard.tsx";
import { readNotifyPrefs, writeNotifyPrefs } from "./preferences.ts";
import { browser } from "./push-browser-fixture.ts";
import { stored, stubPlatform } from "./push-fixture.ts";
import { disableWebPush, enableWebPush } from "./web-push.ts";

// The other settings stay real. Only the key is fixed, so the tests don't depend on the one that
// the pages are built with.
vi.mock(import("../../data/settings.ts"), async (original) => ({
  ...(await original()),
  WEB_PUSH_KEY: "AQID-_8",
}));

const STRINGS = {
  title: "Notifications",
  hint: "They reach this device.",
  enableBtn: "Turn on",
  disableBtn: "Turn off",
  enabledTag: "On for this device",
  deniedHint: "Notifications are blocked.",
  unsupportedHint: "Try another browser.",
  errorHint: "Try again.",
};

const root = document.documentElement;
/**
 * Subscribes the browser directly, without `enableWebPush`, so no registration request is sent and
 * the list of a later `stubPlatform` holds only what the cards ask.
 */
const subscribe = () =>
  browser.pushManager.subscribe({ applicationServerKey: new Uint8Array([1, 2, 3, 251, 255]) });

beforeEach(async () => {
  // The assertions look for English words.
  root.lang = "en";
  await browser.enter();
  stubPlatform();
});
// `leave` undoes the stubs and mocks, but not the marks of the phone and the Windows app. Left in
// place, they would make the next test run as if inside one of those apps.
afterEach(() => {
  browser.leave();
  delete window.TavrinPhone;
  delete root.dataset.shell;
});

/**
 * Shows both cards as a staff page does. The helpers look elements up anew on each call, so they
 * can be polled and don't hold on to an element that a render has replaced.
 */
async function openCards(identity = "seat") {
  const screen = await render(
    <>
      <PushNotificationsCard surface="staff" strings={STRINGS} />
      <NotificationPrefsCard surface="staff" identity={identity} />
    </>,
  );
  const find = (selector: string) => screen.container.querySelector<HTMLElement>(selector);
  return {
    ...screen,
    find,
    text: (selector: string) => find(selector)?.textContent,
    // Does nothing when the element is missing, so a test must first wait for a button that
    // appears late, or the press is lost.
    press: (selector: string) => screen.locator.element().querySelector<HTMLElement>(selector)?.click(),
    level: () => find("[data-notify-detail]")?.dataset.notifyDetail,
    // Undefined while the card shows no result for the level.
    detailState: () => find("[data-notify-detail-result]")?.dataset.notifyDetailState,
  };
}

test("web push can be turned on and off, and tried again after a failure", async () => {
  const { find, press, text } = await openCards();
  await expect.poll(() => find('[data-push-btn="enable"]')).toBeTruthy();
  // Each new stub takes the place of the previous one: this one refuses the registration, and the
  // next accepts it, so the same button can be tried twice.
  stubPlatform(() => new Response(null, { status: 500 }));
  press('[data-push-btn="enable"]');
  await expect.poll(() => text('[data-push-state="error"]')).toBe(STRINGS.errorHint);
  stubPlatform(stored);
  press('[data-push-btn="enable"]');
  await expect.poll(() => text('[data-push-state="subscribed"]')).toContain("On for this device");
  press('[data-push-btn="disable"]');
  await expect.poll(() => find('[data-push-btn="enable"]')).toBeTruthy();
  expect(await browser.pushManager.getSubscription()).toBeNull();
});

test("the card follows when the prompt or another tab turns web push on or off", async () => {
  const { find } = await openCards();
  await expect.poll(() => find('[data-push-btn="enable"]')).toBeTruthy();
  // Called directly, not through the card's button, so the card has to notice a change that it
  // didn't make.
  await enableWebPush("staff");
  await expect.poll(() => find('[data-push-btn="disable"]')).toBeTruthy();
  await disableWebPush("staff");
  await expect.poll(() => find('[data-push-btn="enable"]')).toBeTruthy();
});

test("the card follows a change made in another tab, and keeps it when another switch is changed here", async () => {
  const { find, press } = await openCards();
  writeNotifyPrefs({ ...DEFAULT_NOTIFICATION_PREFS, sound: false }, "seat");
  // Browsers fire this event only in the other tabs, so a write made in this tab needs it sent by
  // hand.
  window.dispatchEvent(new StorageEvent("storage"));
  await expect.poll(() => find('[data-notify-toggle="sound"]')?.ariaChecked).toBe("false");
  press('[data-notify-toggle="vibrate"]');
  // Sound would be true again here if the card had written the preferences it held when it opened.
  expect(readNotifyPrefs("seat")).toMatchObject({ sound: false, vibrate: false });
});

test("after allowing notifications in the browser, checking again offers web push", async () => {
  browser.permission = "denied";
  const { find, press, text } = await openCards();
  await expect.poll(() => text('[data-push-state="denied"]')).toContain("blocked");
  browser.permission = "granted";
  press('[data-push-btn="recheck"]');
  await expect.poll(() => find('[data-push-btn="enable"]')).toBeTruthy();
});

test("the switches are stored for the person and sent to the platform", async () => {
  // With a subscription in place, there is a registration to which the changed switches can be
  // sent.
  await subscribe();
  const asked = stubPlatform();
  const { find, press } = await openCards();
  press('[data-notify-toggle="sound"]');
  await expect.poll(() => asked.length).toBe(1);
  expect(asked[0]?.body.prefs).toEqual({ ...DEFAULT_NOTIFICATION_PREFS, sound: false });
  press('[data-notify-toggle="popup"]');
  await expect.poll(() => find('[data-notify-toggle="sound"]')?.matches(":disabled")).toBe(true);
  // Turning alerts off disables the sound switch but leaves the other stored values alone: vibrate
  // is still true, and sound is false only because it was pressed earlier.
  expect(readNotifyPrefs("seat")).toMatchObject({ popup: false, sound: false, vibrate: true });
  expect(readNotifyPrefs("someone else")).toEqual(DEFAULT_NOTIFICATION_PREFS);

  press('[data-notify-btn="test"]');
  await expect.poll(() => find("[data-notify-result]")?.textContent).toContain("are off");
});

test("a chosen level of detail is sent to the server, and the card says that it was saved", async () => {
  await subscribe();
  const asked = stubPlatform();
  const { press, level, detailState } = await openCards();
  // The second press follows before the first choice has been sent. No request carries "full", and
  // both carry the later "private".
  press('[data-notify-detail-option="full"]');
  press('[data-notify-detail-option="private"]');
  await expect.poll(detailState).toBe("saved");
  expect(level()).toBe("private");
  await expect
    .poll(() => asked.map(({ method, body }) => [method, body.detail]))
    .toEqual([
      ["PATCH", "private"],
      ["POST", "private"],
    ]);
});

// A successful response is not enough: without `detailPersisted`, which `stored` sends as true,
// the level counts as not stored. A status of 500 counts as failed.
test.each([
  ["not-stored", "Not stored on the server.", () => Response.json({ ok: true })],
  ["failed", "Could not save — try again.", () => new Response(null, { status: 500 })],
])(
  "a level that the server did not store is undone, while other changes stay: %s",
  async (state, told, answer) => {
    // This is the level that the card must return to after the refusal.
    writeNotifyPrefs({ ...DEFAULT_NOTIFICATION_PREFS, detail: "private" }, "seat");
    await subscribe();
    // The promise's function runs at once, so `release` is the real one before any request can
    // wait for it.
    let release = () => {};
    const released = new Promise<void>((resolve) => {
      release = resolve;
    });
    // Holds the answer back, which keeps the card in its saving state while the test presses other
    // controls.
    const asked = stubPlatform(async () => {
      await released;
      return answer();
    });
    const { press, text, level, detailState } = await openCards();
    press('[data-notify-detail-option="full"]');
    await expect.poll(detailState).toBe("saving");
    // The picker ignores a choice while it is busy, so the level stays at "full". The sound switch
    // is not held up, and its change must outlive the undoing of the level.
    press('[data-notify-detail-option="brief"]');
    press('[data-notify-toggle="sound"]');
    expect(level()).toBe("full");

    release();
    await expect.poll(detailState).toBe(state);
    expect(text("[data-notify-detail-result]")).toBe(told);
    expect(level()).toBe("private");
    expect(readNotifyPrefs("seat")).toEqual({
      ...DEFAULT_NOTIFICATION_PREFS,
      detail: "private",
      sound: false,
    });
    // The server may have stored the change without confirming it.
    await expect.poll(() => asked.map(({ body }) => body.detail)).toEqual(["full", "private"]);
  },
);

// `enableWebPush` isn't told the card's identity. It must therefore match the id that
// `stubPlatform` answers for the signed-in dentist, or the level chosen here would not be the one
// sent.
test("a level chosen while notifications are off is sent when they are turned on", async () => {
  const asked = stubPlatform();
  const { press, text, detailState } = await openCards("seat of dentist");
  press('[data-notify-detail-option="private"]');
  await expect.poll(() => text("[data-notify-detail-result]")).toContain("turn notifications on first");
  await enableWebPush("staff");
  // The request to turn notifications on first disappears once the level has been sent.
  await expect.poll(detailState).toBeUndefined();
  expect(asked.map(({ body }) => body.detail)).toEqual(["private"]);
});

test("in the Windows app, which has no registration, the level is saved on this device", async () => {
  root.dataset.shell = "desktop";
  const { find, press, text, level, detailState } = await openCards();
  expect(find("[data-push-card]")).toBeNull();
  expect(text("[data-notify-card] h3")).toContain("Windows app");
  expect(text("[data-notify-vibrate]")).toContain("no vibrator");
  expect(text("[data-notify-card]")).toContain("When off, the Windows app shows no alerts.");
  press('[data-notify-detail-option="brief"]');
  // Without a registration there is nothing to send, yet the choice is kept and not undone as
  // after a failed save.
  await expect.poll(detailState).toBe("no-row");
  expect(text("[data-notify-detail-result]")).toContain("stored for this device");
  expect(level()).toBe("brief");
  expect(readNotifyPrefs("seat").detail).toBe("brief");
});

test("a test alert asks for the permission first", async () => {
  const showNotification = vi.fn();
  // Replaces the registration from `browser.enter`, which has no `showNotification`.
  vi.spyOn(navigator.serviceWorker, "getRegistration").mockResolvedValue({
    showNotification,
  } as unknown as ServiceWorkerRegistration);
  const { press, text } = await openCards();
  // "default" is what a browser reports when the question is closed without an answer.
  browser.choose = async () => "default";
  press('[data-notify-btn="test"]');
  await expect.poll(() => text("[data-notify-result]")).toContain("has not granted");
  browser.choose = async () => "granted";
  press('[data-notify-btn="test"]');
  await expect.poll(() => text("[data-notify-result]")).toBe("Test alert sent.");
  // The lists must be equally long, so this also proves that the first press, without permission,
  // showed nothing.
  expect(showNotification.mock.calls).toMatchObject([
    ["Tavrin", { body: "This is a test alert.", tag: "tvr-test", data: { url: "/app", kind: "test" } }],
  ]);
});

// Rendered without `openCards`, which is for staff. The null identity stands for nobody signed in,
// and the alert goes through the phone's local alerts instead of a service worker.
test("a patient's test alert in the phone app leads to the patient portal", async () => {
  installPhone();
  const { container } = await render(<NotificationPrefsCard surface="portal" identity={null} />);
  expect(container.querySelector("[data-notify-card] h3")?.textContent).toContain("Android app");
  container.querySelector<HTMLElement>('[data-notify-btn="test"]')?.click();
  const shown = () => window.phoneDouble?.calls.find(({ call }) => call === "localAlerts.show")?.with;
  await expect.poll(shown).toMatchObject({ title: "Tavrin", extra: { url: "/portal" } });
});
