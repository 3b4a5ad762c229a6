/*
 * Tests the card and its hook in a real browser, with made-up install offers in place of the
 * browser's own. An offer reaches the card in two ways: it waits in `window.__dcInstallEvt` before
 * the card renders, or it is dispatched on the window while the card is open. That slot and
 * `localStorage` outlive a card, so they are reset between tests.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render, renderHook } from "vitest-browser-react";
import { InstallCard } from "./InstallCard.tsx";
import type { InstallOffer } from "./install-offer.ts";
import { useInstallPrompt } from "./install-prompt.ts";

beforeEach(() => {
  document.documentElement.lang = "en";
  // the previous test's card has put its offer back
  window.__dcInstallEvt = null;
});

afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

/** The browser's offer, and what the person answers in its prompt. */
function offer(answer: "accepted" | "dismissed" | Error): InstallOffer {
  // It must be cancelable, or `defaultPrevented` would stay false even after a listener had called
  // `preventDefault`.
  const event = new Event("beforeinstallprompt", { cancelable: true });
  const prompt = vi.fn(async () => {
    if (answer instanceof Error) throw answer;
  });
  // A real event with the two extra members can be dispatched as well as put into the slot.
  return Object.assign(event, { prompt, userChoice: Promise.resolve({ outcome: answer }) }) as InstallOffer;
}

const button = page.getByRole("button", { name: "Install the app" });
const status = page.getByRole("status");

// A prompt that throws ends as neither "accepted" nor "dismissed", so the card falls back to the
// hint about the menu.
test.each([
  ["accepted", "It is installed."],
  ["dismissed", "The app wasn’t installed. You can install it any time from the browser’s menu."],
  [new Error("no gesture"), "Open the browser’s menu and choose “Install app” or “Add to Home screen”."],
] as const)("an offer that came before the card opened is used once: %s", async (answer, says) => {
  window.__dcInstallEvt = offer(answer);
  const { prompt } = window.__dcInstallEvt;
  await render(<InstallCard />);
  expect(window.__dcInstallEvt).toBeNull();
  await button.click();
  await expect.element(status).toHaveTextContent(says);
  await expect.element(button).not.toBeInTheDocument();
  expect(prompt).toHaveBeenCalledOnce();
});

test("an unused offer is still there when the card is opened again", async () => {
  const first = await render(<InstallCard />);
  await expect.element(status).toHaveTextContent(/^Open the browser’s menu/);
  const event = offer("accepted");
  window.dispatchEvent(event);
  expect(event.defaultPrevented).toBe(true);
  await expect.element(button).toBeVisible();
  await first.unmount();
  // No new event is sent to the second card, so its button can only come from the offer that the
  // first one left behind.
  await render(<InstallCard />);
  await expect.element(button).toBeVisible();
});

test("an installation is remembered, until the browser offers it again", async () => {
  window.__dcInstallEvt = offer("accepted");
  const first = await render(<InstallCard />);
  window.dispatchEvent(new Event("appinstalled"));
  await expect.element(status).toHaveTextContent("It is installed.");
  expect(localStorage.getItem("dc_installed")).toBe("1");
  await first.unmount();
  await render(<InstallCard />);
  await expect.element(status).toHaveTextContent("It is installed.");
  // A new offer outweighs the remembered installation: `installed && !canPrompt` turns false, and
  // the button returns.
  window.dispatchEvent(offer("accepted"));
  await expect.element(button).toBeVisible();
});

// A Macintosh with touch counts as a tablet, one without as a computer. Touch alone doesn't make
// an Android phone an Apple one.
test.each([
  ["Mozilla/5.0 (iPhone; CPU iPhone OS 18_1 like Mac OS X)", false, true],
  ["Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)", true, true],
  ["Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)", false, false],
  ["Mozilla/5.0 (Linux; Android 15)", true, false],
])("%s with touch %s is an Apple phone or tablet: %s", async (userAgent, hasTouch, isApple) => {
  vi.spyOn(navigator, "userAgent", "get").mockReturnValue(userAgent);
  if (hasTouch) Object.assign(document, { ontouchend: null });
  await render(<InstallCard />);
  await expect
    .element(status)
    .toHaveTextContent(isApple ? /^Tap the browser’s Share/ : /^Open the browser’s/);
  Reflect.deleteProperty(document, "ontouchend");
});

test("a page that runs as an installed app offers no installation", async () => {
  const { matchMedia } = window;
  // Only the standalone query is changed: "all" matches everywhere, and the answer is still a real
  // MediaQueryList. The original function is taken before the spy is set, which would otherwise
  // call itself.
  vi.spyOn(window, "matchMedia").mockImplementation((query) =>
    query === "(display-mode: standalone)" ? matchMedia("all") : matchMedia(query),
  );
  const { result } = await renderHook(useInstallPrompt);
  expect(result.current).toMatchObject({ standalone: true, installed: true, canPrompt: false });
  expect(await result.current.promptInstall()).toBe("unavailable");
});
