// What staff are typing when the page is loaded anew, by a slip or for an update.
import type { Page } from "@playwright/test";
import { raiseAlert } from "../platform/areas/alerts/alerts.ts";
import { putBooking } from "../platform/records-fixture.ts";
import { demoPatients } from "../platform/seed/patients.ts";
import { clinics, seats } from "../platform/seed/people.ts";
import { localInputToISO, todayKeyInTz } from "../src/data/tables/clinic-days.ts";
import { addDays } from "../src/data/tables/day-keys.ts";
import { expect, keepSignedIn, test } from "./clinic.ts";

const { sara, ahmed } = demoPatients;

/**
 * One row of the table that the test walks through: open `path`, press each of `press` in turn,
 * type into `field`, then get rid of the text with `end`.
 */
type Place = {
  what: string;
  path: string;
  /** What leads to the field. */
  press?: (string | RegExp)[];
  field: string;
  /** The button that saves the text or drops it. Without one it is deleted again. */
  end?: string;
};

const BOOK = "/app/reservations";
const STOCK = "/app/inventory";
const BILL = `/app/finance?id=${ahmed.id}`;

/**
 * In `press`, a plain string has to be the whole name of a button or tab, while a pattern may
 * match a part, for names that carry more than the fixed words. The alert shows how a row is read:
 * open the notifications, press "رد", type the reply, and press "رد" again to send it.
 */
const PLACES: Place[] = [
  {
    what: "a note in a patient's file",
    path: `/app/profiles?id=${sara.id}&section=notes`,
    press: [/إضافة ملاحظة/],
    field: "اكتب ملاحظة…",
    end: "إرسال",
  },
  {
    what: "a note beside a conversation",
    path: `/app/chats?patient=${sara.id}`,
    press: ["كتابة ملاحظة"],
    field: "اكتب ملاحظة…",
    end: "إرسال",
  },
  { what: "a message to colleagues", path: "/app/chats?thread=all", field: "اكتب رسالة…", end: "إرسال" },
  { what: "a reply to an alert", path: "/app", press: [/^الإشعارات/, "رد"], field: "اكتب رداً…", end: "رد" },
  { what: "a booking", path: BOOK, press: ["+ حجز جديد"], field: "الاسم الكامل" },
  { what: "a notice to patients", path: BOOK, press: ["تنبيه المريض"], field: "الرسالة (بالعربية)" },
  { what: "why a request is declined", path: BOOK, press: ["رفض"], field: "السبب", end: "تأكيد الرفض" },
  {
    what: "a line on a prescription",
    path: BILL,
    press: ["طباعة الوصفة", /^طباعة الوصفة \(صغيرة\)/],
    field: "نصائح للمريض…",
    end: "إلغاء",
  },
  { what: "a payment", path: BILL, press: [/تسجيل دفعة/], field: "ملاحظة" },
  { what: "a new material", path: STOCK, press: ["+ إضافة مادة"], field: "الاسم *", end: "حفظ" },
  { what: "a use of materials", path: STOCK, press: ["سجّل استخدامًا"], field: "ملاحظة", end: "إلغاء" },
  { what: "a new room", path: STOCK, press: ["العيادة", /^الغرف/], field: "اسم الغرفة", end: "إضافة غرفة" },
  { what: "a day's entry", path: STOCK, press: ["العيادة", "+ إضافة"], field: "ملاحظة", end: "إلغاء" },
  {
    what: "a filter for the list of patients",
    path: "/app/profiles",
    press: ["إدارة فلاتر المرضى", "فلتر جديد"],
    field: "اسم الفلتر",
    end: "إلغاء",
  },
  {
    what: "an item of the price list",
    path: "/app/settings?section=billing",
    press: ["+ إضافة بند"],
    field: "الاسم · العربية",
    end: "إنشاء البند",
  },
];

/** Whoever is asked stays. */
async function asksBeforeReload(page: Page): Promise<boolean> {
  // Two events race. A dialog means that the page asked, and gives true once it is dismissed,
  // which cancels the reload and keeps the text. A finished load means that nobody was asked, and
  // gives false on a fresh page.
  const { promise, resolve } = Promise.withResolvers<boolean>();
  const stay = (dialog: { dismiss(): Promise<void> }) => void dialog.dismiss().then(() => resolve(true));
  const leave = () => resolve(false);
  // Both listeners are in place before the reload starts, so neither outcome can slip by.
  page.once("dialog", stay).once("load", leave);
  await page.evaluate(() => location.reload());
  const isAsked = await promise;
  // One of the two hasn't fired and would stay for the next call. A leftover `stay` would then try
  // to dismiss the same dialog as the new one.
  page.off("dialog", stay).off("load", leave);
  return isAsked;
}

test("whoever reloads the page is asked wherever a text isn't saved, and only then", async ({
  page,
  clinic: { platform },
}) => {
  // The request is for 17:00 in Baghdad two days from now, so it lies ahead at whatever hour the
  // test runs. It provides the request to decline, and the alert below provides the one to answer.
  const day = addDays(todayKeyInTz("Asia/Baghdad"), 2);
  putBooking(platform, {
    ...{ status: "requested", channel: "website", nameAr: "نور عادل" },
    slotStart: localInputToISO(`${day}T17:00`, "Asia/Baghdad"),
  });
  raiseAlert(platform, clinics.nakhla.id, seats.reception.id, {
    ...{ type: "chat", audience: "direct", toStaffId: seats.owner.id, ref: "", body: "متى تصل؟" },
  });
  await keepSignedIn(page, "owner");
  // One page visits the places in turn, so each has to end with nothing unsaved before the next
  // `goto` leaves it.
  for (const { what, path, press = [], field, end } of PLACES) {
    await test.step(what, async () => {
      await page.goto(path);
      for (const name of press) {
        const button = page.getByRole("button", { name, exact: true });
        // What leads on may be a button or a tab. `last()` takes the match furthest down in the
        // document when a name occurs more than once.
        await button
          .or(page.getByRole("tab", { name, exact: true }))
          .last()
          .click();
      }
      const text = page.getByRole("textbox", { name: field }).first();
      await text.click();
      // Typed key by key into the focused field, as a person would.
      await page.keyboard.type("نصف جملة");
      expect(await asksBeforeReload(page)).toBe(true);
      // The reload was refused, so the half sentence must still be there.
      await expect(text).toHaveValue(/نصف جملة/);
      // After this the question is repeated until a reload goes through unasked. Each attempt that
      // is still asked stays on the page, so a save under way isn't cut off by it.
      if (end) await page.getByRole("button", { name: end, exact: true }).last().click();
      else await text.fill("");
      // The clinic may still be storing it.
      await expect(async () => expect(await asksBeforeReload(page)).toBe(false)).toPass();
    });
  }
});
