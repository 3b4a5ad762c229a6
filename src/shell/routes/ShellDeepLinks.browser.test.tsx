/*
 * Follows a Google sign-in from the address that the phone or desktop host hands over to the page
 * that opens in the end, and the countdown that fails a sign-in nobody finished. `openLogin`
 * renders the navigation and the deep links over a wouter location in memory, and its `history`
 * shows the pages visited. The backend client is mocked, so each test decides how the code
 * exchange and the reading of the role turn out.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { render } from "vitest-browser-react";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { navigateAuthLost } from "../../data/requests/session-hooks.ts";
import {
  GOOGLE_NATIVE_REDIRECT,
  GOOGLE_NEXT_COOKIE,
  isGooglePending,
  markGooglePending,
  setGoogleNativeFailureListener,
} from "../auth/google-return.ts";
import type { AppEvents } from "../bridges/phone-runtime.ts";
import { ShellDeepLinks } from "./ShellDeepLinks.tsx";
import { ShellNavigation } from "./ShellNavigation.ts";

/**
 * `vi.mock` is moved above the imports, so the object that its factory uses must be created up
 * there too.
 */
const client = vi.hoisted(() => ({ exchangeCode: vi.fn(), readEffectiveProfile: vi.fn() }));
vi.mock("../../data/requests/hosted-client.ts", () => ({ getBackendClient: () => client }));

const root = document.documentElement;
const failed = vi.fn();

beforeEach(() => {
  client.exchangeCode.mockResolvedValue({ data: {}, error: null });
  client.readEffectiveProfile.mockResolvedValue({ data: { id: "1", role: "receptionist" }, error: null });
  setGoogleNativeFailureListener(failed);
});

afterEach(() => {
  vi.useRealTimers();
  // This also drops the answers of `client`, which is why `beforeEach` gives them anew.
  vi.resetAllMocks();
  // The pending mark outlives the rendered page; left on, it could start a countdown in the next
  // test.
  markGooglePending(false);
  delete window.TavrinPhone;
  delete root.dataset.shell;
});

async function openLogin() {
  // With `record`, a push appends to `history` and a replace overwrites its last entry. A result
  // of `[lands]` without `/login` thus means that Back can't return to the sign-in page.
  const { hook, history } = memoryLocation({ path: "/login", record: true });
  const { unmount } = await render(
    <Router hook={hook}>
      <ShellNavigation />
      <ShellDeepLinks />
    </Router>,
  );
  return { history, unmount };
}

/** The phone app around the page; `tell` raises one of its events. */
function insidePhone() {
  const listeners: { [Name in keyof AppEvents]?: (event: AppEvents[Name]) => void } = {};
  const close = vi.fn(async () => {});
  window.TavrinPhone = {
    isNative: () => true,
    plugins: {
      appEvents: {
        on(name, listener) {
          Object.assign(listeners, { [name]: listener });
          return () => delete listeners[name];
        },
      },
      inAppBrowser: { open: async () => {}, close },
    },
  };
  // The page subscribes as it renders, so `insidePhone` has to come before `openLogin`: an event
  // without a listener is dropped silently.
  const tell = <Name extends keyof AppEvents>(name: Name, event: AppEvents[Name]) => listeners[name]?.(event);
  return { tell, close };
}

it("lets the request functions open pages inside the app", async () => {
  const { history } = await openLogin();
  navigateAuthLost("/app/profiles/p1");
  // `ShellNavigation` carries the request to the router: a push, with the profile's id moved from
  // the path to the query.
  expect(history).toEqual(["/login", "/app/profiles?id=p1"]);
});

describe("a Google sign-in that returns to the phone app", () => {
  const returnTo = (query: string) => ({ url: `${GOOGLE_NATIVE_REDIRECT}${query}` });

  // Without a usable target the receptionist's start page opens. `//elsewhere.example` begins with
  // a slash but names another host, so it counts as no target.
  it.each([
    { next: null, lands: "/app/reservations" },
    { next: "/app/profiles/p1?tab=2", lands: "/app/profiles?tab=2&id=p1" },
    { next: "//elsewhere.example", lands: "/app/reservations" },
  ])("opens $lands when it was to lead to $next", async ({ next, lands }) => {
    // biome-ignore lint/suspicious/noDocumentCookie: as the sign-in page writes it
    if (next) document.cookie = `${GOOGLE_NEXT_COOKIE}=${encodeURIComponent(next)}; path=/`;
    const { tell, close } = insidePhone();
    const { history } = await openLogin();
    markGooglePending(true);
    tell("openedByUrl", returnTo("?code=c1#x"));
    await vi.waitFor(() => expect(history).toEqual([lands]));
    expect(client.exchangeCode).toHaveBeenCalledWith("c1");
    expect(close).toHaveBeenCalledOnce();
    expect(isGooglePending()).toBe(false);
    expect(document.cookie).not.toContain(GOOGLE_NEXT_COOKIE);
    expect(failed).not.toHaveBeenCalled();
  });

  it("opens the staff home when the role cannot be read", async () => {
    client.readEffectiveProfile.mockResolvedValue({ data: null, error: { status: 500 } });
    const { tell } = insidePhone();
    const { history } = await openLogin();
    tell("openedByUrl", returnTo("?code=c1"));
    // The exchange itself has succeeded, so an unknown role costs only the role's own start page.
    await vi.waitFor(() => expect(history).toEqual(["/app"]));
  });

  it("tells the sign-in page about a missing code and a refused one", async () => {
    client.exchangeCode.mockResolvedValue({ data: null, error: { status: 400, code: "invalid_code" } });
    const { tell } = insidePhone();
    const { history } = await openLogin();
    tell("openedByUrl", returnTo("?error=access_denied"));
    await vi.waitFor(() => expect(failed).toHaveBeenCalledTimes(1));
    tell("openedByUrl", returnTo("?code=c1"));
    await vi.waitFor(() => expect(failed).toHaveBeenCalledTimes(2));
    expect(history).toEqual(["/login"]);
  });

  it("is finished once when the phone delivers its address twice", async () => {
    const { tell } = insidePhone();
    const { history } = await openLogin();
    tell("openedByUrl", returnTo("?code=c1"));
    // This call comes while the exchange of the first is still unfinished, so a repeat must be
    // recognized before any answer is there.
    tell("openedByUrl", returnTo("?code=c1"));
    await vi.waitFor(() => expect(history).toEqual(["/app/reservations"]));
    expect(client.exchangeCode).toHaveBeenCalledOnce();
  });

  it("ignores the addresses of the web site", async () => {
    const { tell, close } = insidePhone();
    await openLogin();
    // The address carries a code, but only one that begins with `GOOGLE_NATIVE_REDIRECT` counts as
    // a return.
    tell("openedByUrl", { url: "https://tavrin.example/auth/callback?code=c1" });
    expect(close).not.toHaveBeenCalled();
    expect(client.exchangeCode).not.toHaveBeenCalled();
  });
});

describe("a Google sign-in that was abandoned", () => {
  it("fails once, 2.5 seconds after the phone app came back to the front for the last time", async () => {
    const { tell } = insidePhone();
    await openLogin();
    vi.useFakeTimers();
    tell("stateChange", { active: true });
    vi.advanceTimersByTime(10_000);
    expect(failed).not.toHaveBeenCalled();

    markGooglePending(true);
    tell("stateChange", { active: true });
    vi.advanceTimersByTime(2000);
    // The first countdown has 500 ms left when the app goes to the back. Were it not canceled, it
    // would fire within the 2499 ms below. The new one starts from zero and ends after 2499 + 1.
    tell("stateChange", { active: false });
    tell("stateChange", { active: true });
    vi.advanceTimersByTime(2499);
    expect(failed).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(failed).toHaveBeenCalledOnce();
    expect(isGooglePending()).toBe(false);
    vi.advanceTimersByTime(10_000);
    expect(failed).toHaveBeenCalledOnce();
  });

  it("doesn't fail when the return arrives in time, and neither does the next sign-in", async () => {
    const { tell } = insidePhone();
    await openLogin();
    vi.useFakeTimers();
    markGooglePending(true);
    tell("stateChange", { active: true });
    vi.advanceTimersByTime(2400);
    tell("openedByUrl", { url: `${GOOGLE_NATIVE_REDIRECT}?code=c1` });
    // The next sign-in begins 100 ms before the first countdown would end. If the return hadn't
    // stopped that countdown, it would fail this sign-in.
    markGooglePending(true);
    vi.advanceTimersByTime(10_000);
    expect(failed).not.toHaveBeenCalled();
  });
});

describe("in the desktop app", () => {
  it("finishes a sign-in once when the host delivers its address twice", async () => {
    root.dataset.shell = "desktop";
    const { history, unmount } = await openLogin();
    window.__tavrinDesktopDeepLink?.(`${GOOGLE_NATIVE_REDIRECT}?code=d1`);
    window.__tavrinDesktopDeepLink?.(`${GOOGLE_NATIVE_REDIRECT}?code=d1`);
    await vi.waitFor(() => expect(history).toEqual(["/app/reservations"]));
    expect(client.exchangeCode).toHaveBeenCalledOnce();
    // A repeat is told by what it carries, so a new code is exchanged even after an earlier
    // sign-in was finished.
    window.__tavrinDesktopDeepLink?.(`${GOOGLE_NATIVE_REDIRECT}?code=d2`);
    expect(client.exchangeCode).toHaveBeenCalledTimes(2);
    await unmount();
    expect(window.__tavrinDesktopDeepLink).toBeUndefined();
  });

  it("waits for the return from the moment the window gets the focus", async () => {
    root.dataset.shell = "desktop";
    await openLogin();
    vi.useFakeTimers();
    markGooglePending(true);
    // Here the window's focus starts the same 2.5 seconds that `stateChange` starts on the phone.
    window.dispatchEvent(new Event("focus"));
    vi.advanceTimersByTime(2500);
    expect(failed).toHaveBeenCalledOnce();
  });
});
