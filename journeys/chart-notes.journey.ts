// Staff write to each other about a patient, and plan the treatment.
import type { Locator, Page } from "@playwright/test";
import { demoPatients } from "../platform/seed/patients.ts";
import type { PlanStep } from "../src/data/records/patients.ts";
import { expect, openAs, test } from "./clinic.ts";
import { cutNetwork, isKept, joinNetwork, SENT_BY } from "./network.ts";

const { id, fullNameAr } = demoPatients.sara;
/**
 * The note's id is not known to the tests, so this text is what they find it by, on screens and in
 * the clinic's answers.
 */
const BODY = "تتصل بالمختبر قبل الخميس";

/**
 * Looked up anew at each use, and by part of the text, so it finds the note on any page given.
 */
const row = (page: Page) => page.locator("[data-ann-row]", { hasText: BODY });
/**
 * Exact, because names otherwise match in part: "حذف" is also contained in "نعم، احذف".
 */
const press = (place: Page | Locator, name: string) =>
  place.getByRole("button", { name, exact: true }).click();

/**
 * The second argument is the name of a button in the composer that sets who sees the note. Waiting
 * for the row works without a network too, as the note then shows as pending.
 */
async function write(page: Page, visibility: string): Promise<void> {
  await press(page.locator("[data-note-composer]"), visibility);
  await page.getByRole("textbox", { name: "اكتب ملاحظة…" }).fill(BODY);
  await press(page, "إرسال");
  await expect(row(page)).toBeVisible();
}

test("a pinned note shows wherever it matters until its author deletes it", async ({
  page,
  browser,
  clinic,
}) => {
  await openAs(page, "dentist", "/app");
  await press(page, "ملفات المرضى");
  await page.getByText(fullNameAr).first().click();
  await press(page, "ملاحظات واستفسارات");
  await press(page, "للاستقبال");
  await write(page, "مثبّت");
  await expect(page.locator("[data-role=summary-card]")).toContainText(BODY);

  // A context of its own has its own cookies, so the receptionist can be signed in while the
  // dentist's page stays open.
  const desk = await (await browser.newContext({ baseURL: clinic.url, locale: "ar-IQ" })).newPage();
  await openAs(desk, "reception", `/app/profiles?id=${id}&section=notes`);
  // A list demands exactly these buttons: the receptionist may archive the note, but neither
  // change nor delete it.
  await expect(row(desk).getByRole("button")).toHaveText(["أرشفة"]);
  const alerts = await clinic.ask("reception", "GET", "/notifications");
  // The note must have alerted the reception. If it had not, alert would be undefined and the next
  // line would throw.
  const alert = alerts.find(({ body }: { body: string }) => body === BODY);
  await clinic.ask("reception", "PATCH", `/notifications/${alert.id}`, { done: true });

  await page.locator("[data-nav=home]").click();
  await page.locator("[data-band-toggle=current]").click();
  await expect(page.locator("[data-note-id]", { hasText: BODY })).toBeVisible();
  await page.goto(`/app/profiles?id=${id}&section=notes`);
  // The tick comes from the receptionist's alert, which was marked as done above.
  await expect(row(page)).toContainText("تم ✓");
  await press(row(page), "حذف");
  await press(row(page), "نعم، احذف");
  await expect(page.getByText("تم حذف الملاحظة")).toBeVisible();
  await expect(page.getByText(BODY)).toHaveCount(0);
  await desk.reload();
  await expect(desk.getByRole("button", { name: "＋ إضافة ملاحظة" })).toBeVisible();
  await desk.context().close();
});

test("a note written without a network can be changed as soon as the clinic has it", async ({
  page,
  context,
  clinic,
}) => {
  await openAs(page, "dentist", `/app/profiles?id=${id}&section=notes`);
  await isKept(page, "getAnnotations");
  await cutNetwork(context);
  await write(page, "خاص");
  await expect(row(page)).toContainText("بانتظار المزامنة");
  // Until the clinic has the note there is nothing to press on it, so it can be neither changed
  // nor deleted.
  await expect(row(page).getByRole("button")).toHaveCount(0);

  await joinNetwork(context);
  await expect(row(page).getByRole("button", { name: "تعديل" })).toBeVisible(SENT_BY);
  await press(row(page), "تعديل");
  // The composer's field has the same label, and filling fails when several fields match, so one
  // has to be picked.
  await page.getByRole("textbox", { name: "اكتب ملاحظة…" }).first().fill(`${BODY} صباحاً`);
  await press(page, "حفظ");
  await expect(page.getByText(`${BODY} صباحاً`)).toBeVisible();
  // Selects by the beginning of the text, so an unchanged note or a second copy would show up as
  // another entry. It is polled because the page may show the new text before the clinic has it.
  const saved = async () => {
    const notes: { body: string }[] = await clinic.ask("dentist", "GET", `/patients/${id}/annotations`);
    return notes.map(({ body }) => body).filter((body) => body.startsWith(BODY));
  };
  await expect.poll(saved).toEqual([`${BODY} صباحاً`]);
});

test("a treatment plan moves on by one stage, although an answer gets lost and a colleague advances it too", async ({
  page,
  clinic,
}) => {
  const steps = `/patients/${id}/plan-steps`;
  // Gives the title of each stage that is not archived, such as { current: "A", next: "B" }. A
  // stage without a step is missing from the result, which the comparisons below rely on.
  const live = async () => {
    const all: PlanStep[] = await clinic.ask("dentist", "GET", steps);
    return Object.fromEntries(
      all.filter((step) => !step.archivedAt).map(({ stage, title }) => [stage, title]),
    );
  };
  const { current, next } = await live();
  await openAs(page, "dentist", `/app/profiles?id=${id}`);
  await page.locator("[data-role=plan-tab]").click();
  const plan = page.locator("[data-role=plan-panel]");

  // The clinic advances the plan, but two answers are lost. With A as current and B as next, the
  // plan must still end as { past: A, current: B }, not one stage further.
  await clinic.rule({ path: `/api/staff${steps}/advance`, drop: "after", status: 502, times: 2 });
  await press(plan, "تقديم الخطة");
  await press(plan, "تقديم الخطة");
  await expect(page.getByRole("alert")).toContainText("لم يتأكّد الحفظ");
  await press(plan, "تقديم الخطة");
  await expect(page.getByText("تقدّمت الخطة")).toBeVisible();
  expect(await live()).toEqual({ past: current, current: next });

  await press(plan, "تقديم الخطة");
  // The colleague advances the plan between the dentist's two presses and then adds a new next
  // step. If the second press advanced it again, the new step would become current. Instead B is
  // past, "مراجعة" stays next and nothing is current.
  await clinic.ask("reception", "POST", `${steps}/advance`, {});
  await clinic.ask("reception", "POST", steps, { stage: "next", title: "مراجعة", notes: "" });
  await press(plan, "تقديم الخطة");
  await expect(plan).toContainText("مراجعة");
  expect(await live()).toEqual({ past: next, next: "مراجعة" });
});
