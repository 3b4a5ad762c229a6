import type { ComponentProps } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import type { PatientAlert } from "../../data/records/portal.ts";
import { browser } from "../../shell/notify/push-browser-fixture.ts";
import { stubPlatform } from "../../shell/notify/push-fixture.ts";
import { texts } from "../dictionary/en.ts";
import { AlertsTab } from "./AlertsTab.tsx";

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

async function open(given: Given = {}) {
  const calls = { onRebook: vi.fn(), onDeleteAccount: vi.fn(), onEnablePush: vi.fn() };
  const draw = (changed: Given) => (
    <AlertsTab
      isAr={false}
      t={texts}
      userId="patient"
      alertItems={[]}
      upcoming={[]}
      timezone="Asia/Baghdad"
      pushState="default"
      pushBusy={false}
      pushRefreshKey={0}
      {...calls}
      {...given}
      {...changed}
    />
  );
  const view = await render(draw({}));
  return { ...calls, change: (changed: Given) => view.rerender(draw(changed)) };
}

const rows = () => [...document.querySelectorAll("article")].map((row) => row.textContent);

test("each alert has its kind and the clinic's time, and only those that came late are new", async () => {
  const { onRebook } = await open({
    alertItems: [
      alert({ kind: "urgent", readAt: null }),
      alert({ kind: "system", subject: "booking_declined", body: "" }),
      alert({ kind: "other" as "note" }),
    ],
  });
  const time = "10 Mar · 00:30";
  expect(rows()).toEqual([
    `UrgentNew${time}New hours`,
    `Booking update${time}دوام جديدBook a new visit`,
    `Update${time}New hours`,
  ]);
  await expect.element(page.getByText("دوام جديد")).toHaveAttribute("lang", "ar");
  await page.getByRole("button", { name: "Book a new visit" }).click();
  expect(onRebook).toHaveBeenCalledOnce();
});

test("without alerts it says so, and the account's deletion can still be asked for", async () => {
  const { onDeleteAccount } = await open();
  await expect.element(page.getByText("You’re all caught up")).toBeVisible();
  await page.getByRole("button", { name: "Send a deletion request" }).click();
  expect(onDeleteAccount).toHaveBeenCalledOnce();
});

test("somebody who has blocked notifications can check again, and the card then shows what is so now", async () => {
  browser.permission = "denied";
  const { onEnablePush, change } = await open({ pushState: "denied" });
  await expect.element(page.getByText("Notifications are blocked in this browser.")).toBeVisible();
  // The card has a button of this name too.
  await page.getByRole("button", { name: "Check again" }).last().click();
  expect(onEnablePush).toHaveBeenCalledOnce();

  browser.permission = "granted";
  await change({ pushState: "default", pushRefreshKey: 1 });
  await expect.element(page.getByRole("button", { name: "Enable notifications" })).toBeVisible();
  await expect.element(page.getByRole("button", { name: "Check again" })).not.toBeInTheDocument();
});
