import type { ComponentProps } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { portalFetch } from "../../data/api/portal/requests.ts";
import type { PatientAlert, PortalVisit } from "../../data/records/portal.ts";
import { browser } from "../../shell/notify/push-browser-fixture.ts";
import { stubPlatform } from "../../shell/notify/push-fixture.ts";
import { texts as arabic } from "../dictionary/ar.ts";
import { texts } from "../dictionary/en.ts";
import { AlertsTab } from "./AlertsTab.tsx";

// Vitest lifts this above the imports, so the tab already sees the replaced key. The remaining
// settings are passed through as they are.
vi.mock(import("../../data/settings.ts"), async (original) => ({
  ...(await original()),
  WEB_PUSH_KEY: "AQID-_8",
}));

beforeEach(async () => {
  document.documentElement.lang = "en";
  await browser.enter();
  stubPlatform();
});
afterEach(browser.leave);

/**
 * Gets a new id each time, because several alerts in one list must not share one. Both languages
 * are filled, so a test of the fallback has to empty one of them.
 */
const alert = (fields: Partial<PatientAlert>): PatientAlert => ({
  id: crypto.randomUUID(),
  kind: "update",
  body: "New hours",
  bodyAr: "دوام جديد",
  createdAt: "2025-03-09T21:30:00.000Z",
  readAt: "2025-03-10T08:00:00.000Z",
  ...fields,
});

type Given = Partial<ComponentProps<typeof AlertsTab>>;

/**
 * `given` is spread last and therefore wins over the defaults. A test that passes its own callback
 * must look at that one and not at the returned mock.
 */
async function open(given: Given = {}) {
  const calls = { onRebook: vi.fn(), onDeleteAccount: vi.fn() };
  await render(
    <AlertsTab
      isAr={false}
      t={texts}
      userId="patient"
      alertItems={[]}
      upcoming={[]}
      timezone="Asia/Baghdad"
      {...calls}
      {...given}
    />,
  );
  return calls;
}

/**
 * Joins the text of each alert without spaces, with the kind, the mark for new ones, the time, the
 * body and the button in that order.
 */
const rows = () => [...document.querySelectorAll("article")].map((row) => row.textContent);

test("each alert has its kind and the clinic's time, and only those that came late are new", async () => {
  const { onRebook } = await open({
    alertItems: [
      alert({ kind: "urgent", readAt: null }),
      alert({ kind: "system", subject: "booking_declined", body: "" }),
      alert({ kind: "other" as "note" }),
    ],
  });
  // Baghdad is three hours ahead of UTC, so 21:30 on the 9th falls on the next day there.
  const time = "10 Mar 2025 · 00:30";
  // The empty English body gives way to the Arabic one, and the unknown kind is called an update.
  // “New” stands on the first alone, whose `readAt` is null.
  expect(rows()).toEqual([
    `UrgentNew${time}New hours`,
    `Booking update${time}دوام جديدBook a new visit`,
    `Update${time}New hours`,
  ]);
  await expect.element(page.getByText("دوام جديد")).toHaveAttribute("lang", "ar");
  await page.getByRole("button", { name: "Book a new visit" }).click();
  expect(onRebook).toHaveBeenCalledOnce();
});

test("news comes before the device's settings, and the account's deletion last", async () => {
  await open({ alertItems: [alert({})] });
  // The card for push comes after the first rendering, so the order can't be read straight away.
  await expect.poll(() => document.querySelector("[data-push-card]")).toBeTruthy();
  const order = ["article", "[data-push-card]", "[data-notify-card]", "[data-delete-account-open]"];
  // One query for all selectors returns the elements in the order of the document, not of the
  // list. Turning each back into its selector therefore shows the true order, and a part that is
  // missing or doubled fails too.
  const parts = [...document.querySelectorAll(order.join())];
  expect(parts.map((part) => order.find((selector) => part.matches(selector)))).toEqual(order);
});

test("without alerts it says so, and the account's deletion can still be asked for", async () => {
  const { onDeleteAccount } = await open();
  await expect.element(page.getByText("You’re all caught up")).toBeVisible();
  await page.getByRole("button", { name: "Send a deletion request" }).click();
  expect(onDeleteAccount).toHaveBeenCalledOnce();
});

test("the next visit's time is written as on the visits' page", async () => {
  // Just the date is faked. The timers stay real, since waiting for elements depends on them. It
  // is 10:00 on 9 March in Baghdad, the day before the visit.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.parse("2025-03-09T07:00:00Z") });
  const visit = { id: "1", dateKey: "2025-03-10", time: "9:30", titleAr: "تنظيف", status: "booked" };
  await open({ isAr: true, t: arabic, upcoming: [visit as PortalVisit] });
  await expect
    .element(page.getByText("موعدك القادم"))
    .toMatchTextContent("موعدك القادم: تنظيف · الاثنين، ١٠ آذار · ٠٩:٣٠ — بانتظارك.");
});

test("a mother reads of which child's next visit she is reminded", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: Date.parse("2025-03-09T07:00:00Z") });
  const visit = { id: "1", dateKey: "2025-03-10", time: "9:30", titleAr: "تنظيف", status: "booked" };
  // The child's name is given in both languages, and the Arabic page is expected to show the
  // Arabic one, followed by the note in quotation marks.
  const whose = { forAr: "يوسف", forEn: "Yusuf", note: "لابني يوسف، عنده خراج" };
  await open({ isAr: true, t: arabic, upcoming: [{ ...visit, ...whose } as PortalVisit] });
  await expect.element(page.getByRole("status")).toMatchTextContent("باسم: يوسف«لابني يوسف، عنده خراج»");
});

test("a phone whose clock is wrong by days reminds of the next visit too", async () => {
  // The phone believes it is 1 March, while the answer's header says 9 March, eight days later.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.parse("2025-03-01T07:00:00Z") });
  const headers = { date: "Sun, 09 Mar 2025 07:00:00 GMT" };
  vi.stubGlobal("fetch", async () => new Response("[]", { headers }));
  // The answer itself isn't used; the request is made for its date header and has to come before
  // the tab is rendered.
  await portalFetch("/api/portal/upcoming");
  const visit = { id: "1", dateKey: "2025-03-10", time: "9:30", titleEn: "Cleaning", status: "booked" };
  await open({ upcoming: [visit as PortalVisit] });
  await expect
    .element(page.getByText("Your next visit"))
    .toMatchTextContent("Cleaning · Monday 10 March · 09:30");
});

// Goes through the whole way in one rendering: blocked, still blocked after a check, allowed to
// ask but refused by the server, and at last turned on.
test("somebody who had blocked notifications has one button to check again, which turns them on once they may be", async () => {
  localStorage.setItem("pp.session", "patient");
  browser.permission = "denied";
  await open();
  await expect.element(page.getByText("Notifications are blocked in this browser.")).toBeVisible();
  const checkAgain = page.getByRole("button", { name: "Check again" });
  await checkAgain.click();
  // Waits until the first check is over, so that the change of permission below belongs to the
  // second.
  await expect.element(checkAgain).toHaveAttribute("aria-disabled", "false");

  browser.permission = "default";
  // The permission is no longer in the way, but the server fails, so the card must offer another
  // try and not claim to be on.
  stubPlatform(() => new Response(null, { status: 500 }));
  await checkAgain.click();
  await expect.element(page.getByText("Couldn’t enable notifications — try again.")).toBeVisible();
  // Puts back the platform that answers well, so the same card can now succeed without being
  // rendered anew.
  stubPlatform();
  await page.getByRole("button", { name: "Enable notifications" }).click();
  await expect.element(page.getByRole("button", { name: "Turn off notifications" })).toBeVisible();
  await expect.element(page.getByText(texts.pushCardHintOn)).toBeVisible();
});
