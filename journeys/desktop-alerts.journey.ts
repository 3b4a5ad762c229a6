// The desktop app looks for news by itself, and tells people who are busy in another window.
import { startDesktop } from "../doubles/desktop-host.ts";
import type { Notification } from "../src/data/records/alerts.ts";
import { expect, openAs, test } from "./clinic.ts";

// Time is moved by hand, so the regular look for news happens without real waiting. The message
// goes from the API to the desktop's alert, from there back into the page, and at last into the
// archive.
test("a colleague's message alerts a dentist who is in another window, and can be archived", async ({
  page,
  clinic,
}, info) => {
  const desktop = await startDesktop(page, info.outputPath("disk"));
  // Installed before the app opens, so that the app's timers run on this clock.
  await page.clock.install();
  await openAs(page, "dentist", "/app");
  // Holds for this document alone; the `goto` further down brings the real `hasFocus` back.
  await page.evaluate(() => (document.hasFocus = () => false));
  const seen = () => page.evaluate(() => localStorage.getItem("tvr_notify_seen"));
  const open: Notification[] = await clinic.ask("dentist", "GET", "/notifications");
  // Older news must be noted as seen before the message is sent, or it could be counted among the
  // alerts.
  await expect.poll(seen).toContain(open[0]?.id);
  await page.clock.fastForward(30_000);

  const body = "المريض القادم ينتظر في الغرفة الثانية";
  await clinic.ask("reception", "POST", "/comms", { audience: "everyone", topic: "general", body });
  const alertsLater = async () => {
    await page.clock.fastForward(30_000); // repeated, because the app skips a look while the one before is under way
    return desktop.alerts;
  };
  await expect.poll(alertsLater).toHaveLength(1);
  expect(desktop.alerts[0]).toMatchObject({ title: "إشعار جديد", url: "/app" });

  await page.goto("/app/reservations");
  // The call below uses `?.` and would silently do nothing if the page had not set the function
  // yet.
  await page.waitForFunction(() => window.__tvrNotifyOpen);
  await page.evaluate((address) => window.__tvrNotifyOpen?.(address), desktop.alerts[0]?.url);
  // An opened drawer closes when another screen comes.
  await expect(page.locator("[data-header-title]")).toHaveText("نظرة على اليوم");

  const [news]: Notification[] = await clinic.ask("dentist", "GET", "/notifications");
  await clinic.ask("dentist", "POST", `/notifications/${news?.id}/clear`);
  await page.getByRole("button", { name: "الإشعارات" }).click();
  await page.getByRole("button", { name: "الأرشيف" }).click();
  const archive = page.getByRole("dialog", { name: "الأرشيف" });
  await expect(archive.getByRole("listitem").first()).toContainText(body);
  await expect(archive.getByRole("listitem").first()).toContainText("أخفيته بنفسك");
  await archive.getByLabel("النوع").selectOption("محادثة الفريق");
  await expect(archive.getByText(body)).toBeVisible();
  // Another kind must hide the entry, which shows that the choice before it really filtered.
  await archive.getByLabel("النوع").selectOption("كلمة المرور");
  await expect(archive.getByText(body)).toBeHidden();
  // Loading the app again and archiving the message must not alert a second time.
  expect(desktop.alerts).toHaveLength(1);
});
