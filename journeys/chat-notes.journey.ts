// Notes on patients, seen where the staff write to each other.
import type { Page } from "@playwright/test";
import { demoPatients } from "../platform/seed/patients.ts";
import { expect, openAs, test } from "./clinic.ts";
import { cutNetwork, syncChip } from "./network.ts";

const BODY = "تتصل بالمختبر قبل الخميس";

/**
 * Searches only the region of highlighted notes, because the same text can also stand elsewhere on
 * the page.
 */
const highlighted = (page: Page) => page.getByRole("region", { name: "الملاحظات البارزة" }).getByText(BODY);
const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();

test("a colleague hides a highlighted note from their own screens, and its author still has it", async ({
  page,
  browser,
  clinic,
}) => {
  await openAs(page, "dentist", `/app/chats?patient=${demoPatients.sara.id}`);
  await press(page, "كتابة ملاحظة");
  await page.getByRole("textbox", { name: "اكتب ملاحظة…" }).fill(BODY);
  await page.keyboard.press("Enter");
  const note = page
    .getByRole("region", { name: "ملاحظة جديدة" })
    .getByRole("listitem")
    .filter({ hasText: BODY });
  await expect(note).toContainText(demoPatients.sara.fullNameAr);
  // A new note is not highlighted by itself; its author has to press for it.
  await expect(highlighted(page)).toHaveCount(0);
  await note.getByRole("button", { name: "إبراز" }).click();
  await expect(highlighted(page)).toBeVisible();

  // A separate context, so that the owner has a session and storage apart from the dentist's.
  const phone = await browser.newContext({
    ...{ baseURL: clinic.url, locale: "ar-IQ", viewport: { width: 390, height: 800 } },
  });
  const colleague = await phone.newPage();
  // Runs before the page's own scripts on every load, so the value is already there when the app
  // first starts.
  await colleague.addInitScript(() => localStorage.setItem("dc_theme_seen", "1"));
  await openAs(colleague, "owner", "/app/chats");
  await expect(highlighted(colleague)).toBeVisible();
  await press(colleague, "كل الملاحظات");
  // Looked up again at each use, so the same locator later shows that the note has left the list.
  const seen = colleague.getByRole("dialog").getByRole("listitem").filter({ hasText: BODY });
  await seen.getByRole("button", { name: "إخفاء عنّي" }).click();
  await expect(colleague.getByText("أُخفيت من شاشاتك")).toBeVisible();
  await expect(seen).toHaveCount(0);
  // The dialog is closed first: searching by role skips what is hidden from assistive technology,
  // as a page behind a dialog may be, and the count of 0 would then prove nothing.
  await colleague.keyboard.press("Escape");
  await expect(highlighted(colleague)).toHaveCount(0);

  // Without loading anew, the author's page could merely be showing what it had before the
  // colleague hid the note.
  await page.reload();
  await expect(highlighted(page)).toBeVisible();
  await phone.close();
});

test("a note whose answer was lost, sent for another patient, leaves the first one's file as it was", async ({
  page,
  clinic,
}) => {
  const { sara, ahmed } = demoPatients;
  await openAs(page, "dentist", `/app/chats?patient=${sara.id}`);
  await press(page, "كتابة ملاحظة");
  const field = page.getByRole("textbox", { name: "اكتب ملاحظة…" });
  // The pattern names no patient, so the same rule can be laid down and lifted whichever file the
  // note goes to.
  const write = { method: "POST", path: "/api/staff/patients/*" };
  await clinic.rule({ ...write, drop: "after", status: 502 });
  await field.fill(BODY);
  await page.keyboard.press("Enter");
  await expect(page.getByText("لم يتأكّد الحفظ")).toBeVisible();
  // Answers come through again before the second patient is chosen, so the only doubt left is
  // about Sara's note.
  await clinic.rule({ ...write, times: 0 });

  await page.getByRole("combobox").fill(ahmed.fullNameAr);
  await page.getByRole("option", { name: ahmed.fullNameAr }).click();
  await field.fill("حساسية من البنسلين");
  await page.keyboard.press("Enter");
  // The lost answer belonged to a note that was saved, and the page must say in whose file it is.
  await expect(page.getByText(`ما أدخلته أولاً في ملف ${sara.fullNameAr}`)).toBeVisible();
  // Takes the last entry of the file, and throws if there is none. Sara's must still be the first
  // text, and Ahmed's the second.
  const newest = async ({ id }: { id: string }) =>
    (await clinic.ask("dentist", "GET", `/patients/${id}/annotations`)).at(-1).body;
  expect(await Promise.all([sara, ahmed].map(newest))).toEqual([BODY, "حساسية من البنسلين"]);
});

test("on a phone the back button leads from a conversation to the list, however it was left before", async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 800 });
  // Opened before the chats, so that the history has a page behind the list to go back to.
  await openAs(page, "dentist", "/app");
  await page.goto("/app/chats");
  const sara = page.getByRole("button", { name: demoPatients.sara.fullNameAr });
  const conversation = page.getByRole("heading", { name: demoPatients.sara.fullNameAr });

  await sara.click();
  await expect(conversation).toBeVisible();
  await page.goBack();
  // Going back must also return the focus to the entry from which the conversation was opened.
  await expect(sara).toBeFocused();

  await sara.click();
  await press(page, "كتابة ملاحظة");
  await page.getByRole("button", { name: "فتح ملف المريض" }).first().click();
  await expect(page.locator("[data-role=profile-root]")).toBeVisible();
  await page.goBack();
  // This time the list is reached by a button instead of the back button. The next step back must
  // lead out to /app, not into the conversation again.
  await press(page, "المحادثات");
  await expect(sara).toBeVisible();
  await page.goBack();
  await expect(page).toHaveURL(/\/app$/);
});

test("on a phone without a network one can still write, above the navigation", async ({ page, context }) => {
  await page.setViewportSize({ width: 390, height: 800 });
  await openAs(page, "dentist", "/app/chats?thread=all");
  const field = page.getByRole("textbox", { name: "اكتب رسالة…" });
  await expect(field).toBeVisible();
  await cutNetwork(context);
  await field.fill("وصلت القوالب");
  await page.keyboard.press("Enter");
  await expect(page.locator("[data-offline-banner]")).toBeVisible();
  await expect(syncChip(page)).toBeVisible();
  const message = page.locator("[data-msg-id]").last();
  await expect(message).toContainText("وصلت القوالب");
  // Neither the notice above nor what floats below covers them.
  const edges = async () => {
    // The order is that from top to bottom: message, field, chip. Their upper and lower edges in
    // one row must therefore rise. Edges of 500, 540, 600, 640, 700, 730 pass; a chip starting at
    // 630 would put 630 after 640 and fail.
    const boxes = [message, field, syncChip(page)].map((element) => element.boundingBox());
    // A field or chip that is not drawn gives 0, which breaks the rising order as well.
    return (await Promise.all(boxes)).flatMap((box) => (box ? [box.y, box.y + box.height] : [0]));
  };
  // Measured again until it holds, since the layout can still move after the notice appears. The
  // comparison function is needed because sorting goes by text otherwise, with 1000 before 90.
  await expect(async () => {
    const found = await edges();
    expect(found).toEqual(found.toSorted((one, other) => one - other));
  }).toPass();
});
