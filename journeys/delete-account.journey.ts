// A person deletes their account. They can't sign in again, so nothing of the clinic may stay on their device.
import type { Page } from "@playwright/test";
import { emailOf, enterPassword, expect, nameOf, openAs, signIn, signOut, test } from "./clinic.ts";
import { choosePassword } from "./mailed-link.ts";
import { sitDown } from "./operator.ts";
import { openSettings } from "./settings.ts";

const DELETE = "/api/staff/account/delete";

/** Databases, stored values and cookies with data of the clinic or the person. */
const leftOnDevice = (page: Page) =>
  page.evaluate(async () => [
    ...(await indexedDB.databases()).map(({ name }) => name),
    ...Object.keys({ ...localStorage, ...sessionStorage }).filter((key) => key.startsWith("tvr.offline")),
    ...(document.cookie.match(/hosted-auth[^=]*/g) ?? []),
  ]);

/**
 * Needs a signed-in page, and sends the deletion without waiting for its result, so the caller
 * decides what must follow. The reason typed here is looked for again by the journeys.
 */
async function confirmDeletion(page: Page): Promise<void> {
  await openSettings(page, "account");
  await page.locator("[data-delete-account-open]").click();
  await page.locator("[data-delete-account-dialog] textarea").fill("انتقلت إلى البصرة");
  await page.locator("[data-delete-account-confirm]").click();
}

// Both cases must end alike. In the second the server has deleted the account but the page doesn't
// hear of it, so it can't take the lost answer for a refusal and keep the data.
for (const [how, drop] of [
  ["answered", undefined],
  ["done, but its answer gets lost", "after"],
] as const) {
  test(`deleting the account is ${how}`, async ({ page, clinic }) => {
    await openAs(page, "dentist", "/app/profiles");
    // Something has to be on the device first, at least three entries, or the empty list after the
    // deletion would prove nothing.
    await expect.poll(async () => (await leftOnDevice(page)).length).toBeGreaterThan(2);
    if (drop) await clinic.rule({ path: DELETE, drop, times: 1 });
    await confirmDeletion(page);

    await expect(page).toHaveURL(`${clinic.url}/login`);
    // Polled, because the clearing may still go on when the address has changed.
    await expect.poll(() => leftOnDevice(page)).toEqual([]);
    // The right password must now be refused, which shows that the account is gone and not just
    // the session.
    await enterPassword(page, emailOf("dentist"));
    await expect(page.getByRole("alert")).toBeVisible();
    // The first entry of the owner's list has to be the news of this deletion, with the reason the
    // dentist gave.
    const [alert] = await clinic.ask("owner", "GET", "/notifications");
    expect(alert.body).toContain("انتقلت إلى البصرة");
  });
}

test("a refused deletion is told, and the person goes on working", async ({ page, clinic }) => {
  await signIn(page, "dentist");
  // The rule has no `times`, so a repeated request is refused as well.
  await clinic.rule({ path: DELETE, status: 403 });
  await confirmDeletion(page);
  await expect(page.getByText("تعذّر حذف حسابك")).toBeVisible();
  // What was typed survives the refusal, so the person can try again without writing it anew.
  await expect(page.locator("[data-delete-account-dialog] textarea")).toHaveValue("انتقلت إلى البصرة");
  await page.locator("[data-delete-account-cancel]").click();
  await page.locator("[data-settings-deck-back]").click();
  await expect(page.locator("[data-settings-deck]")).toBeVisible();
});

// One page serves three people in turn: the owner who leaves, the operator and the successor. Each
// has to be signed out before the next one enters a password.
test("an owner who leaves reads what follows, and the operator invites a successor", async ({
  page,
  clinic,
}) => {
  await signIn(page, "owner");
  await openSettings(page, "account");
  await page.locator("[data-delete-account-open]").click();
  await expect(page.locator("[data-delete-account-owner]")).toContainText("حتى يدعو مشغّل المنصّة من يخلفك");
  // Confirmed without a reason, unlike in `confirmDeletion`, so the owner's dialog must not insist
  // on one.
  await page.locator("[data-delete-account-confirm]").click();
  await expect(page).toHaveURL(`${clinic.url}/login`);

  sitDown(clinic, "owner");
  await enterPassword(page, emailOf("operator"));
  await expect(page).toHaveURL(`${clinic.url}/app`);
  await openSettings(page, "team");
  await page.locator("[data-seat-invite-open]").click();
  await page.locator("[data-seat-invite-email]").fill("muna@clinic.example");
  await page.locator("[data-seat-invite-send]").click();
  await expect(page.getByText("أرسلنا إلى مالك العيادة الجديد رابطاً")).toBeVisible();
  const toldAt = Date.now();
  // The seat they sat in is gone, but they can read this first.
  await expect(page).toHaveURL(`${clinic.url}/app/superadmin`);
  // The clock starts when the message is visible. Leaving after 1,900 ms would fail, after 2,500
  // ms it passes.
  expect(Date.now() - toldAt).toBeGreaterThan(2000);
  await expect(page.locator("[data-role=app-header]")).toContainText(nameOf("operator"));
  await signOut(page);

  // Has to end on the sign-in form, because `enterPassword` fills in a form but doesn't open one.
  await choosePassword(page, clinic, "Harbour 34");
  await enterPassword(page, "muna@clinic.example", "Harbour 34");
  await page.getByRole("checkbox").check();
  await page.getByRole("button", { name: "أوافق وأتابع" }).click();
  await expect(page.locator("[data-consent-gate]")).toBeHidden(); // agreed, and the clinic has it
  await expect(page.locator("[data-role=app-header]")).toContainText("مالك العيادة");
  await openSettings(page, "team");
  // The invited address now stands in the first row of the team, where the successor sees their
  // own seat.
  await expect(page.locator("[data-seat-row]").first()).toContainText("muna@clinic.example");
});
