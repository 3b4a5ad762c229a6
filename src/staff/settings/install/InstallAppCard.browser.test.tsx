/*
 * Checks the install card in a real browser with made-up install offers, user agents and app
 * shells. An offer reaches the card in two ways: left on `window` before the card opens, or sent
 * as an event while it is open. The tests mostly read the outcome from `data-install-state`.
 * Offers, storage and the shell mark outlive a single render, so they are reset around each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { renderHook } from "vitest-browser-react";
import { forgetInstallation, installOffer as offer } from "../../../shell/boot/install-offer-fixture.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { InstallAppCard } from "./InstallAppCard.tsx";
import { useInstallPrompt } from "./use-install-prompt.ts";

beforeEach(forgetInstallation);

afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
  delete document.documentElement.dataset.shell;
});

const open = () => renderStaff(<InstallAppCard />);
const button = page.getByRole("button", { name: "Install" });
const state = () => document.querySelector<HTMLElement>("[data-install-state]")?.dataset.installState;

// A prompt that throws has to end like one that was closed: the button goes and the hint stays.
test.each([
  ["accepted", "installed", "Installed on this device ✓"],
  ["dismissed", "dismissed", /^Prompt closed/],
  [new Error("no gesture"), "dismissed", /^Prompt closed/],
] as const)("an offer that came before the card opened is used once: %s", async (answer, leadsTo, says) => {
  window.__dcInstallEvt = offer(answer);
  const { prompt } = window.__dcInstallEvt;
  await open();
  // The card takes the offer off `window` when it opens, before anybody presses the button.
  expect(window.__dcInstallEvt).toBeNull();
  await button.click();
  const panel = page.getByText(says);
  await expect.element(panel).toHaveFocus();
  expect(state()).toBe(leadsTo);
  await expect.element(button).not.toBeInTheDocument();
  expect(prompt).toHaveBeenCalledOnce();
});

test("an unused offer is still there when the card is opened again", async () => {
  const first = await open();
  await expect.poll(state).toBe("menu");
  const event = offer("accepted");
  window.dispatchEvent(event);
  // Shows that the card's listener handled the event and held back the browser's own prompt.
  expect(event.defaultPrevented).toBe(true);
  await expect.element(button).toBeVisible();
  await first.unmount();
  // No second event is sent, so the offer has to survive the unmounting.
  await open();
  await expect.element(button).toBeVisible();
});

test("an installation is remembered, until the browser offers it again", async () => {
  window.__dcInstallEvt = offer("accepted");
  const first = await open();
  window.dispatchEvent(new Event("appinstalled"));
  await expect.poll(state).toBe("installed");
  expect(localStorage.getItem("dc_installed")).toBe("1");
  await first.unmount();
  await open();
  await expect.poll(state).toBe("installed");
  // A browser makes an offer only where the app isn't installed, so a new one outweighs the
  // remembered installation, whose entry is gone at the end.
  window.dispatchEvent(offer("dismissed"));
  await button.click();
  await expect.poll(state).toBe("dismissed");
  expect(localStorage.getItem("dc_installed")).toBeNull();
});

// Safari on an iPad can present itself as a Mac, and touch tells the two apart. Touch alone isn't
// enough, as the Android row shows.
test.each([
  ["Mozilla/5.0 (iPhone; CPU iPhone OS 18_1 like Mac OS X)", false, "ios"],
  ["Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)", true, "ios"],
  ["Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)", false, "menu"],
  ["Mozilla/5.0 (Linux; Android 15)", true, "menu"],
])("%s with touch %s gets the hint: %s", async (userAgent, hasTouch, hint) => {
  vi.spyOn(navigator, "userAgent", "get").mockReturnValue(userAgent);
  // The value is null, so what counts is that the property exists. It is deleted again below to
  // keep touch out of the next tests.
  if (hasTouch) Object.assign(document, { ontouchend: null });
  await open();
  expect(state()).toBe(hint);
  Reflect.deleteProperty(document, "ontouchend");
});

test.each(["phone", "desktop"])("the %s app is installed already, and leads to the others", async (shell) => {
  document.documentElement.dataset.shell = shell;
  window.__dcInstallEvt = offer("accepted");
  await open();
  // The shell decides, although an unused offer is waiting.
  expect(state()).toBe("installed");
  await expect.element(button).not.toBeInTheDocument();
  await expect
    .element(page.getByRole("link", { name: "All downloads — every device →" }))
    .toHaveAttribute("href", expect.stringMatching(/\/download$/));
});

test("a page that runs as an installed app offers no installation", async () => {
  // Taken before the spy is set. Calling `window.matchMedia` inside the mock would call the mock
  // itself without end.
  const { matchMedia } = window;
  // The query "all" matches on any screen, which makes the standalone query true and leaves others
  // as they are.
  vi.spyOn(window, "matchMedia").mockImplementation((query) =>
    query === "(display-mode: standalone)" ? matchMedia("all") : matchMedia(query),
  );
  await open();
  expect(state()).toBe("installed");
  const { result } = await renderHook(useInstallPrompt);
  expect(result.current).toMatchObject({ standalone: true, installed: true, canPrompt: false });
  // Without an offer the call resolves to a plain answer and doesn't throw.
  expect(await result.current.promptInstall()).toBe("unavailable");
});
