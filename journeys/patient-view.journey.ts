// Dentists decide on a patient's chart what the patient sees in their app.
import type { Page } from "@playwright/test";
import { putPatient } from "../platform/records-fixture.ts";
import { type Clinic, expect, keepSignedIn, openAs, test } from "./clinic.ts";
import { cutNetwork, joinNetwork, SENT_BY } from "./network.ts";

/** Issues the patient's access, signs in as they do, and answers the titles of the advice that they can read. */
async function adviceInPortal(clinic: Clinic, patientId: string): Promise<string[]> {
  // This runs several times for the same patient, so the clinic has to answer with a username also
  // when access was issued before.
  const { user } = await clinic.ask("dentist", "POST", `/patients/${patientId}/portal`);
  const login = await fetch(`${clinic.url}/api/portal/login`, {
    method: "POST",
    body: JSON.stringify({ username: user.username, phone: "07701234567" }),
  });
  // Fetch keeps no cookies here, so the session is carried over by hand. Only the part before the
  // first semicolon is sent back: from "a=b; Path=/" that is "a=b".
  const cookie = login.headers.get("set-cookie")?.split(";")[0] ?? "";
  const answer = await fetch(`${clinic.url}/api/portal/advice`, { headers: { cookie } });
  return (await answer.json()).map(({ titleAr }: { titleAr: string }) => titleAr);
}

async function openView(page: Page, patientId: string) {
  await page.goto(`/app/profiles?id=${patientId}`);
  await page.getByRole("button", { name: "تطبيق المريض" }).click();
  const panel = page.locator("[data-patient-view]");
  // Waits until the panel has its content, so that callers don't act on an empty one.
  await expect(panel).toContainText("إرشادات طبيبك");
  return { panel, advice: panel.locator("[data-pv-section='إرشادات طبيبك']") };
}

/**
 * The advice starts out shared with the patient, so that there is something to hide.
 */
const add = (clinic: Clinic, patientId: string) =>
  clinic.ask("dentist", "POST", "/advice", {
    patientId,
    kind: "routine",
    titleAr: "بعد القلع",
    bodyAr: "لا تمضمض اليوم",
    shareToPatient: true,
  });

test("advice that a dentist hides is gone from the patient's app, and nothing waits for the network", async ({
  page,
  context,
  clinic,
}) => {
  const patientId = putPatient(clinic.platform);
  await add(clinic, patientId);
  // Checked before anything is hidden, because an empty list at the end would otherwise prove
  // nothing.
  expect(await adviceInPortal(clinic, patientId)).toEqual(["بعد القلع"]);
  await keepSignedIn(page, "dentist");
  const { panel, advice } = await openView(page, patientId);
  await panel.getByRole("tab", { name: "تعديل" }).click();

  await cutNetwork(context);
  await advice.getByRole("button", { name: "إخفاء" }).click();
  // The failed change is reported at once and not put aside for later.
  await expect(advice.getByRole("alert")).toContainText("لم يُحفظ التغيير");
  await joinNetwork(context);
  // With the network back the patient still reads the advice, so the refused click wasn't sent
  // afterwards. The dentist has to hide it again.
  expect(await adviceInPortal(clinic, patientId)).toEqual(["بعد القلع"]);

  await advice.getByRole("button", { name: "إخفاء" }).click();
  await expect(advice).toContainText("لا يرى المريض شيئًا في هذا القسم بعد.");
  // One piece of advice less leaves 1 - 1 = 0. The two numbers stand next to each other without a
  // space in the text.
  await expect(panel.locator("[data-pv-count=advice]")).toHaveText("0 إرشاد-1");
  expect(await adviceInPortal(clinic, patientId)).toEqual([]);
});

test("a medicine that a dentist hides stays hidden, although an older change of it waited on the device", async ({
  page,
  clinic,
}) => {
  const patientId = putPatient(clinic.platform);
  await clinic.ask("dentist", "POST", "/regimens", { patientId, drugName: "Amoxicillin" });
  await openAs(page, "dentist", `/app/profiles?id=${patientId}`);
  await page.getByRole("tab", { name: "العلاج والمتابعة" }).click();
  await page.getByRole("button", { name: "الإرشادات والوصفة" }).first().click();
  const onCard = page.getByRole("listitem").filter({ hasText: "Amoxicillin" });
  const changes = { method: "PATCH", path: "/api/staff/regimens/*" };
  // No number of times is given, so each such change is refused until the rule is switched off
  // below.
  await clinic.rule({ ...changes, status: 503 });
  await onCard.getByRole("button", { name: "مخفي" }).click();
  // The card already shows the medicine as visible although the clinic has refused the change,
  // which now waits on the device.
  await expect(onCard).toContainText("ظاهر للمريض");
  /** Of the change that waits. */
  const answers = async () =>
    (await clinic.requests("/api/staff/regimens/"))
      .filter(({ body }) => (body as { clientRef?: string }).clientRef)
      .map(({ status }) => status);
  // The waiting change is recognised by its clientRef. It must have been refused once before the
  // test goes on, or there would be no older change to compete with.
  await expect.poll(answers).toContain(503);

  await page.getByRole("button", { name: "تطبيق المريض" }).click();
  const panel = page.locator("[data-patient-view]");
  await panel.getByRole("tab", { name: "تعديل" }).click();
  const medicines = panel.locator("[data-pv-section='أدويتي']");
  const show = medicines.getByRole("button", { name: "إظهار" });
  // The panel offers to show the medicine, so here it still counts as hidden, unlike on the card.
  await expect(show).toBeVisible();
  // Switched off before the next clicks, so that the panel's own changes get through.
  await clinic.rule({ ...changes, times: 0 });
  await show.click();
  // Showing and then hiding makes "hidden" the dentist's latest decision, while the change that
  // still waits says "visible".
  await medicines.getByRole("button", { name: "إخفاء" }).click();
  await expect(medicines).toContainText("مخفي عن المريض (1)");
  // Only after the older change has been accepted can it have done harm. Asking for the medicine
  // earlier would pass without testing anything.
  await expect.poll(answers, SENT_BY).toContain(200);
  expect(await clinic.ask("dentist", "GET", `/regimens?patientId=${patientId}`)).toMatchObject([
    { shareToPatient: false },
  ]);
});

test("the desk sees the patient's view and reads in Arabic why it can't change it", async ({
  page,
  clinic,
}) => {
  const patientId = putPatient(clinic.platform);
  await add(clinic, patientId);
  await keepSignedIn(page, "reception");
  const { panel, advice } = await openView(page, patientId);
  // Forced, because the click has to reach the tab even when Playwright wouldn't consider it ready
  // to be clicked. The alert then gives the reason.
  await panel.getByRole("tab", { name: "تعديل" }).click({ force: true });
  await expect(panel.getByRole("alert")).toContainText("من صلاحية الطبيب أو صاحب العيادة");
  await expect(advice).toContainText("لا تمضمض اليوم");
  // The text was found first, so the section is loaded and the missing buttons aren't just late.
  await expect(advice.getByRole("button")).toHaveCount(0);
});
