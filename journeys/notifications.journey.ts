// People who were away for long have more notifications than the server sends at once.
import { raiseAlert } from "../platform/areas/alerts/alerts.ts";
import { clinics, seats } from "../platform/seed/people.ts";
import type { Notification } from "../src/data/records/alerts.ts";
import { expect, openAs, test } from "./clinic.ts";

// The list arrives in steps: 200 rows at first, then 50 more with each press on the button for
// older ones. Five presses lead from 200 to 450.
test("all of 450 notifications can be read, answered and cleared", async ({ page, clinic }) => {
  const { platform } = clinic;
  // Closes what the seed has raised, so that the counts below are those of the 450 raised here.
  platform.store.run("update alerts set closedAt = ?", platform.clock.iso());
  const bodies = Array.from({ length: 450 }, (_, i) => `رقم ${i + 1}`);
  platform.store.transaction(() => {
    for (const body of bodies) {
      // One body, number 401, is a chat, and the reply button pressed below is its own. The newest
      // come first, so it is the 50th row and already among the first 200.
      raiseAlert(platform, clinics.nakhla.id, seats.reception.id, {
        type: body === bodies[400] ? "chat" : "note",
        audience: "everyone",
        toStaffId: seats.reception.id,
        ref: "",
        body,
      });
    }
  });
  await openAs(page, "dentist", "/app");
  await page.getByRole("button", { name: "الإشعارات" }).click();
  const drawer = page.getByRole("dialog", { name: "الإشعارات" });
  await drawer.getByRole("button", { name: "عرض الكل" }).click();
  const rows = drawer.locator("[data-notif-row]");
  const older = drawer.getByRole("button", { name: "تحميل الأقدم" });
  await expect(rows).toHaveCount(200);
  await older.click();
  await expect(rows).toHaveCount(250);

  // Requests with a query string are left out of this count.
  const reads = async () =>
    (await clinic.requests("/api/staff/notifications")).filter(({ path }) => !path.includes("?")).length;
  const before = await reads();
  await drawer.getByRole("button", { name: "رد", exact: true }).click();
  await drawer.getByPlaceholder("اكتب رداً…").fill("شكراً");
  // Look for the message from the start, because it disappears by itself.
  await Promise.all([expect(page.getByText("تم إرسال الرد")).toBeVisible(), page.keyboard.press("Enter")]);
  // The list is asked for again after the reply. The next press must still lead from 250 to 300,
  // so the older rows already loaded may not be lost by that.
  await expect.poll(reads).toBeGreaterThan(before);
  for (const count of [300, 350, 400, 450]) {
    await older.click();
    await expect(rows).toHaveCount(count);
  }
  await expect(older).toBeHidden();
  // Sorted on both sides, because what counts here is that no notification is missing or doubled
  // where two loads meet.
  const shown = await rows.locator("[data-autodir]").allTextContents();
  expect(shown.toSorted()).toEqual(bodies.toSorted());

  // Number 440 is near the top of the list and number 7 near its end, so a failure is tried among
  // both the newest and the oldest.
  const kept = ["رقم 7", "رقم 440"];
  for (const body of kept) {
    const alert = platform.store.get<Notification>("select id from alerts where body = ?", body);
    await clinic.rule({ path: `/api/staff/notifications/${alert?.id}/clear`, status: 500 });
  }
  await drawer.getByRole("button", { name: "مسح الكل" }).click();
  await Promise.all([
    expect(page.getByText("تعذّر مسح 2 من 450")).toBeVisible({ timeout: 90_000 }), // a request for each
    drawer.getByRole("button", { name: "نعم، امسح" }).click(),
  ]);
  await expect(rows.locator("[data-autodir]")).toHaveText(kept.toReversed());
  // Asks the server too, since the rows on the screen alone would not prove what was cleared.
  const left: Notification[] = await clinic.ask("dentist", "GET", "/notifications");
  expect(left.map(({ body }) => body)).toEqual(kept.toReversed());
});
