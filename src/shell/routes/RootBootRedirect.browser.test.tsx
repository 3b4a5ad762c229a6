/*
 * Sets a real address in the test page, renders the root page inside the router bridge, and checks
 * where the address ends up and whether a window was opened.
 */
import { afterEach, expect, it, vi } from "vitest";
import { render } from "vitest-browser-react";
import { RootBootRedirect } from "./RootBootRedirect.tsx";
import { WEB_ORIGIN } from "./routes.ts";
import { ShellRouterBridge } from "./ShellRouterBridge.tsx";

const testPage = window.location.href;
afterEach(() => history.replaceState(null, "", testPage));

it.each([
  { opened: "/", lands: "/go" },
  { opened: "/?utm=1", lands: "/go" },
  { opened: "/#top", lands: "/go" },
  { opened: "/app/profiles/p1", lands: "/app/profiles?id=p1" },
  { opened: "/app/reservations?date=2025-01-02#r", lands: "/app/reservations?date=2025-01-02#r" },
  { opened: "/blog/post?a=1#b", lands: "/go", outside: `${WEB_ORIGIN}/blog/post?a=1#b` },
])("a launch at $opened lands on $lands", async ({ opened, lands, outside }) => {
  const open = vi.spyOn(window, "open").mockReturnValue({ opener: null } as Window);
  history.replaceState(null, "", opened);
  // The same length afterwards proves that the redirect replaced the entry, so Back doesn't lead
  // to the root page.
  const entries = history.length;
  await render(
    <ShellRouterBridge>
      <RootBootRedirect />
    </ShellRouterBridge>,
  );
  const { pathname, search, hash } = window.location;
  expect(pathname + search + hash).toBe(lands);
  expect(history.length).toBe(entries);
  expect(open.mock.calls.map(([url]) => url)).toEqual(outside ? [outside] : []);
  open.mockRestore();
});

it("a link to the root page is followed even while the root page still shows", async () => {
  history.replaceState(null, "", "/");
  await render(
    <ShellRouterBridge>
      <RootBootRedirect />
    </ShellRouterBridge>,
  );
  // wouter announces `pushState` as an event on `window`. The effect doesn't run again for it, so
  // the page's own listener has to leave for `/go`.
  history.pushState(null, "", "/?utm=1");
  expect(window.location.pathname).toBe("/go");
});
