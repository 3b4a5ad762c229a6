import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { installPushService } from "../../../doubles/push-service.ts";
import { observeBottomChrome } from "../boot/bottom-chrome.ts";
import type { Surface } from "../boot/language.ts";
import { PushPermissionPrompt } from "./PushPermissionPrompt.tsx";
import { browser } from "./push-browser-fixture.ts";
import {
  type PushPromptDecision,
  readPushPromptDecision,
  recordPushPromptDecision,
} from "./push-decision.ts";
import { stubPlatform } from "./push-fixture.ts";
import { writePushNote } from "./push-owner.ts";
import { pushPromptCopy } from "./push-prompt-copy.ts";
import { enableWebPush } from "./web-push.ts";

vi.mock(import("../../data/settings.ts"), async (original) => ({
  ...(await original()),
  WEB_PUSH_KEY: "AQID-_8",
}));

/**
 * Shared by all tests, hence the reset after each. Otherwise the exact lists of calls below would
 * contain those of earlier tests.
 */
const onOpenChange = vi.fn();

beforeEach(async () => {
  await browser.enter();
  localStorage.setItem("pp.session", "patient");
  stubPlatform();
  // Only these two are faked. `requestAnimationFrame` has to stay real, because `pass` waits for a
  // frame before it moves the clock.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});
afterEach(() => {
  browser.leave();
  onOpenChange.mockReset();
});

/**
 * Renders the prompt at a path and returns the means to drive it. `prompt` searches the container
 * anew at each call, since the element comes and goes. `press` does nothing if the button isn't
 * there, so tests wait for the state first.
 */
async function open(path: string, surface: Surface = "staff") {
  const { hook, navigate } = memoryLocation({ path });
  const strings = pushPromptCopy(false, surface);
  const screen = await render(
    <Router hook={hook}>
      <PushPermissionPrompt surface={surface} strings={strings} onOpenChange={onOpenChange} />
    </Router>,
  );
  const prompt = () => screen.container.querySelector<HTMLElement>("[data-push-prompt]");
  const press = async (button: string) =>
    prompt()?.querySelector<HTMLButtonElement>(`[data-push-prompt-btn="${button}"]`)?.click();
  const pass = async (milliseconds: number) => {
    await new Promise(requestAnimationFrame); // by then it knows the browser's state
    await vi.advanceTimersByTimeAsync(milliseconds);
  };
  return { ...screen, navigate, prompt, press, pass, state: () => prompt()?.dataset.pushPromptState };
}

// 899 ms leave no prompt and no decision, and 1 ms more opens it. “shown” is recorded on opening,
// before any answer, so somebody who reloads without answering isn't asked again.
test("the prompt opens once on a device, also after a reload", async () => {
  const first = await open("/app");
  await first.pass(899);
  expect(first.prompt()).toBeNull();
  expect(readPushPromptDecision()).toBeNull();
  await first.pass(1);
  await expect.poll(first.state).toBe("ask");
  expect(readPushPromptDecision()).toBe("shown");
  expect(onOpenChange.mock.calls).toEqual([[true]]);
  await first.unmount();
  // Taking the prompt off the page while it is open must report the closing too, or whoever
  // listens would go on believing that it is there.
  expect(onOpenChange.mock.calls).toEqual([[true], [false]]);

  const afterReload = await open("/app");
  await afterReload.pass(5000);
  expect(afterReload.prompt()).toBeNull();
});

// Each row spoils one step of turning push on. Only closing the browser's question counts as
// “dismissed”. A refused permission, push service or platform leaves “asked”, though each shows a
// state of its own.
test.each<[string, state: string, decision: PushPromptDecision, text: string, prepare: () => void]>([
  ["all is well", "confirmed", "allowed", "Turned on ✓", () => {}],
  [
    "the question is closed",
    "dismissed",
    "dismissed",
    "whenever you like",
    () => (browser.choose = async () => "default"),
  ],
  [
    "the permission is refused",
    "denied",
    "asked",
    "Your browser refused",
    () => (browser.choose = async () => "denied"),
  ],
  [
    "the push service refuses",
    "refused",
    "asked",
    "notification service",
    () => installPushService({ fails: "no" }),
  ],
  [
    "the platform refuses",
    "error",
    "asked",
    "could not be saved",
    () => stubPlatform(() => new Response(null, { status: 500 })),
  ],
])("after the choice the prompt tells the result when %s", async (_case, state, decision, text, prepare) => {
  // Runs after the common setup and before the prompt appears, so its replacement is in place when
  // “allow” is pressed.
  prepare();
  const { pass, press, prompt, state: shown } = await open("/app/chats");
  await pass(900);
  await expect.poll(shown).toBe("ask");
  await press("allow");
  await expect.poll(shown).toBe(state);
  expect(prompt()?.textContent).toContain(text);
  expect(readPushPromptDecision()).toBe(decision);
  // Lets a frame and all timers due by now pass: the result must stay up and not vanish as soon as
  // push is on.
  await pass(0);
  expect(shown()).toBe(state);
  // Only the dismissed state goes away on its own, after 4000 ms. The others are closed with their
  // button.
  await (state === "dismissed" ? pass(4000) : press("done"));
  await expect.poll(prompt).toBeNull();
});

test("after “not now” the prompt says where to find it later, and closes by itself", async () => {
  const { pass, press, prompt, state } = await open("/portal", "portal");
  await pass(900);
  await expect.poll(state).toBe("ask");
  await press("not-now");
  await expect.poll(state).toBe("dismissed");
  expect(readPushPromptDecision()).toBe("dismissed");
  // “Not now” must not lead to the browser's own question, so the permission is still undecided
  // and can be asked for later.
  expect(browser.permission).toBe("default");
  await pass(3999);
  expect(prompt()?.textContent).toContain("Alerts tab");
  await pass(1);
  await expect.poll(prompt).toBeNull();
});

test("the prompt closes when the settings card turns web push on", async () => {
  const { pass, prompt, state } = await open("/app/settings");
  await pass(900);
  await expect.poll(state).toBe("ask");
  // Called directly, past the prompt's own button, so the prompt has to learn of it from outside.
  await enableWebPush("staff");
  await expect.poll(prompt).toBeNull();
});

// The second column is the decision expected afterwards. Somebody already subscribed gets
// “allowed” and somebody who refused gets “asked”, without having seen the prompt. Signed out,
// nothing is recorded, so the prompt can still come after a sign-in.
test.each<[string, PushPromptDecision | null, () => unknown]>([
  ["has decided", "dismissed", () => recordPushPromptDecision("dismissed")],
  [
    "is subscribed already",
    "allowed",
    () => {
      // The note names the surface that the subscription belongs to, here the same one on which
      // the prompt is then opened.
      writePushNote({ surface: "portal" });
      return browser.pushManager.subscribe({ applicationServerKey: new Uint8Array([1, 2, 3, 251, 255]) });
    },
  ],
  ["has refused notifications", "asked", () => (browser.permission = "denied")],
  ["is signed out", null, () => localStorage.removeItem("pp.session")],
])("the prompt doesn't open for somebody who %s", async (_case, decision, prepare) => {
  await prepare();
  const { pass, prompt } = await open("/portal", "portal");
  await expect.poll(readPushPromptDecision).toBe(decision);
  await pass(5000);
  expect(prompt()).toBeNull();
});

test("the prompt opens only on pages of its surface, and closes when they are left", async () => {
  const { navigate, pass, prompt, state } = await open("/login");
  await pass(5000);
  expect(prompt()).toBeNull();
  navigate("/app");
  // 500 ms are too few to open it. Leaving now must end the wait: 5000 ms later nothing has been
  // recorded, so the one chance to ask isn't used up.
  await pass(500);
  navigate("/login");
  await pass(5000);
  expect(readPushPromptDecision()).toBeNull();

  navigate("/app/reservations");
  await pass(900);
  await expect.poll(state).toBe("ask");
  // Moving between two pages of the same surface keeps the open prompt. Only a path outside it
  // closes it.
  navigate("/app/chats");
  await pass(0);
  expect(state()).toBe("ask");
  navigate("/go");
  await expect.poll(prompt).toBeNull();

  // A path that begins with `/portal` isn't enough: on this one the prompt stays away even for the
  // portal.
  const portal = await open("/portal/find", "portal");
  await portal.pass(5000);
  expect(portal.prompt()).toBeNull();
});

test("the prompt stands above the bottom navigation, and screens are told that it covers the edge", async () => {
  const changed = vi.fn();
  const stop = observeBottomChrome(changed);
  // One pixel below the width at which the layout changes. At 899 the prompt keeps 84px from the
  // bottom, at 900 only 16px.
  await page.viewport(899, 700);
  const { pass, prompt, state } = await open("/app");
  await pass(900);
  await expect.poll(state).toBe("ask");
  const bottom = () => getComputedStyle(prompt() as HTMLElement).bottom;
  expect(bottom()).toBe("84px");
  await expect.poll(() => changed.mock.calls.length).toBeGreaterThan(0);
  await page.viewport(900, 700);
  await expect.poll(bottom).toBe("16px");
  stop();
});
