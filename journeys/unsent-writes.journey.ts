// What is being saved is lost neither by signing out, nor by loading or closing the page, nor in a second tab.
import type { Page } from "@playwright/test";
import { putBooking } from "../platform/records-fixture.ts";
import { expect, signIn, signOut, test } from "./clinic.ts";
import { everythingIsSent, goOffline, joinNetwork, SENT_BY, syncChip, writesOf } from "./network.ts";
import { noteField, openNotes, patientWhoOwes, press, tooth, writeNote } from "./records.ts";

test("signing out while three arrivals are being saved asks first, and staying saves them all", async ({
  page,
  clinic,
}) => {
  const names = ["نور عادل", "زينة فاضل", "حيدر صالح"];
  // The ids come back in the order of the names, so the writes expected at the end can be compared
  // in click order.
  const ids = names.map((nameAr) => putBooking(clinic.platform, { nameAr }));
  await signIn(page, "reception");
  // Counted after the sign-in and handed to writesOf below, so the comparison starts with the
  // arrivals.
  const before = (await clinic.requests("/api/staff/")).length;
  const mayGo = Promise.withResolvers<void>();
  // Each arrival waits here on one shared promise, so all three are still unanswered when the
  // sign-out begins. Without the hold they could be finished by then, and the dialog would have no
  // 3 changes to name.
  await page.route(/\/arrive$/, async (route) => {
    await mayGo.promise;
    await route.fallback();
  });
  for (const name of names) {
    await page.getByRole("article", { name }).getByRole("button", { name: "وصل" }).click();
  }
  await signOut(page);
  const question = page.getByRole("dialog", { name: "3 تغييرات لم تُرسل بعد" });
  await question.getByRole("button", { name: "البقاء في الحساب" }).click();
  // The requests are let go only after the choice to stay. One resolve frees all three handlers,
  // and a handler that starts later passes straight through.
  mayGo.resolve();
  await expect
    .poll(() => writesOf(clinic, before))
    .toEqual(ids.map((id) => `POST /reservations/${id}/arrive 200`));
  await expect(syncChip(page)).toBeHidden(SENT_BY);
});

test("signing out without a network says first that nobody could sign in again, and where a half-written note is", async ({
  page,
  context,
  clinic,
}) => {
  const { id } = await patientWhoOwes(clinic, "أحمد علي");
  await signIn(page, "dentist");
  await openNotes(page, id);
  await page.locator("[data-role=empty-add-notes]").click();
  await noteField(page).fill("يخاف من الإبرة");
  // The way out is known before the network goes.
  await page.getByRole("button", { name: "حسابي" }).click();
  const leave = page.locator("[data-account-logout]");
  await expect(leave).toBeVisible();
  await goOffline(context);
  await leave.click();
  const question = page.getByRole("dialog", { name: "لا يوجد اتصال بالعيادة الآن" });
  // The name stands between U+2068 and U+2069, the Unicode marks that isolate its text direction.
  // They are part of the text, so a pattern without them would not match.
  await expect(question).toContainText(/تجده في ملف \u2068أحمد علي\u2069/);
  await question.getByRole("button").first().click();
  await expect(noteField(page)).toHaveValue("يخاف من الإبرة");

  await joinNetwork(context);
  // The draft is emptied first, so no half-written note is left when this second sign-out runs
  // with the network back.
  await noteField(page).fill("");
  await signOut(page);
  await expect(page).toHaveURL(/\/go$/);
});

/** The clinic gets what matches, but its answer never reaches the page. */
async function loseAnswers(page: Page, path: RegExp): Promise<() => number> {
  let count = 0;
  await page.route(path, async (route) => {
    // Reads pass untouched. For other methods route.fetch gets the clinic's answer, but the route
    // is never fulfilled, so the page goes on waiting.
    if (route.request().method() === "GET") return route.fallback();
    await route.fetch();
    // Counted after the fetch, so a count of 1 means that the clinic has already answered.
    count += 1;
  });
  return () => count;
}

test("a note is saved once when the page is loaded anew before the answer", async ({ page, clinic }) => {
  const { id } = await patientWhoOwes(clinic, "نور عادل");
  await signIn(page, "dentist");
  await openNotes(page, id);
  const asked: string[] = [];
  // With a listener in place, Playwright leaves dialogs to it, and an unanswered one would block
  // the reload. Their types are kept to show at the end that leaving the page raised no question.
  page.on("dialog", (dialog) => {
    asked.push(dialog.type());
    void dialog.accept();
  });
  const lost = await loseAnswers(page, /\/annotations$/);
  await writeNote(page, "يخاف من الإبرة");
  await expect.poll(lost).toBe(1);
  // The route has to go before the reload, or the repeated write would lose its answer too.
  await page.unrouteAll();
  await page.reload();
  // Two writes are expected for one note: the one whose answer was lost and its repeat after the
  // reload. The clinic must still list a single note.
  await expect
    .poll(async () => (await writesOf(clinic)).filter((write) => /annotations/.test(write)))
    .toHaveLength(2);
  await everythingIsSent(page);
  expect(await clinic.ask("dentist", "GET", `/patients/${id}/annotations`)).toHaveLength(1);
  expect(asked).toEqual([]);
});

test("of two changes of a tooth in two tabs the newer one counts, also when the first tab is closed", async ({
  page,
  context,
  clinic,
}) => {
  const { id } = await patientWhoOwes(clinic, "نور عادل");
  await signIn(page, "dentist");
  const first = await context.newPage();
  for (const tab of [first, page]) {
    await tab.goto(`/app/profiles?id=${id}&section=sp:chart`);
    await tooth(tab, "36").click();
  }

  // The wait is set up before the press, because a request that had already left would be missed.
  const isAsked = first.waitForRequest(/\/teeth\/36/);
  await first.route(/\/teeth\/36/, () => {}); // hangs on its way to the clinic
  await press(first, "تحت المراقبة");
  await isAsked;
  await press(page, "مشكلة");
  // The first tab closes while its "watch" is still hanging. The history must nevertheless hold
  // "watch" and then "problem", so its change has to reach the clinic another way and in the right
  // order.
  await first.close();
  await expect(tooth(page, "36")).toHaveAccessibleName("السن 36 — مشكلة");
  const charted = async () => (await clinic.ask("dentist", "GET", `/patients/${id}/teeth`)).teeth[0]?.history;
  await expect.poll(charted).toMatchObject([{ status: "watch" }, { status: "problem" }]);
  await expect(syncChip(page)).toBeHidden(SENT_BY);
});
