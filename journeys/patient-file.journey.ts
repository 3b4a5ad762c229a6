// What is open and half typed in a patient's chart stays: when somebody comes back to it, and when the clinic gives an id
// to a patient who was added without a network.
import type { Page } from "@playwright/test";
import { expect, openAs, signIn, signOut, test } from "./clinic.ts";
import { cutNetwork, goOffline, isKept, joinNetwork, SENT_BY, sessionIsKept } from "./network.ts";
import { addPatient } from "./records.ts";

const firstPatient = (page: Page) => page.locator("[data-role=profiles-list] [data-patient-id]").first();
const illness = (page: Page) => page.getByRole("textbox", { name: "المرض الحالي" });

/**
 * Opens the basic record for editing, then this one field, and leaves the text unsaved. That
 * unsaved state is what has to survive.
 */
async function beginIllness(page: Page, text: string): Promise<void> {
  await page.getByRole("button", { name: "تعديل السجل الأساسي" }).click();
  await page.getByRole("button", { name: "تعديل: المرض الحالي" }).click();
  await illness(page).fill(text);
}

/**
 * The app scrolls inside its main element and not in the window, so the position is read there.
 */
const scrolled = (page: Page) => page.locator("[data-role=app-main]").evaluate((main) => main.scrollTop);

test("the open file of a patient added offline stays as it is when the clinic gives the patient an id", async ({
  page,
  context,
  clinic,
}) => {
  await openAs(page, "reception", "/app/reservations");
  // The new tab below opens without a network and depends on the session that the browser has
  // kept, so this has to be waited for before the cut.
  await sessionIsKept(page);
  await page.getByRole("button", { name: "إضافة", exact: true }).click();
  await page.getByLabel("الاسم الكامل").fill("حيدر صالح");
  await page.getByLabel("رقم الهاتف").fill("0770 111 2233");
  await page.getByRole("button", { name: "ذكر" }).click();
  await page.getByLabel("الشكوى الرئيسية").fill("Broken tooth");
  // Cut only now, so that the form was filled online and the save finds no network. The patient
  // therefore gets an address with a pending id.
  await cutNetwork(context);
  await page.getByRole("button", { name: "حفظ المريض" }).click();
  await expect(page).toHaveURL(/\/app\/profiles\?id=pending/);
  await expect(page.getByText("Broken tooth").first()).toBeVisible();

  // A second tab has to build the patient's file from what the device keeps, without anything that
  // the first page held in memory. The low window makes sure that there is something to scroll.
  const tab = await context.newPage();
  await tab.setViewportSize({ width: 390, height: 400 });
  await tab.goto(page.url());
  await page.close();
  await expect(tab.getByRole("heading", { name: "حيدر صالح" })).toBeVisible();
  // The number is shown in its international form, while the link dials the local digits.
  const phone = tab.getByRole("link", { name: "+964 770 111 2233" });
  await expect(phone).toHaveAttribute("href", "tel:07701112233");
  await beginIllness(tab, "بدأ الألم");
  expect(await scrolled(tab)).toBeGreaterThan(0);
  // A handle stays with this one element, whereas a locator would find a replacement just as well.
  // If the file were built anew for the new id, the handle's element would no longer be connected.
  const file = await tab.locator("[data-role=profile-root]").elementHandle();

  await joinNetwork(context);
  await expect(tab).not.toHaveURL(/pending/, SENT_BY);
  // The phone number is how the test learns the id that the clinic gave. It is the only patient
  // expected under it, and the first answer is taken.
  const [{ id }] = await clinic.ask("reception", "GET", "/patients?q=07701112233");
  await expect(tab).toHaveURL(`${clinic.url}/app/profiles?id=${id}`);
  expect(await file?.evaluate((shown) => shown.isConnected)).toBe(true);
  // The half typed text was never saved, so it can be here only if the open form itself was kept.
  await expect(illness(tab)).toHaveValue("بدأ الألم");
  // A little less than before, because the notice about the missing network is gone.
  expect(await scrolled(tab)).toBeGreaterThan(0);

  // The new address replaced the old one, so the way back leads to the list.
  await tab.getByRole("button", { name: "رجوع", exact: true }).click();
  await expect(tab).toHaveURL(`${clinic.url}/app/profiles`);
});

test("a half typed prescription is there again for the person who began it, and for nobody else", async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 600 });
  await openAs(page, "dentist", "/app");
  await page.getByRole("button", { name: "المرضى" }).click();
  await firstPatient(page).click();
  await expect(page).toHaveURL(/\/app\/profiles\?id=/);
  // The section in the address brings the page down to the prescriptions, and the same address
  // serves the second person below.
  const address = `${page.url()}&section=advice`;
  await page.goto(address);
  // The address names the section until the whole file is read.
  await expect(page).not.toHaveURL(/section=/);
  await page.getByRole("button", { name: "+ إضافة دواء" }).click();
  const notes = page.getByRole("textbox", { name: "ملاحظة للطاقم" });
  await notes.fill("بعد الأكل");
  const place = await scrolled(page);
  // A position well away from the top gives the later comparison a meaning, because a chart that
  // merely opens at its beginning would be at 0.
  expect(place).toBeGreaterThan(300);

  await page.getByRole("button", { name: "المرضى", exact: true }).click();
  await firstPatient(page).click();
  await expect(notes).toHaveValue("بعد الأكل");
  // A precision of -1 allows a difference of less than 5 pixels. It is polled because the position
  // can be restored a little after the text.
  await expect.poll(() => scrolled(page)).toBeCloseTo(place, -1);

  await signOut(page);
  await signIn(page, "owner");
  await page.goto(address);
  // The button shows that this part of the chart is there. Without that wait the count of 0 would
  // also hold on a page that is still loading.
  await expect(page.getByRole("button", { name: "+ إضافة دواء" })).toBeVisible();
  await expect(notes).toHaveCount(0);
});

test("the first chart of the day can be opened when the network is gone already", async ({
  page,
  context,
}) => {
  // The wait begins before the app is opened, since the chart's code is fetched without anybody
  // opening a chart and the response could otherwise be missed.
  const chartCode = page.waitForResponse(/\/PatientProfile-.*\.js/);
  await openAs(page, "dentist", "/app");
  await chartCode;
  // Both the code and the list must be on the device before the network goes, because neither can
  // be fetched afterwards.
  await isKept(page, "listPatients");
  await goOffline(context);
  await page.getByRole("button", { name: "ملفات المرضى" }).click();
  const patient = firstPatient(page);
  // The name is read from the list, whoever stands first, and is then expected as the chart's
  // heading.
  const name = await patient.locator("[data-autodir]").first().innerText();
  await patient.click();
  await expect(page.getByRole("heading", { name })).toBeVisible();
});

test("when the chart's code can't be fetched the page says so, and tries again when asked to", async ({
  page,
  context,
  clinic,
}) => {
  const path = "/assets/PatientProfile-*";
  // The rule comes before the app is opened, because the app fetches this code early and would
  // otherwise already have it.
  await clinic.rule({ path, drop: "before" });
  await openAs(page, "dentist", "/app");
  await page.getByRole("button", { name: "ملفات المرضى" }).click();
  await firstPatient(page).click();
  await expect(page.getByRole("heading", { name: "تعذّر فتح الملف" })).toBeVisible();

  // Whoever adds a patient now learns that the patient is saved.
  await sessionIsKept(page);
  await cutNetwork(context);
  await addPatient(page, "حيدر صالح");
  // The chart still can't be shown, so the heading names the patient and says that the file is
  // saved on this device.
  await expect(page.getByRole("heading", { name: "ملف حيدر صالح محفوظ على هذا الجهاز" })).toBeVisible();
  await joinNetwork(context);
  await clinic.rule({ path, times: 0 });
  const chart = page.locator("[data-role=profile-root]");
  // The page may have tried by itself meanwhile, and the button is gone then.
  await page.getByRole("button", { name: "أعد المحاولة" }).or(chart).first().dispatchEvent("click");
  await expect(chart).toBeVisible();
});
