/*
 * Renders the bridge in a real browser around a small screen with two links and checks where each
 * navigation ends: in the router's history or in a spied `window.open`. `Screen` hands its router
 * to the tests through a shared variable, so a test has to render before it calls `router`.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { render } from "vitest-browser-react";
import { Link, Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { type ShellRouter, useShellRouter } from "./router.ts";
import { WEB_ORIGIN } from "./routes.ts";
import { ShellRouterBridge } from "./ShellRouterBridge.tsx";

const open = vi.spyOn(window, "open");
beforeEach(() => void open.mockReturnValue({ opener: null } as Window));
afterEach(() => void open.mockReset());

let router: ShellRouter;
function Screen() {
  router = useShellRouter();
  return (
    <>
      <Link href="/app/profiles/p1">Chart</Link>
      <Link href="/privacy">Privacy</Link>
    </>
  );
}

async function openApp() {
  // With `record` a push adds an entry to `history` and a replace overwrites the last one, so
  // tests can compare the whole list.
  const location = memoryLocation({ path: "/login", record: true });
  const screen = await render(
    <Router hook={location.hook}>
      <ShellRouterBridge>
        <Screen />
      </ShellRouterBridge>
    </Router>,
  );
  return { screen, history: location.history };
}

it("opens a path of the web site outside, and the app stays on its page", async () => {
  const { history } = await openApp();
  router.push("/privacy");
  router.replace("/terms#agreement");
  expect(open.mock.calls.map(([url]) => url)).toEqual([
    `${WEB_ORIGIN}/privacy`,
    `${WEB_ORIGIN}/terms#agreement`,
  ]);
  expect(history).toEqual(["/login"]);
});

it("rewrites the path of a patient's chart, and keeps full addresses unchanged", async () => {
  const { history } = await openApp();
  router.push("/app/profiles/p1?tab=2");
  // `p1` leaves the path and is set after the existing parameters, so `id` comes behind `tab=2`.
  expect(history).toEqual(["/login", "/app/profiles?tab=2&id=p1"]);
  router.replace("/app/reservations");
  expect(history).toEqual(["/login", "/app/reservations"]);
  router.push("https://clinic.example/");
  // The memory location takes any string without throwing, so the bridge never reaches its
  // fallback that opens the address outside.
  expect(history.at(-1)).toBe("https://clinic.example/");
  expect(open).not.toHaveBeenCalled();
});

it("applies the same rules to links", async () => {
  const { screen, history } = await openApp();
  const privacy = screen.getByText("Privacy");
  await expect.element(privacy).toHaveAttribute("href", `${WEB_ORIGIN}/privacy`);
  await privacy.click();
  expect(open).toHaveBeenCalledWith(`${WEB_ORIGIN}/privacy`, "_blank");
  await screen.getByText("Chart").click();
  expect(history).toEqual(["/login", "/app/profiles?id=p1"]);
});

it("opens a full address of another site outside, since the browser's history cannot hold it", async () => {
  // No memory location here: wouter falls back to the browser's history, whose `pushState` throws
  // for another origin.
  await render(
    <ShellRouterBridge>
      <Screen />
    </ShellRouterBridge>,
  );
  router.push("https://clinic.example/");
  expect(open).toHaveBeenCalledWith("https://clinic.example/", "_blank");
});
