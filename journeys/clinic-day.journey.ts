// The reception plans tomorrow on a phone, and whoever is to help sees it in their own day.
import { todayKeyInTz } from "../src/data/tables/clinic-days.ts";
import { addDays } from "../src/data/tables/day-keys.ts";
import { expect, nameOf, openAs, signIn, signOut, test } from "./clinic.ts";

test.use({ viewport: { width: 390, height: 844 }, hasTouch: true });

test("a room and an assistant are booked for tomorrow, and the assistant's own day shows it", async ({
  page,
  clinic,
}) => {
  await openAs(page, "reception", "/app/inventory");
  await page.getByRole("tab", { name: "العيادة" }).tap();
  await page.getByRole("button", { name: "اليوم التالي" }).tap();
  await expect(page.getByText("لا يوجد شيء محجوز في هذا اليوم.")).toBeVisible();

  await page.getByRole("button", { name: "+ أضف أول حجز" }).tap();
  await page.getByLabel("الغرفة *").selectOption("غرفة الجراحة");
  // Only the end is filled in. The 09:00 in the row below is the start that the form proposes.
  await page.getByLabel("إلى", { exact: true }).fill("10:30");
  await page.getByRole("button", { name: "حفظ" }).tap();
  const rows = page.locator("[data-ops-row]");
  // One pattern in the list means exactly one row.
  await expect(rows).toHaveText([/09:00–10:30.*غرفة الجراحة/]);

  await page.getByRole("button", { name: "+ إضافة" }).tap();
  await page.getByRole("tab", { name: "مساعد", exact: true }).tap();
  // The dentist is booked as the assistant here, which is why the test later signs in as the
  // dentist.
  await page.getByLabel("المساعد *").selectOption(nameOf("dentist"));
  await page.getByLabel("الغرفة", { exact: true }).selectOption("غرفة الجراحة");
  await page.getByLabel("ملاحظة").fill("قلع جراحي");
  // Both answers are lost, and the receptionist presses again.
  await clinic.rule({
    path: "/api/staff/schedule-entries",
    method: "POST",
    drop: "after",
    status: 502,
    times: 2,
  });
  await page.getByRole("button", { name: "حفظ" }).tap();
  await expect(page.getByText("ولن يُحفظ مرتين")).toBeVisible();
  await page.getByRole("button", { name: "حفظ" }).tap();
  // The room and the assistant. If the second press had saved again, there would be three rows.
  await expect(rows).toHaveCount(2);
  // Tomorrow by the clinic's calendar, not the machine's: at 22:00 UTC it is already 01:00 of the
  // next day in Baghdad.
  const tomorrow = addDays(todayKeyInTz("Asia/Baghdad"), 1);
  const saved = await clinic.ask("reception", "GET", `/schedule-entries?day=${tomorrow}`);
  expect(saved.entries).toHaveLength(2);

  await signOut(page);
  await signIn(page, "dentist");
  await page.goto("/app/inventory");
  await page.getByRole("tab", { name: "جدولي" }).tap();
  await page.getByRole("button", { name: "اليوم التالي" }).tap();
  // Only rows whose key starts with "e-" count, and there must be exactly one: the dentist sees
  // the assistance, while the booking of the room alone adds no second row.
  await expect(page.locator("[data-my-sched-row^=e-]")).toHaveText([
    /09:00.*مساعدة.*غرفة الجراحة.*قلع جراحي/,
  ]);
});
