/*
 * Renders the staff layout in a real browser, around a screen longer than any window used here,
 * and checks what a person sees of header, navigation, banners, badges, toasts and drawers. The
 * tests go through `open`, which sizes the window, supplies a database with empty answers and
 * renders the layout at a path; `beforeEach` has scripted the network by then. Elements are found
 * by role or data attribute and measured with `box`, often in a poll, because the layout settles
 * after the first render. The document, its scroll position, the sync status and the count of
 * waiting requests outlast a single test, so what a test changes there has to be put back.
 */
import { useState } from "react";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { cdp, page, userEvent } from "vitest/browser";
import { CLINIC_LOGO_EVENT } from "../../../data/api/clinic-logo.ts";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { markReachable, markUnreachable } from "../../../data/offline/sync-status.ts";
import type { Notification } from "../../../data/records/alerts.ts";
import { documentCookies } from "../../../data/requests/cookie-store.ts";
import { json, scriptFetch } from "../../../data/requests/fetch-fixture.ts";
import { dropHeldSession, holdSession } from "../../../data/requests/held-session.ts";
import { sessionFixture } from "../../../data/requests/session-fixture.ts";
import { comeBack } from "../../../kit/come-back-fixture.ts";
import { STAFF_THEME_IDS } from "../../../shell/boot/theme-mode.ts";
import { setPageLoader } from "../../../shell/routes/page-loader.ts";
import { reportWaitingRequests } from "../../../shell/services/waiting-requests.ts";
import { notification } from "../notifications/notification-fixture.ts";
import { useStaff } from "../staff-context.tsx";
import { type Given, renderStaff, SESSION } from "../staff-fixture.tsx";
import { StaffShellLayout } from "./StaffShellLayout.tsx";
import "../../../shell/boot/global.css";

/**
 * Scrolls the page where the main area doesn't, and carries the `--app-…` properties that the
 * layout publishes.
 */
const root = document.documentElement;
/**
 * Lies on the other side of the width at which the rail gives way to the bottom bar than `PHONE`
 * does.
 */
const DESK = [1280, 800] as const;
const PHONE = [390, 800] as const;
/**
 * The status answer while an operator sits in somebody's seat. It takes effect when it is assigned
 * to `visit` before the layout asks.
 */
const VISIT = { ok: true, active: true, seatName: "Dr. Rand", role: "clinician", expiresAt: null };

/**
 * Read anew at each request, so a test can change the answer by assigning another object, without
 * scripting the network again.
 */
let visit: object;
beforeEach(() => {
  visit = { ok: true, active: false };
  scriptFetch(({ url }) => json(url.endsWith("/superadmin/status") ? visit : {}));
  sessionStorage.clear();
  localStorage.setItem("dc_theme_seen", "1");
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  // The count is kept outside the rendered tree, so it is set back by hand. Otherwise a badge from
  // one test could appear in the next.
  reportWaitingRequests(0);
});

/** Longer than any window. */
function LongScreen() {
  // Lives only in this component. The text survives as long as the layout keeps the screen
  // mounted, which the test with the half-written note relies on.
  const [text, setText] = useState("");
  const { showFailure } = useStaff();
  return (
    <>
      <button type="button" onClick={() => showFailure("Could not send the reply — try again later")}>
        Fail
      </button>
      <input aria-label="note" value={text} onChange={(event) => setText(event.target.value)} />
      <div style={{ height: 3000 }} />
      <span style={{ position: "absolute" }}>For screen readers</span>
      <button type="button">Last of the page</button>
    </>
  );
}

async function open([width, height]: readonly [number, number], given: Given = {}) {
  // Sized before rendering, so that the first render already meets the right width.
  await page.viewport(width, height);
  // The empty answers come first and `given.db` is spread over them, so a test names only the
  // methods that matter to it.
  const db = {
    countRequestedReservations: async () => 0,
    listReservations: async () => [],
    listPatients: async () => [],
    getToothNumbering: async () => "fdi",
    listSectionLabels: async () => [],
    ...given.db,
  } as Partial<ClinicData>;
  const layout = (
    <StaffShellLayout>
      <LongScreen />
    </StaffShellLayout>
  );
  // `path` stands before `given` and can be replaced by it; `db` stands after it, or the merged
  // database would be lost to the partial one.
  return renderStaff(layout, { path: "/app/profiles", ...given, db });
}

/**
 * The cast hides a null. Where an element may not be there yet, poll for it before reading from
 * it.
 */
const role = (name: string) => document.querySelector(`[data-role="${name}"]`) as HTMLElement;
/**
 * Finds the rail and the bottom bar alike, as both carry this name, but only in English.
 */
const nav = () => page.getByRole("navigation", { name: "Primary" });
/**
 * Measured from the window's edge, not the page's, so the values change with scrolling.
 */
const box = (element: Element) => element.getBoundingClientRect();
const lastButton = () => page.getByRole("button", { name: "Last of the page" }).element();

test("a narrower window changes the navigation and leaves the screen as it is", async () => {
  await open(DESK);
  // If the change of width mounted the screen anew, this text would be gone at the end of the
  // test.
  await page.getByLabelText("note").fill("half a note");
  await expect.element(nav().getByRole("button", { name: "Chats" })).toBeVisible();
  expect(box(role("app-main")).left).toBeGreaterThanOrEqual(box(nav().element()).right);

  await page.viewport(...PHONE);
  await expect.poll(() => role("bottom-nav")).not.toBeNull();
  await expect.element(nav().getByRole("button", { name: "Chats" })).not.toBeInTheDocument();
  await expect
    .element(nav().getByRole("button", { name: "Profiles" }))
    .toHaveAttribute("aria-current", "page");
  await expect.element(page.getByLabelText("note")).toHaveValue("half a note");
});

test.each([
  ["en", "/app/datasec", "Data & Security", "Superadmin"],
  ["ar", "/app/datasec", "البيانات والأمان", "للمالك فقط"],
  ["en", "/app/settings", "Settings", ""],
] as const)(
  "a phone's header in %s shows the whole name of %s, and whom it is for",
  async (lang, path, name, tag) => {
    await open(PHONE, { lang, path, session: { isSuperAdmin: true } });
    const title = page.getByRole("heading", { name, exact: true });
    await expect.element(title).toBeVisible();
    const { scrollWidth, clientWidth, nextElementSibling } = title.element();
    // A `scrollWidth` above `clientWidth` would mean that part of the name is cut off.
    expect(scrollWidth).toBe(clientWidth);
    // The tag stands right after the title. A paragraph in that place is something else and counts
    // as no tag, as does a missing sibling.
    expect(nextElementSibling?.matches("p") ? "" : nextElementSibling?.textContent).toBe(tag);
  },
);

test.each([
  ["the main area of a phone's list", PHONE, "/app/profiles", "main"],
  ["the page of a phone's other screen", PHONE, "/app/finance", "page"],
  ["the page on a desk", DESK, "/app/profiles", "page"],
] as const)("only %s scrolls, and its last button can be reached", async (_, size, path, scroller) => {
  await open(size, { path });
  // Polled, because the header may set this mark only after the first render, and the measurements
  // below need the finished layout.
  await expect.poll(() => role("app-header").dataset.appHeaderFixed).toBe("1");
  const main = role("app-main");
  // An area scrolls when its content is higher than the part in view. Both are compared at once,
  // so the test also fails when the two scroll together, one inside the other.
  const scrolls = { main: main.scrollHeight > main.clientHeight, page: root.scrollHeight > innerHeight };
  expect(scrolls).toEqual({ main: scroller === "main", page: scroller === "page" });

  // Far beyond the end on purpose: the browser stops at the last possible position.
  (scroller === "main" ? main : root).scrollTo(0, 1e6);
  // On a phone the bottom bar lies over the lower edge, so the last button has to end above the
  // bar. On a desk it may reach down to the window's edge.
  const free = size === PHONE ? box(role("bottom-nav")).top : innerHeight;
  expect(box(lastButton()).bottom).toBeLessThanOrEqual(free);
  expect(box(role("app-header")).top).toBe(0);
  root.scrollTo(0, 0);
});

test.each([
  [640, 325],
  [1280, 360],
])("header and navigation leave a window of %i × %i px to the screen", async (...size) => {
  await open(size);
  // Each try scrolls first, as the page may not have its full length at once. Then one point just
  // inside the upper edge and one just inside the lower edge must belong to the main area: in the
  // window of 640 × 325 these are (320, 1) and (320, 324).
  await expect
    .poll(() => {
      root.scrollTo(0, 1000);
      const seen = [1, innerHeight - 1].map((y) => document.elementFromPoint(innerWidth / 2, y));
      return seen.every((part) => role("app-main").contains(part));
    })
    .toBe(true);
  root.scrollTo(0, 0);
});

test.each([
  ["phone", PHONE],
  ["desk", DESK],
])("on a %s the sync chip lies above the question about alerts, and hides no button", async (_, size) => {
  await open(size, { path: "/app/finance" });
  // Added to the body, outside the layout's own tree, so the chip has to take account of an
  // element that the layout didn't render.
  const question = document.body.appendChild(document.createElement("div"));
  question.dataset.pushPrompt = "";
  question.style.cssText = "position: fixed; bottom: 90px; height: 200px";
  markUnreachable();
  const chip = document.querySelector("[data-sync-status]") as Element;
  // The question covers the strip from 90 to 290 px above the lower edge, and the chip keeps 12 px
  // of distance to it. In a window 800 px high its lower edge is therefore at 498.
  await expect.poll(() => box(chip).bottom).toBe(innerHeight - 90 - 200 - 12);
  // Scrolls again on each try, since the page can still grow when room is made for the chip. A
  // single scroll could stop short of the new end.
  await expect
    .poll(() => {
      root.scrollTo(0, 1e6);
      return box(lastButton()).bottom;
    })
    .toBeLessThanOrEqual(box(chip).top);
  root.scrollTo(0, 0);
  // Neither the sync status nor the added element goes away with the layout, so both are put back
  // here.
  markReachable();
  question.remove();
});

test.each(["ar", "en"] as const)("on a phone in %s nothing covers a toast", async (lang) => {
  await open(PHONE, { lang });
  markUnreachable();
  await page.getByRole("button", { name: "Fail" }).click();
  const toast = page.getByRole("alert").first();
  await expect.element(toast).toBeVisible();
  const banner = document.querySelector("[data-offline-banner]") as HTMLElement;
  const chip = document.querySelector("[data-sync-chip]") as HTMLElement;
  // The boxes are listed from top to bottom. `slice(1)` shifts the index by one, so `above` points
  // at the box before the current one, and each gap is a top minus the bottom over it. An overlap
  // gives a negative gap, so it is enough that the smallest is positive.
  const gaps = () => {
    const boxes = [banner, toast.element(), chip, role("bottom-nav")].map(box);
    return boxes.slice(1).map(({ top }, above) => top - (boxes[above]?.bottom ?? 0));
  };
  await expect.poll(() => Math.min(...gaps())).toBeGreaterThan(0);

  // The field gets the focus first, as it has when a real keyboard opens.
  await page.getByLabelText("note").click();
  // No real keyboard opens here. The visual viewport reports 450 of 800 px instead, and the resize
  // event makes listeners read it again.
  const view = vi.spyOn(VisualViewport.prototype, "height", "get").mockReturnValue(450);
  window.visualViewport?.dispatchEvent(new Event("resize"));
  await expect.element(chip).not.toBeVisible();
  // the keyboard lies over the window here
  await expect.poll(() => box(toast.element()).bottom).toBeLessThan(450);
  expect(box(toast.element()).top).toBeGreaterThan(box(banner).bottom);
  view.mockReturnValue(800);
  // A changed return value alone notifies nobody, so the event has to follow here too.
  window.visualViewport?.dispatchEvent(new Event("resize"));
  await expect.element(chip).toBeVisible();
  markReachable();
});

test("a screen is printed without header and navigation", async () => {
  await open(DESK);
  await expect.poll(() => role("app-header").dataset.appHeaderFixed).toBe("1");
  const frame = [nav().element(), role("app-header")];
  const showAs = (media: string) => cdp().send("Emulation.setEmulatedMedia", { media });
  await showAs("print");
  // Measured while the print medium is on, but compared only after it is off again, so a failed
  // expectation can't leave the following tests in print. `checkVisibility` keeps just the parts
  // that are still rendered, so an empty list means that both are gone.
  const onPaper = { top: box(role("app-main")).top, frame: frame.filter((part) => part.checkVisibility()) };
  await showAs("");
  expect(onPaper).toEqual({ top: 0, frame: [] });
});

test("`--app-header-h` is the lower edge of the header, also under the operator's banner", async () => {
  const { unmount } = await open(PHONE);
  const published = () => root.style.getPropertyValue("--app-header-h");
  // Without a banner the header begins at 0, so its lower edge equals its height.
  await expect.poll(published).toBe(`${box(role("app-header")).height}px`);
  expect(box(role("app-header-spacer")).height).toBe(box(role("app-header")).height);
  // The layout has to take its properties off the document's root, which outlives it.
  await unmount();
  expect(published()).toBe("");
  expect(root.style.getPropertyValue("--app-ground")).toBe("");

  visit = VISIT;
  await open(PHONE);
  // The banner takes up the 46 px above the header, so the lower edge is now 46 plus the header's
  // height.
  await expect.poll(() => box(role("app-header")).top).toBe(46);
  await expect.element(page.getByText("Dr. Rand").last()).toBeVisible();
  // Lets the browser work out the property as a length. Read as text, a `calc()` or a nested
  // variable would come back unresolved and couldn't be compared with pixels.
  const probe = document.body.appendChild(document.createElement("div"));
  probe.style.height = "var(--app-header-h)";
  await expect.poll(() => box(probe).height).toBe(box(role("app-header")).bottom);
  probe.remove();
});

test("the operator sees in whose seat they are, and can leave it, while the platform hasn't told about it", async () => {
  const session = sessionFixture("operator");
  const user = { ...session.user, app_metadata: { platform_superadmin: true } } as const;
  // Held before `open`, so the session already names an operator when the layout first renders.
  holdSession(documentCookies, { ...session, user });
  // Registered at once, so the session is dropped even if an expectation below fails.
  onTestFinished(() => dropHeldSession(documentCookies));
  // Never settles, so nothing that the banner shows can come from an answer. The seat's name and
  // the button have to be there without it, and the timer is absent.
  scriptFetch(() => new Promise(() => {}));
  await open(PHONE);
  const banner = page.getByRole("status").filter({ hasText: SESSION.clinician.fullName });
  await expect.element(banner.getByRole("button", { name: "End impersonation" })).toBeVisible();
  await expect.element(banner.getByRole("timer")).not.toBeInTheDocument();
});

/** The contrast between a text and its background, from 1 to 21. */
async function contrast(text: Element, frame: HTMLElement): Promise<number> {
  // The background is read from a screenshot, because only the painted result contains what shines
  // through. The text's colour comes from its computed style, as the smoothed edges of letters
  // would mix it with the background.
  const seen = new Image();
  seen.src = `data:image/png;base64,${await page.screenshot({ element: frame, base64: true, save: false })}`;
  await seen.decode();
  // Two pixels side by side: the left one takes the background, the right one the text's colour.
  // Painting turns any CSS notation of a colour into bytes.
  const paint = new OffscreenCanvas(2, 1).getContext("2d") as OffscreenCanvasRenderingContext2D;
  // A screenshot may have more pixels than the frame has CSS pixels. An image 780 wide of a frame
  // 390 wide gives 2.
  const scale = seen.width / box(frame).width;
  // A point 2 px to the left of the text's box, level with its top, counted from the frame's
  // corner. No letter should lie there.
  const [x, y] = [box(text).left - box(frame).left - 2, box(text).top - box(frame).top];
  paint.drawImage(seen, x * scale, y * scale, 1, 1, 0, 0, 1, 1);
  paint.fillStyle = getComputedStyle(text).color;
  paint.fillRect(1, 0, 1, 1);
  // Each pixel has four bytes. The gap after `b1` skips the first pixel's opacity.
  const [r1 = 0, g1 = 0, b1 = 0, , r2 = 0, g2 = 0, b2 = 0] = paint.getImageData(0, 0, 2, 1).data;
  // Weighs red, green and blue by how bright they look; the power of 2.2 comes close to the sRGB
  // curve. The sum starts at 0.05, so white gives 1.05 and black 0.05, a ratio of 21, and nothing
  // is divided by zero.
  const light = (...parts: number[]) =>
    [0.2126, 0.7152, 0.0722].reduce((sum, share, at) => sum + share * ((parts[at] ?? 0) / 255) ** 2.2, 0.05);
  const ratio = light(r1, g1, b1) / light(r2, g2, b2);
  // Light text on a dark ground gives a ratio below 1, so the larger of the two directions counts:
  // 0.2 becomes 5.
  return Math.max(ratio, 1 / ratio);
}

test.each(STAFF_THEME_IDS)("header and navigation stay readable over the cards of %s", async (palette) => {
  await open(PHONE, { staff: { palette }, path: "/app/finance" });
  await expect.poll(() => role("app-header").dataset.appHeaderFixed).toBe("1");
  // Fills the whole main area with the cards' colour. After the scroll it lies under the header as
  // well as the bottom bar, wherever real cards would be.
  role("app-main").style.background = "var(--card-bg)";
  root.scrollTo(0, 500);
  const subtitle = document.querySelector("[data-header-sub]") as Element;
  const label = document.querySelector("[data-nav=add] [data-nav-label]") as Element;
  expect(await contrast(subtitle, role("app-header"))).toBeGreaterThan(4.5);
  expect(await contrast(label, role("bottom-nav"))).toBeGreaterThan(4.5);
  root.scrollTo(0, 0);
});

test("badges count booking requests and unread notifications, and there is none for 0", async () => {
  // A null in `readAt` means unread, so two of the three count and the bell shows 2. The index
  // becomes the id.
  const unread = [null, null, "2025-03-09T11:05:00.000Z"].map(
    (readAt, id) => ({ id: `${id}`, readAt, createdAt: "2025-03-09T11:00:00.000Z" }) as Notification,
  );
  await open(PHONE, { db: { countRequestedReservations: async () => 12 }, notifications: unread });
  await expect.element(page.getByLabelText("12 booking requests waiting")).toMatchTextContent("12");
  await expect.element(page.getByRole("button", { name: "Notifications" })).toMatchTextContent("2");
  reportWaitingRequests(0);
  await expect.element(page.getByLabelText(/booking requests waiting/)).not.toBeInTheDocument();
});

test("requests and notifications that couldn't be read aren't taken for none", async () => {
  // Serves both reads. Each badge must then show a question mark, where a count of 0 would show no
  // badge at all.
  const unread = async () => Promise.reject(new Error("→ 500"));
  await open(PHONE, { db: { countRequestedReservations: unread, getNotifications: unread } });
  await expect.element(page.getByLabelText("The booking requests couldn’t be read")).toMatchTextContent("?");
  const bell = page.getByRole("button", { name: "Notifications" });
  comeBack();
  await expect.element(bell).toHaveAccessibleName("Notifications, couldn’t be loaded");
  await expect.element(bell).toMatchTextContent("?");
});

test("a name that exists only in English shows in Arabic too", async () => {
  const clinic = { ...SESSION.clinic, nameAr: "", initialAr: "", cityAr: "" };
  // A single space isn't an empty string, so this also covers a name that is filled in but blank.
  const clinician = { ...SESSION.clinician, fullNameAr: " " };
  await open(DESK, { lang: "ar", session: { clinic, clinician } });
  await expect.element(page.getByText("Dr. Zainab Karim")).toBeVisible();
  await expect.element(page.getByRole("button", { name: "الرئيسية" }).first()).toMatchTextContent("N");
  expect(document.querySelector("[data-header-sub]")?.textContent).toBe("Nakhla Dental · Baghdad");
});

test("a new logo replaces the clinic's initial once it has loaded, and the initial returns when a logo can't be loaded", async () => {
  await open(PHONE);
  const home = page.getByRole("button", { name: "Home" }).first();
  await expect.element(home).toMatchTextContent("N");
  const change = (url: string) =>
    window.dispatchEvent(new CustomEvent(CLINIC_LOGO_EVENT, { detail: { url } }));
  const tile = home.element();
  // Resolves with the tile's text at the first change of its children, when the new picture has
  // been added but not yet shown. The observer has to be in place before the logo changes, or that
  // moment is missed.
  const besideUnread = new Promise((resolve) => {
    new MutationObserver(() => resolve(tile.textContent)).observe(tile, { childList: true });
  });
  change("data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='9' height='90'/>");
  expect(await besideUnread).toBe("N");
  await expect.poll(() => tile.textContent).toBe("");
  // The picture is 90 px high by itself, so 44 proves that the tile limits it.
  expect(box(tile.querySelector("[data-clinic-logo-img]") as Element).height).toBe(44);
  // These bytes are no PNG, so the picture fails to load and the initial has to come back.
  change("data:image/png,broken");
  await expect.element(home).toMatchTextContent("N");
});

test("an owner who switches to the receptionist's view on a screen that it lacks comes to the bookings", async () => {
  const { history } = await open(DESK, { path: "/app/analytics", session: { isSuperAdmin: true } });
  await page.getByRole("button", { name: "Switch view" }).click();
  await expect.poll(() => history.at(-1)).toBe("/app/reservations");
  await expect.element(nav().getByRole("button", { name: "Finance" })).toBeVisible();
  await expect.element(nav().getByRole("button", { name: "Invoices" })).not.toBeInTheDocument();
  // The role query above skips hidden elements, whereas this selector finds them: the entry is
  // still in the document.
  expect(document.querySelector("[data-nav=invoices]")).not.toBeNull();

  await page.getByRole("button", { name: "Switch view" }).click();
  await expect.element(nav().getByRole("button", { name: "Invoices" })).toBeVisible();
  // Switching back restores the entries but doesn't return to the screen that was left.
  expect(history.at(-1)).toBe("/app/reservations");
});

test.each([
  [
    "asked when somebody presses on it, before its code is there",
    new Promise<void>(() => {}),
    [["", undefined, 100]],
  ],
  ["left to the screen once its code is there", Promise.resolve(), []],
])("what a screen asks first is %s", async (_, code, asked) => {
  // Otherwise it would be asked in an idle moment.
  vi.spyOn(window, "requestIdleCallback").mockReturnValue(0);
  // The promise decides the case. One that never settles keeps the code on its way for the whole
  // test; a resolved one makes it available at once.
  setPageLoader(() => code);
  onTestFinished(() => setPageLoader(async () => {}));
  const listPatients = vi.fn<ClinicData["listPatients"]>(async () => []);
  await open(DESK, { path: "/app/finance", db: { listPatients } });
  const profiles = nav().getByRole("button", { name: "Patient Profiles" });
  await expect.element(profiles).toBeVisible();
  expect(listPatients).not.toHaveBeenCalled();
  await profiles.click();
  // A timer's turn comes after the waiting promise callbacks, so a call made by one of them is
  // counted too.
  await new Promise((resolve) => setTimeout(resolve));
  // The layout's child here is `LongScreen`, which reads no patients, so a call can only come from
  // the frame around it.
  expect(listPatients.mock.calls).toEqual(asked);
});

test("an open drawer closes when an alert leads to another screen", async () => {
  const { navigate } = await open(DESK);
  await page.getByRole("button", { name: "My account" }).click();
  const drawer = page.getByRole("dialog", { name: "My account" });
  await expect.element(drawer).toBeVisible();
  // Called directly rather than by a press in the drawer, so the drawer has to close because of
  // the change of screen.
  navigate("/app/reservations?date=2025-01-02");
  await expect.element(drawer).not.toBeInTheDocument();
});

test("the notifications also close when one leads to the conversation that is open below them", async () => {
  const path = "/app/chats?thread=team:hala";
  // The alert belongs to the conversation already open in `path`, so the drawer can't count on a
  // new address to close it.
  const alert = notification("a", { type: "chat", toStaffId: "hala" });
  await open(DESK, { path, notifications: [alert], db: { getPasswordRequests: async () => [] } });
  await page.getByRole("button", { name: "Notifications" }).click();
  const drawer = page.getByRole("dialog", { name: "Notifications" });
  await drawer.getByRole("link", { name: "Open chat" }).click();
  await expect.element(drawer).not.toBeInTheDocument();
});

test("from a chart that was opened directly, the back button leads to the list, and a double click no further", async () => {
  const { history } = await open(PHONE, { path: "/app/profiles?id=p7" });
  // The second click comes when the first may already have led to the list, and must not go one
  // step further back.
  await page.getByRole("button", { name: "Back" }).dblClick();
  expect(history.at(-1)).toBe("/app/profiles");
  await expect.element(page.getByRole("button", { name: "Back" })).not.toBeInTheDocument();
  // Only the list is left in the stored stack, so the chart can't be reached from it by going
  // back.
  expect(sessionStorage.getItem("dc_navstack")).toBe('["/app/profiles"]');
});

test("the navigation hides while the on-screen keyboard is open", async () => {
  await open(PHONE);
  // The mock reads this variable at each access, so assigning a number and sending a resize event
  // is enough to open or close the keyboard.
  let height = 800;
  vi.spyOn(VisualViewport.prototype, "height", "get").mockImplementation(() => height);
  await userEvent.click(page.getByLabelText("note"));
  height = 450;
  window.visualViewport?.dispatchEvent(new Event("resize"));
  await expect.poll(() => getComputedStyle(role("bottom-nav")).visibility).toBe("hidden");
  height = 800;
  window.visualViewport?.dispatchEvent(new Event("resize"));
  await expect.poll(() => getComputedStyle(role("bottom-nav")).visibility).toBe("visible");
});

test("the page is marked as touched from a tap until a mouse moves", async () => {
  await open(PHONE);
  // The events bubble, so listeners on an ancestor of the main area, up to the window, hear them
  // as well.
  const point = (type: string, pointerType: string) =>
    role("app-main").dispatchEvent(new PointerEvent(type, { pointerType, bubbles: true }));
  point("pointerdown", "touch");
  point("pointerup", "touch");
  // Lifting the finger leaves the mark in place; the mouse's movement below takes it away.
  expect(root.hasAttribute("data-touching")).toBe(true);
  point("pointermove", "mouse");
  expect(root.hasAttribute("data-touching")).toBe(false);
});
