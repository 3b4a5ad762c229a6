/*
 * This runs HomeExtras in a real browser and follows one sequence of cards: the invitation to
 * install, then an offer of push that takes its place, then the invitation again, then an update
 * notice that displaces it once more. The push worker is held back by a promise that the test
 * resolves itself, and faked timeouts decide when each card may come.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { json, scriptFetch } from "../../data/requests/fetch-fixture.ts";
import { forgetInstallation, installOffer } from "../../shell/boot/install-offer-fixture.ts";
import { browser } from "../../shell/notify/push-browser-fixture.ts";
import { showNewPages } from "../../shell/updates/NewPagesBanner.tsx";
import { PortalContext, type PortalContextValue } from "../portal-context.ts";
import { PortalGround } from "../provider/PortalGround.tsx";
import { HomeExtras } from "./HomeExtras.tsx";

// Only the push key is replaced; the other settings stay real.
vi.mock(import("../../data/settings.ts"), async (original) => ({
  ...(await original()),
  WEB_PUSH_KEY: "AQID-_8",
}));

/**
 * Read before any test changes the address, so that `afterEach` can put the runner's own path
 * back.
 */
const testPath = location.pathname;

beforeEach(async () => {
  history.replaceState(null, "", "/portal");
  forgetInstallation();
  await browser.enter();
  localStorage.setItem("pp.session", "patient");
  scriptFetch(() => json({ needed: false }));
  // Only timeouts are faked. Animation frames stay real, and the test waits for one below; if they
  // were faked too, that wait would hang.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});

afterEach(() => {
  browser.leave();
  history.replaceState(null, "", testPath);
});

test("an offer of push or of an update that comes late takes the invitation's place until it is answered", async () => {
  let workerReady = () => {};
  const worker = { pushManager: browser.pushManager } as ServiceWorkerRegistration;
  // The promise runs its callback at once, so `workerReady` already holds the real resolver when
  // it is called later.
  const late = new Promise<ServiceWorkerRegistration>((resolve) => {
    workerReady = () => resolve(worker);
  });
  vi.spyOn(navigator.serviceWorker, "ready", "get").mockReturnValue(late);
  vi.spyOn(navigator.serviceWorker, "getRegistration").mockResolvedValue(undefined);
  window.__dcInstallEvt = installOffer("accepted");
  const english = { lang: "en", isAr: false } as PortalContextValue;
  await render(
    <Router hook={memoryLocation({ path: "/portal" }).hook}>
      <PortalContext value={english}>
        <PortalGround lang="en">
          <HomeExtras isAr={false} areAlertsOpen={false} onHeight={() => {}} />
        </PortalGround>
      </PortalContext>
    </Router>,
  );
  const invitation = page.getByText("Install the clinic app on your phone");
  await vi.advanceTimersByTimeAsync(1400);
  await expect.element(invitation).toBeVisible();

  workerReady();
  // A real frame gives the resolved promise time to reach the component before the faked clock
  // moves on.
  await new Promise(requestAnimationFrame);
  await vi.advanceTimersByTimeAsync(900);
  await expect.element(page.getByText("Notifications from this clinic")).toBeVisible();
  await expect.element(invitation).not.toBeInTheDocument();

  await page.getByRole("button", { name: "Not now" }).click();
  await expect.element(page.getByRole("button", { name: "Not now" })).not.toBeInTheDocument();
  // The invitation doesn't return at once after the answer, so the clock has to move first.
  await vi.advanceTimersByTimeAsync(4000);
  await expect.element(invitation).toBeVisible();

  showNewPages("/assets/build-2.json");
  await expect.element(invitation).not.toBeInTheDocument();
  await page.getByRole("button", { name: "Dismiss" }).click();
  await expect.element(invitation).toBeVisible();
});
