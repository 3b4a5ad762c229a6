/*
 * Renders the invitation and the card side by side in a real browser and checks that they agree
 * about one installation. An offer reaches them either through `window.__dcInstallEvt`, set before
 * rendering, or as an event on the window afterwards. What they show is read from their data
 * attributes, and time passes only through `after`, since the timeouts are faked. Storage,
 * address, shell mark and touch support belong to the whole page, so they are reset around each
 * test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { forgetInstallation, installOffer } from "../../shell/boot/install-offer-fixture.ts";
import "../../shell/boot/global.css";
import { PortalContext, type PortalContextValue } from "../portal-context.ts";
import { PortalInstallCard } from "./PortalInstallCard.tsx";
import { PortalInstallInvitation } from "./PortalInstallInvitation.tsx";

const IPHONE = "Mozilla/5.0 (iPhone; CPU iPhone OS 18_1 like Mac OS X) Version/18.1 Safari/604.1";
const CHROME_ON_IPHONE = "Mozilla/5.0 (iPhone; CPU iPhone OS 18_1 like Mac OS X) CriOS/131.0 Safari/604.1";
const MAC = "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)";
const DISMISSED_KEY = "tvr_portal_install_dismissed_at";

/**
 * Kept because each test runs under “/portal” and the runner's own address has to come back
 * afterwards.
 */
const testPath = location.pathname;

beforeEach(() => {
  history.replaceState(null, "", "/portal");
  forgetInstallation();
  // Only timeouts are faked. Animation frames stay real, and `after` waits for them.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  Reflect.deleteProperty(document, "ontouchend");
  delete document.documentElement.dataset.shell;
  history.replaceState(null, "", testPath);
});

const english = { lang: "en", isAr: false } as PortalContextValue;

/**
 * `ready` stands before the spread, so a test can still pass `ready={false}`.
 */
const Home = (props: { ready?: boolean; suppressIos?: boolean }) => (
  <PortalContext value={english}>
    <PortalInstallInvitation ready {...props} />
    <PortalInstallCard isAr={false} />
  </PortalContext>
);

const invitation = () => document.querySelector<HTMLElement>("[data-install-invite]")?.dataset.installInvite;
const card = () =>
  document.querySelector<HTMLElement>("[data-portal-install-card]")?.dataset.portalInstallCard;
/**
 * Without `exact`, “Install” would also match the card's “Install the app”.
 */
const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
const useBrowser = (agent: string) => vi.spyOn(navigator, "userAgent", "get").mockReturnValue(agent);

/**
 * The frame before the clock moves lets effects start their timers; otherwise the time would pass
 * before there is a timer to fire. The frame after it lets the new state reach the page.
 */
async function after(ms: number) {
  // First everything that was pressed or offered takes effect.
  await new Promise(requestAnimationFrame);
  vi.advanceTimersByTime(ms);
  await new Promise(requestAnimationFrame);
}

test("an offer that comes late invites after a moment, and who installs it has the patients' app only", async () => {
  await render(<Home />);
  await after(5000);
  expect([invitation(), card()]).toEqual([undefined, "manual"]);
  window.dispatchEvent(installOffer("accepted"));
  // The invitation waits 1400 ms from the offer: nothing at 1399, there with one more. The card
  // shows the same offer without waiting.
  await after(1399);
  expect([invitation(), card()]).toEqual([undefined, "prompt"]);
  await after(1);
  expect(invitation()).toBe("android");
  await press("Install");
  await expect.poll(card).toBe("installed");
  expect(invitation()).toBeUndefined();
  // The installation is noted under the portal's key alone, and the other key stays unset.
  expect([localStorage.tvr_portal_installed, localStorage.dc_installed]).toEqual(["1", undefined]);
  expect(localStorage[DISMISSED_KEY]).toBeUndefined();
});

test.each(["Close", "Not now", "Install"])(
  "after “%s” without an installation nobody is invited again, but the card still offers it",
  async (button) => {
    window.__dcInstallEvt = installOffer("dismissed");
    const home = await render(<Home />);
    await after(1400);
    await press(button);
    await expect.poll(invitation).toBeUndefined();
    // “Install” counts as declining too when the browser's own question is refused, so all three
    // buttons store a time.
    expect(Number(localStorage[DISMISSED_KEY])).toBeGreaterThan(0);
    window.dispatchEvent(installOffer("dismissed")); // browsers go on offering
    await after(5000);
    expect([invitation(), card()]).toEqual([undefined, "prompt"]);
    // Until here the mounted component itself remembered the refusal. After a new mount only the
    // stored time can hold the invitation back.
    await home.unmount();
    await render(<Home />);
    await after(5000);
    expect([invitation(), card()]).toEqual([undefined, "prompt"]);
  },
);

test.each([
  [IPHONE, "ios"],
  [MAC, "ios"],
  [CHROME_ON_IPHONE, "manual"],
])("%s, which can be touched, gets the hint: %s", async (agent, hint) => {
  useBrowser(agent);
  // Safari on an iPad can report itself as a Mac, so touch support is what tells the two apart.
  Object.assign(document, { ontouchend: null });
  const home = await render(<Home suppressIos />);
  await after(1400);
  expect([invitation(), card()]).toEqual([undefined, hint]);
  expect(document.querySelector(`[data-portal-install-hint=${hint}]`)).not.toBeNull();
  // The wait ran out while the invitation was suppressed, so it appears at once now. Chrome on the
  // iPhone has no variant and stays without one.
  await home.rerender(<Home />);
  expect(invitation()).toBe(hint === "ios" ? "ios" : undefined);
});

test("on a narrow phone with large text the invitation can still be closed", async () => {
  await page.viewport(240, 400);
  useBrowser(IPHONE);
  await render(<Home />);
  await after(1400);
  const top = () => document.querySelector("[data-install-invite]")?.getBoundingClientRect().top;
  // A top edge above zero means that the card, which lies at the bottom, hasn't grown out of the
  // 400 pixels with its close button.
  await expect.poll(top).toBeGreaterThan(0);
  await press("Close");
  await expect.poll(invitation).toBeUndefined();
});

test("while something else is asked, the invitation waits, and then takes its whole time", async () => {
  window.__dcInstallEvt = installOffer("accepted");
  const home = await render(<Home />);
  await after(1000);
  // 1000 of the 1400 ms have passed. Losing `ready` clears the timer, so the wait starts anew
  // later instead of ending after the remaining 400.
  await home.rerender(<Home ready={false} />);
  await after(5000);
  expect(invitation()).toBeUndefined();
  await home.rerender(<Home />);
  await after(1399);
  expect(invitation()).toBeUndefined();
  await after(1);
  expect(invitation()).toBe("android");
});

test("an installation from the browser's menu ends the invitation, also one that is about to show", async () => {
  window.__dcInstallEvt = installOffer("accepted");
  await render(<Home />);
  await after(1000);
  // The timer still has 400 ms to run and must be cleared by this event.
  window.dispatchEvent(new Event("appinstalled"));
  await after(5000);
  expect([invitation(), card()]).toEqual([undefined, "installed"]);
});

test.each(["phone", "desktop"])("the %s app is installed already", async (shell) => {
  document.documentElement.dataset.shell = shell;
  // The offer is there to show that the shell outweighs it.
  window.__dcInstallEvt = installOffer("accepted");
  await render(<Home />);
  await after(5000);
  expect([invitation(), card()]).toEqual([undefined, "installed"]);
});

test("nobody is invited while a newer version of the page waits", async () => {
  const registration = Object.assign(new EventTarget(), {
    waiting: null as unknown,
    installing: new EventTarget(),
  });
  vi.spyOn(navigator.serviceWorker, "getRegistration").mockResolvedValue(
    registration as unknown as ServiceWorkerRegistration,
  );
  // Without a controller, a waiting worker would count as the first one and not as an update.
  vi.spyOn(navigator.serviceWorker, "controller", "get").mockReturnValue({} as ServiceWorker);
  window.__dcInstallEvt = installOffer("accepted");
  await render(<Home />);
  await after(1400);
  expect(invitation()).toBe("android");
  // The order matters: “updatefound” makes the hook listen to the installing worker, and only that
  // worker's “statechange” makes it look at `waiting` again.
  registration.dispatchEvent(new Event("updatefound"));
  registration.waiting = {};
  registration.installing.dispatchEvent(new Event("statechange"));
  await expect.poll(invitation).toBeUndefined();
});

test.each([
  ["accepted", "installed"],
  ["dismissed", "manual"],
  [new Error("no gesture"), "manual"],
] as const)("the card uses an offer once, however often it is pressed: %s", async (answer, leadsTo) => {
  const offer = installOffer(answer);
  let answered = () => {};
  // The browser's question stays open until `answered` is called, so that the second press falls
  // into the first one's wait.
  vi.mocked(offer.prompt).mockImplementationOnce(async () => {
    await new Promise<void>((resolve) => {
      answered = resolve;
    });
    if (answer instanceof Error) throw answer;
  });
  window.__dcInstallEvt = offer;
  // Keeps the invitation away, so that only the card can use the offer.
  await render(<Home ready={false} />);
  const button = page.getByRole("button", { name: "Install the app" });
  await button.click();
  await expect.element(button).toHaveAttribute("aria-disabled", "true");
  // `force` skips the check for an enabled button, which `aria-disabled` would fail.
  await button.click({ force: true });
  answered();
  // A refusal and an error both use up the offer, and this browser isn't Safari on a phone, so
  // “manual” remains.
  await expect.poll(card).toBe(leadsTo);
  expect(offer.prompt).toHaveBeenCalledOnce();
});
