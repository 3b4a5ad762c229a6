// Many patients have an iPhone, some of them one that gets no newer browser any more.
import { expect, test } from "./clinic.ts";
import { holdAnswers } from "./network.ts";
import { useOlderBrowser } from "./older-browser.ts";
import { signInPatient, takeInHand } from "./patients.ts";

test.use({ viewport: { width: 375, height: 667 }, hasTouch: true });

test("on a phone of 2017 a patient reads no false failure, and finds plan, messages, alerts and times to book", async ({
  page,
}) => {
  // This comes before the sign-in, so that the portal's very first load already runs under the
  // older browser's conditions.
  await useOlderBrowser(page);
  await signInPatient(page, "sara");
  // The answers must be held before the page gets its focus event, because that event makes it ask
  // for the visits again.
  const visits = await holdAnswers(page, /\/api\/portal\/upcoming/, 1);
  await takeInHand(page);
  // Without this wait, the count below could be taken before the page has asked at all, and would
  // pass for nothing. The count is read once, without retries, while the answer is still held
  // back.
  await visits.areAsked();
  // It says that the visits couldn't be read again.
  expect(await page.locator("[data-portal-as-of]").count()).toBe(0);
  await visits.release();

  for (const [tab, text] of [
    ["plan", "خطة علاجك"],
    ["chat", "السلك جارح خدي من جوه، شسوي؟"],
    ["alerts", "من السبت نفتح الساعة ٩ الصبح."],
  ] as const) {
    await page.locator(`[data-portal-nav-item=${tab}]`).click();
    await expect(page.locator(`[data-portal-page=${tab}]`)).toContainText(text);
  }
  await page.locator("[data-portal-nav-item=visits]").click();
  await page.locator("[data-portal-book-new]").click();
  await expect(page.getByRole("button", { name: /^اختيار / }).first()).toBeVisible();
});

test("on an iPhone that is held on its side, nothing to press lies under the camera", async ({ page }) => {
  // The insets below take 50 pixels from each side of these 812, which leaves the strip from 50 to
  // 762 for anything to press.
  await page.setViewportSize({ width: 812, height: 375 });
  const devtools = await page.context().newCDPSession(page);
  // The insets come through a DevTools session, which Playwright offers for Chromium-based
  // browsers. They are set before the portal loads.
  await devtools.send("Emulation.setSafeAreaInsetsOverride", { insets: { left: 50, right: 50 } });
  await signInPatient(page, "sara");
  const [account, signOut] = await Promise.all(
    ["[data-portal-account-open]", "[data-portal-logout]"].map((one) => page.locator(one).boundingBox()),
  );
  // A button at 700 that is 44 wide ends at 744 and passes. If it had no box, the sum would be 812
  // + 0, which is over 762, so a missing button fails too.
  expect((account?.x ?? 812) + (account?.width ?? 0)).toBeLessThanOrEqual(762);
  expect(signOut?.x).toBeGreaterThanOrEqual(50);
});
