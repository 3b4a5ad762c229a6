/*
 * Checks which way an address leaves the page in a browser, the desktop shell and the phone shell,
 * and that failing plugins don't disturb the page. A listener for `navigate` events cancels
 * navigations and records their targets, so the real `location.assign` can run. Tests of a shell
 * set `window.TavrinPhone` or `data-shell`, and the cleanup removes both.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { PhonePlugins } from "./phone-runtime.ts";
import {
  closeExternalBrowser,
  hapticTap,
  initNativeShell,
  nativeShellPlugins,
  openExternalUrl,
} from "./phone-shell.ts";

const root = document.documentElement;
const left: string[] = [];

/** Stops the test's page from leaving, and records where it would have gone. */
const stay = (event: NavigateEvent) => {
  // The event gives the full address, so `/privacy` is recorded with the page's origin before it.
  left.push(event.destination.url);
  event.preventDefault();
};

function insidePhone(plugins: PhonePlugins) {
  window.TavrinPhone = { isNative: () => true, plugins };
}

beforeEach(() => {
  left.length = 0;
  window.navigation.addEventListener("navigate", stay);
});

afterEach(() => {
  window.navigation.removeEventListener("navigate", stay);
  vi.restoreAllMocks();
  delete window.TavrinPhone;
  delete root.dataset.shell;
});

describe("openExternalUrl in a browser", () => {
  it("opens a new tab that has no access to this one", () => {
    // The opener starts as this window, so null at the end proves that the code cleared it.
    const tab = { opener: window };
    const open = vi.spyOn(window, "open").mockReturnValue(tab as unknown as Window);
    expect(openExternalUrl("https://clinic.example/")).toBe("new-tab");
    expect(open).toHaveBeenCalledWith("https://clinic.example/", "_blank");
    expect(tab.opener).toBeNull();
  });

  it("uses the same tab when the browser refuses a new one", () => {
    vi.spyOn(window, "open").mockReturnValue(null);
    expect(openExternalUrl("/privacy")).toBe("same-tab");
    expect(left).toEqual([`${location.origin}/privacy`]);
  });

  it("opens a telephone number without an empty tab", () => {
    const open = vi.spyOn(window, "open");
    expect(openExternalUrl("tel:+9647701234567")).toBe("same-tab");
    expect(open).not.toHaveBeenCalled();
  });

  // An address without a scheme fails to parse, as it gets a base only when it starts with a
  // slash. The mixed-case one parses as `javascript:`, because the URL parser drops the leading
  // space and the tab and ignores case, and that scheme isn't on the list.
  it.each([
    "",
    null,
    undefined,
    "javascript:alert(1)",
    " JaVa\tScript:alert(1)",
    "data:text/html,<script>alert(1)</script>",
    "file:///etc/passwd",
    "clinic.example",
  ])("opens nothing for %j", (address) => {
    const open = vi.spyOn(window, "open");
    expect(openExternalUrl(address)).toBe("none");
    expect(open).not.toHaveBeenCalled();
    expect(left).toEqual([]);
  });
});

describe("openExternalUrl in the shells", () => {
  it("navigates the window of the desktop app", () => {
    root.dataset.shell = "desktop";
    expect(openExternalUrl("https://clinic.example/")).toBe("desktop");
    expect(left).toEqual(["https://clinic.example/"]);
  });

  it("opens a browser over the phone app, or leaves the app when that fails", async () => {
    // The first call works, the second rejects. Both report `phone-plugin`, since the function
    // returns before the promise settles; the fallback navigation follows later, hence the wait.
    const open = vi.fn().mockResolvedValueOnce(undefined).mockRejectedValueOnce(new Error("no browser"));
    insidePhone({ inAppBrowser: { open, close: async () => {} } });
    expect(openExternalUrl("https://clinic.example/")).toBe("phone-plugin");
    expect(open).toHaveBeenCalledWith({ url: "https://clinic.example/" });
    expect(openExternalUrl("https://clinic.example/2")).toBe("phone-plugin");
    await vi.waitFor(() => expect(left).toEqual(["https://clinic.example/2"]));
    openExternalUrl("/terms#agreement");
    expect(open).toHaveBeenLastCalledWith({ url: `${location.origin}/terms#agreement` });
  });

  it("leaves the phone app when it has no browser plugin", () => {
    insidePhone({});
    expect(openExternalUrl("https://clinic.example/")).toBe("phone-intent");
    expect(left).toEqual(["https://clinic.example/"]);
  });
});

it("calls plugins only inside the phone app, and ignores their failures", () => {
  // Throws at once, while `close` below rejects its promise: `attempt` has to catch both kinds of
  // failure.
  const impact = vi.fn(() => {
    throw new Error("no motor");
  });
  const close = vi.fn(async () => {
    throw new Error("nothing open");
  });
  const plugins = { haptics: { impact }, inAppBrowser: { open: async () => {}, close } };

  window.TavrinPhone = { isNative: () => false, plugins };
  hapticTap();
  closeExternalBrowser();
  expect(nativeShellPlugins()).toBeNull();
  expect(impact).not.toHaveBeenCalled();
  expect(close).not.toHaveBeenCalled();

  insidePhone(plugins);
  hapticTap();
  closeExternalBrowser();
  expect(impact).toHaveBeenCalledWith({ style: "light" });
  expect(close).toHaveBeenCalledOnce();
});

// Keep this the only start in the file: `hasStarted` stays true for the module, so a later call
// would return at once.
it("starts in an app that lacks every plugin", () => {
  insidePhone({});
  expect(initNativeShell).not.toThrow();
  expect(hapticTap).not.toThrow();
});
