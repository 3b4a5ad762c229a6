/*
 * Renders the gate with links and a stand-alone input around it, and observes it from outside: the
 * addresses in `history`, the paths under which the inner screen rendered, and the data attributes
 * of the offline host. The connection is switched with `markReachable` and `markUnreachable`, and
 * the state of the screen's code comes in through a context. Together the tests cover the order of
 * decisions: first whether the address leads elsewhere, then whether the person may see it, then
 * whether it can be opened now.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { Link } from "wouter";
import { markReachable, markUnreachable } from "../../../data/offline/sync-status.ts";
import { type PageCode, PageCodeContext } from "../../../shell/routes/page-loader.ts";
import { onReloadScreen } from "../reads/use-read.ts";
import { type Given, renderStaff } from "../staff-fixture.tsx";
import { AllowedScreen } from "./AllowedScreen.tsx";
import { useLivePathname } from "./use-live-pathname.ts";

const RECEPTIONIST: Given["session"] = { role: "receptionist" };
/**
 * Filled while `Screen` renders, so even a mount that is replaced at once leaves its path here.
 */
const shownPaths: string[] = [];

function Screen() {
  shownPaths.push(useLivePathname());
  return <input aria-label="Note" />;
}

/** What the layout has around every screen. */
function Workspace({ code = "here" }: { code?: PageCode }) {
  const path = useLivePathname();
  return (
    <PageCodeContext value={code}>
      {["/app", "/app/chats", "/app/finance", "/app/analytics"].map((to) => (
        <Link key={to} href={to}>
          {to}
        </Link>
      ))}
      <AllowedScreen path={path}>
        <Screen />
      </AllowedScreen>
    </PageCodeContext>
  );
}

/**
 * `exact` is needed because "/app" is also part of the names of the other links.
 */
const goTo = (path: string) => page.getByRole("link", { name: path, exact: true }).click();
const note = page.getByLabelText("Note");
/**
 * Undefined when no element has the attribute, which is how the tests below tell that the host
 * shows no offline state.
 */
const route = () => document.querySelector("[data-offline-route]")?.getAttribute("data-offline-route");
const banner = () => document.querySelector("[data-offline-banner]")?.getAttribute("data-offline-banner");

beforeEach(() => {
  shownPaths.length = 0;
});
// The connection is held in a module and outlives a rendered tree, so a test that ends offline
// would pass that on to the next.
afterEach(markReachable);

test.each([
  ["with", markReachable],
  ["without", markUnreachable],
])(
  "%s a network, a receptionist who opens home gets the bookings of the same day, and home is never mounted",
  async (_, mark) => {
    mark();
    const { history } = await renderStaff(<Workspace />, {
      path: "/app?date=2025-01-02&offline=nowhere&q=%D9%86%D9%88%D8%B1",
      session: RECEPTIONIST,
    });
    await expect.element(note).toBeVisible();
    // One entry, because the address is replaced and not added to. `offline` is dropped even
    // though it led nowhere, and `q` keeps its encoding.
    expect(history).toEqual(["/app/reservations?date=2025-01-02&q=%D9%86%D9%88%D8%B1"]);
    expect(new Set(shownPaths)).toEqual(new Set(["/app/reservations"]));
  },
);

test("a refused screen is never mounted", async () => {
  const { history } = await renderStaff(<Workspace />, { path: "/app/analytics", session: RECEPTIONIST });
  await expect.element(page.getByText("You do not have permission for this screen.")).toBeVisible();
  expect(route()).toBe("forbidden");
  // Empty, not merely hidden: the children are not rendered at all when the path is refused.
  expect(shownPaths).toEqual([]);
  expect(history).toEqual(["/app/analytics"]);
});

// Null means that the target is ignored and the address stays as it was. "/apple" shares its first
// letters with "/app" but is not below it, and a browser reads "//other.example/app" as another
// host.
test.each([
  ["/app/profiles?id=7", "/app/profiles?id=7"],
  ["/app/chats?a=1&b=2#last", "/app/chats?a=1&b=2#last"],
  ["/app/nowhere", null],
  ["/apple", null],
  ["/login", null],
  ["//other.example/app", null],
  ["https://other.example/app", null],
])("the address may lead to another screen: %s", async (target, expected) => {
  const path = `/app?offline=${encodeURIComponent(target)}`;
  const { history } = await renderStaff(<Workspace />, { path });
  await expect.element(note).toBeVisible();
  expect(history).toEqual([expected ?? path]);
  // One path in all: where the address leads elsewhere, the first screen doesn't render before the
  // replacement.
  expect(new Set(shownPaths).size).toBe(1);
});

test("a screen that was opened without a network stays when it is back, and is read anew without losing what was typed", async () => {
  const read = vi.fn(async () => {});
  onReloadScreen(read);
  const { history } = await renderStaff(<Workspace />, { path: "/app/reservations" });
  markUnreachable();
  await goTo("/app/chats");
  // Both are read in the same attempt, so the wait ends when the banner and the route agree.
  await vi.waitFor(() => expect([banner(), route()]).toEqual(["1", "chats"]));
  await note.fill("Call Noor");
  markReachable();
  await expect.element(page.getByText("Back online — refresh to load the latest.")).toBeVisible();
  // Coming back online just offers the refresh. The read that was registered above waits for the
  // button.
  expect(read).not.toHaveBeenCalled();
  await page.getByRole("button", { name: "Refresh" }).click();
  await expect.poll(banner).toBeUndefined();
  expect(read).toHaveBeenCalledOnce();
  // The typed text lives in the input itself, so it would be lost if the refresh mounted the
  // screen again.
  await expect.element(note).toHaveValue("Call Noor");
  expect(history.at(-1)).toBe("/app/chats");
  await goTo("/app/analytics");
  await vi.waitFor(() => expect([banner(), route()]).toEqual([undefined, undefined]));
});

test("a screen that needs the server opens by itself as soon as it answers", async () => {
  // Held open to play a server that is still away. When it is released, the notifications request
  // marks the clinic as reachable.
  const server = Promise.withResolvers<void>();
  const getNotifications = async () => {
    await server.promise;
    markReachable();
    return [];
  };
  await renderStaff(<Workspace />, { path: "/app/finance", db: { getNotifications } });
  markUnreachable(); // the browser still has a network, so no event tells when the server is back
  await goTo("/app/analytics");
  await expect.element(page.getByText("This screen cannot be opened offline.")).toBeVisible();
  // The input was there on the finance screen, so this checks that it has gone.
  await expect.element(note).not.toBeInTheDocument();
  server.resolve();
  await expect.element(note).toBeVisible();
  expect(shownPaths.at(-1)).toBe("/app/analytics");
});

test("while a screen's code is missing, the workspace says so in its place", async () => {
  const { show } = await renderStaff(<Workspace code="coming" />, { path: "/app/analytics" });
  await expect.element(page.getByRole("status", { name: "Loading" })).toBeVisible();
  await show(<Workspace code="missing" />);
  await expect.element(page.getByText("This screen could not be loaded.")).toBeVisible();
  // Rejects a single `fetch`, so the press on Reload meets a clinic that doesn't answer and the
  // notice changes its text.
  vi.spyOn(window, "fetch").mockRejectedValueOnce(new TypeError("The clinic is being updated"));
  await page.getByRole("button", { name: "Reload" }).click();
  await expect.element(page.getByText("The clinic doesn’t answer right now.")).toBeVisible();
  await show(<Workspace />);
  await expect.element(note).toBeVisible();
  expect(banner()).toBeUndefined();
});

// `shown` is the path of the screen that the name stands for, or null if it is refused.
// `/app/comms?a=1` becomes `/app/chats` without its query, while the refused `/app/website` keeps
// its address.
test.each<[path: string, shown: string | null, now: string]>([
  ["/app/comms?a=1", "/app/chats", "/app/chats"],
  ["/app/website", null, "/app/website"],
])("another name of a screen leads to it, unless it is refused: %s", async (path, shown, now) => {
  // Offline and with its code missing, an allowed screen shows a notice of its own, so the two
  // texts tell allowed from refused.
  markUnreachable();
  const { history } = await renderStaff(<Workspace code="missing" />, { path });
  const text = shown
    ? "This screen cannot be opened offline."
    : "You do not have permission for this screen.";
  await expect.element(page.getByText(text)).toBeVisible();
  expect(history).toEqual([now]);
});

// The last column is the title of the notice, or null for none. A locked website concerns
// receptionists without the right to edit it, and the console anybody who is not the operator.
test.each<[string, string, Given["session"], string | null]>([
  ["website", "a receptionist", RECEPTIONIST, "Site admin is locked for your account"],
  ["website", "a receptionist who edits the site", { ...RECEPTIONIST, isContentAdmin: true }, null],
  ["website", "a dentist", {}, null],
  ["superadmin", "a dentist", {}, "The platform console is not available to this account"],
  ["superadmin", "the operator", { isPlatformSuper: true }, null],
])("locked=%s says to %s", async (feature, _, session, title) => {
  const screen = await renderStaff(<Workspace />, { path: `/app/chats?locked=${feature}`, session });
  await expect.element(note).toBeVisible();
  const heading = page.getByRole("heading", { name: title ?? "" });
  if (!title) return expect(screen.container.querySelector("[data-locked-feature]")).toBeNull();
  // The code of the notice loads late, so its heading may come after the screen is already
  // visible.
  await expect.element(heading).toBeVisible();
  // Dismissing clears the feature that the notice remembered when it was mounted. The address is
  // not touched.
  await userEvent.click(page.getByRole("button", { name: "Dismiss" }));
  await expect.element(heading).not.toBeInTheDocument();
});
