// Reception notes in the appointment book who has come, also while the network comes and goes.
import type { Page } from "@playwright/test";
import { putBooking, putItem, putPatient } from "../platform/records-fixture.ts";
import { seats } from "../platform/seed/people.ts";
import { localInputToISO, todayKeyInTz } from "../src/data/tables/clinic-days.ts";
import { addDays } from "../src/data/tables/day-keys.ts";
import { type Clinic, expect, openAs, test } from "./clinic.ts";
import { cutNetwork, holdAnswers, isKept, joinNetwork, SENT_BY, writesOf } from "./network.ts";

test.use({ viewport: { width: 390, height: 844 } });

const ZONE = "Asia/Baghdad";
const NAME = "نور عادل";
const row = (page: Page) => page.getByRole("article", { name: NAME });
const arrived = (page: Page) => row(page).getByRole("button", { name: "وصل" });
const notArrived = (page: Page) => row(page).getByRole("button", { name: "لم يصل" });
const isHere = (page: Page) => expect(arrived(page)).toHaveAttribute("aria-pressed", "true");

/**
 * Puts a patient and a booking straight into the store. The fields in "when" are spread last and
 * so win over the ones above. Without them the fixture's own day and time apply.
 */
async function nourIsBooked({ platform }: Clinic, when = {}) {
  const patientId = putPatient(platform, { fullNameAr: NAME });
  const id = putBooking(platform, {
    patientId,
    nameAr: NAME,
    assignedClinicianId: seats.dentist.id,
    ...when,
  });
  return { id, patientId };
}

/**
 * Counts visits in the store and not on the page, so a doubled arrival shows even when the page
 * looks right.
 */
const visitsOf = ({ platform }: Clinic, patientId: string) =>
  platform.store.all<{ id: string }>("select id from visits where patientId = ?", patientId);

test("an arrival without a network is sent once, and a late old answer doesn't take it back", async ({
  page,
  context,
  clinic,
}) => {
  const { id, patientId } = await nourIsBooked(clinic);
  await openAs(page, "reception", "/app/reservations");
  await expect(arrived(page)).toBeVisible();
  // The device must have its copy of the list before the reload, because the row is expected while
  // the clinic's answer is still held back.
  await isKept(page, "listReservations");

  // The device's copy shows. The clinic's answer from before the arrival is on its way for a long time.
  const late = await holdAnswers(page, /\/api\/staff\/reservations\?from/, 1);
  await page.reload();
  await expect(arrived(page)).toBeVisible();
  // The old question has to be on its way before the network is cut. Its answer then dates from
  // before the arrival, which is the case under test.
  await late.areAsked();

  await cutNetwork(context);
  await arrived(page).click();
  await expect(page.getByText("سُجّل الوصول على هذا الجهاز")).toBeVisible();
  await isHere(page);
  // Notes each change of the button's pressed state from now on. The array lives in the page and
  // the handle points to it, so reading it at the end gives all that was added meanwhile. A single
  // check at the end would miss a button that flickered off and on again.
  const flips = await page.evaluateHandle(
    (side) => {
      const noted: (string | null)[] = [];
      const note = () => noted.push(side?.getAttribute("aria-pressed") ?? null);
      if (side) new MutationObserver(note).observe(side, { attributeFilter: ["aria-pressed"] });
      return noted;
    },
    await arrived(page).elementHandle(),
  );

  await joinNetwork(context);
  const path = `/reservations/${id}/arrive`;
  // The old answer is released only after the arrival has been accepted with a 200. It is then the
  // last to come in, and would undo the arrival on the screen if the page believed it.
  await expect.poll(async () => await writesOf(clinic), SENT_BY).toContain(`POST ${path} 200`);
  await late.release();
  await isHere(page);
  expect(await flips.jsonValue()).toEqual([]);
  // One request and one visit: coming back online must not send the arrival twice.
  expect((await writesOf(clinic)).filter((write) => write.includes(path))).toHaveLength(1);
  expect(visitsOf(clinic, patientId)).toHaveLength(1);
});

test("an arrival can't be taken back once something is charged, and the reason is told", async ({
  page,
  clinic,
}) => {
  const { patientId } = await nourIsBooked(clinic);
  await openAs(page, "reception", "/app/reservations");
  await arrived(page).click();
  // The visit is looked up in the store next, so the arrival has to be confirmed first.
  await expect(page.getByText(`وصل ${NAME}`)).toBeVisible();
  putItem(clinic.platform, visitsOf(clinic, patientId)[0]?.id ?? "");

  await notArrived(page).click();
  await page.getByRole("dialog", { name: "التراجع عن الوصول" }).getByRole("button", { name: "نعم" }).click();
  await expect(page.getByText("لا يمكن التراجع — في هذه الزيارة بيانات مسجّلة (علاجات)")).toBeVisible();
  // The refusal must leave the arrival standing, not just show a message.
  await isHere(page);
});

test("a booking is moved over another one after a warning, and then canceled with a reason", async ({
  page,
  clinic,
}) => {
  const { platform } = clinic;
  const today = todayKeyInTz(ZONE);
  const tomorrow = addDays(today, 1);
  const { id } = await nourIsBooked(clinic, {
    dayKey: today,
    slotStart: localInputToISO(`${today}T17:00`, ZONE),
  });
  // The other patient has tomorrow at 18:00, the very time that this booking is moved to below.
  const slotStart = localInputToISO(`${tomorrow}T18:00`, ZONE);
  putBooking(platform, { nameAr: "علي حسن", dayKey: tomorrow, slotStart });
  await openAs(page, "reception", "/app/reservations");
  // Opens the dialog from the row in the list that is showing. It is used twice, once under today
  // and once under tomorrow.
  const edit = async () => {
    await row(page).getByRole("button", { name: "تعديل" }).click();
    return page.getByRole("dialog", { name: "تعديل الحجز" });
  };

  let dialog = await edit();
  await dialog.getByRole("button", { name: "تغيير الموعد" }).click();
  // The dialog speaks the clinic's time: 17:00 in Baghdad is stored as 14:00 UTC, and the field
  // must still say 17.
  await expect(dialog.getByLabel("الساعة")).toHaveValue("17");
  await dialog.getByLabel("اليوم").selectOption(tomorrow);
  await dialog.getByLabel("الساعة").selectOption("18");
  // The first confirmation changes nothing yet and names the patient who has that time. The second
  // one, on the same button, moves the booking regardless.
  await dialog.getByRole("button", { name: "تأكيد" }).click();
  await expect(dialog.getByRole("alert")).toContainText("علي حسن");
  await dialog.getByRole("button", { name: "تأكيد" }).click();
  await expect(page.getByText("تم تغيير الموعد")).toBeVisible();
  // An exact name is needed, because the same word also begins the name of the button that cancels
  // the booking. This one closes the dialog.
  await dialog.getByRole("button", { name: "إلغاء", exact: true }).click();
  // The list still shows today, and the booking has left it.
  await expect(row(page)).toHaveCount(0);

  await page.locator(`[data-day-key="${tomorrow}"]`).click();
  dialog = await edit();
  await dialog.getByRole("button", { name: "إلغاء الحجز" }).click();
  await dialog.getByLabel("السبب").fill("عنده سفر");
  await dialog.getByRole("button", { name: "تأكيد الإلغاء" }).click();
  await expect(page.getByText("تم إلغاء الحجز وتسجيل السبب")).toBeVisible();
  await expect(row(page)).toContainText("ملغى");
  const all = await clinic.ask("reception", "GET", "/reservations");
  // The clinic's record must hold the moved time as well as the reason, so the cancellation didn't
  // bring the old time back.
  expect(all.find((booking: { id: string }) => booking.id === id)).toMatchObject({
    ...{ status: "canceled", canceledReason: "عنده سفر", slotStart },
  });
});
