// Several people use one browser: nobody sends or sees the data of another, and nobody leaves any behind.
import type { Page } from "@playwright/test";
import { expect, isIn, nameOf, openAs, signIn, signOut, test } from "./clinic.ts";
import { cutNetwork, joinNetwork, SENT_BY, sessionIsKept, syncChip, writesOf } from "./network.ts";
import { addPatient } from "./records.ts";

/** Waits for the list of patients first. */
async function expectListed(page: Page, name: string, count: number): Promise<void> {
  await page.goto("/app/profiles");
  // Without this wait a count of 0 would hold at once, while the list is still empty because it is
  // loading.
  await expect(page.locator("[data-profiles-empty=rows]")).toBeAttached();
  await expect(page.getByText(name)).toHaveCount(count);
}

/** Of all people, in all their databases. */
const copiesOnDevice = (page: Page) =>
  page.evaluate(async () => {
    const answerOf = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => request.addEventListener("success", () => resolve(request.result)));
    let count = 0;
    // The name of a database is optional in the browser's types, hence the default.
    for (const { name = "" } of await indexedDB.databases()) {
      const db = await answerOf(indexedDB.open(name));
      // Opening a transaction on a store that doesn't exist throws, so databases without this one
      // are passed over.
      if (db.objectStoreNames.contains("cache"))
        count += await answerOf(db.transaction("cache").objectStore("cache").count());
      // An open connection would hold up the app when it wants to delete or upgrade the database.
      db.close();
    }
    return count;
  });

// In the first way the dentist signs in over the other person's session, in the second after it
// has ended. The unsent patient must come through both.
for (const way of ["stays signed in", "signs out"]) {
  test(`one person's unsent changes wait while a person of another clinic works and then ${way}`, async ({
    page,
    context,
    clinic,
  }) => {
    // The terms would stop a newcomer first.
    await clinic.ask("secondOwner", "POST", "/consent");
    await clinic.ask("secondOwner", "POST", "/patients", { fullName: "زينة فاضل", sex: "female" });
    await signIn(page, "dentist");
    await sessionIsKept(page);
    await cutNetwork(context);
    await addPatient(page, "حيدر صالح");
    await expect(syncChip(page)).toHaveText("غير متصل · 1 بالانتظار");
    // Ended while the page is cut off, so it can learn of this only when the network is back.
    await clinic.endSession("dentist", "revoke");
    await joinNetwork(context);
    await page.reload();
    await expect(page).toHaveURL(/\/login\?next=%2Fapp%2Fprofiles/);
    await expect(page.getByRole("alert")).toContainText("مريض جديد");
    // The copies of the clinic's answers are gone by now, although the new patient still waits to
    // be sent.
    expect(await copiesOnDevice(page)).toBe(0);
    // A position in the list of staff requests. Passed to writesOf, which reads the same list, it
    // leaves out all that came earlier.
    const before = (await clinic.requests("/api/staff/")).length;

    await signIn(page, "secondOwner");
    await expectListed(page, "حيدر صالح", 0);
    await sessionIsKept(page);
    await cutNetwork(context);
    // Once more without a network, when the list can come only from what the device holds.
    await expectListed(page, "حيدر صالح", 0);
    // No number of waiting changes: the dentist's one is not counted for somebody else.
    await expect(syncChip(page)).toHaveText("غير متصل");
    await joinNetwork(context);
    await expect(syncChip(page)).toBeHidden(SENT_BY);
    if (way === "signs out") {
      await signOut(page);
      await expect(page).toHaveURL(`${clinic.url}/go`);
    }
    // Signing out writes to the exit address itself, so that request is left out. Anything else
    // here would be the dentist's change sent under the wrong name.
    expect((await writesOf(clinic, before)).filter((write) => !write.includes("/superadmin/exit"))).toEqual(
      [],
    );

    await signIn(page, "dentist");
    await expectListed(page, "حيدر صالح", 1);
    // The list may show the patient before the clinic has them.
    await expect.poll(() => clinic.ask("dentist", "GET", "/patients?q=حيدر صالح")).toHaveLength(1);
    // The patient must have reached the dentist's clinic once, and the other clinic not at all.
    expect(await clinic.ask("secondOwner", "GET", "/patients?q=حيدر صالح")).toEqual([]);
  });
}

/** Databases, stored values and cookies with data of the clinic or the person. */
const leftOnDevice = (page: Page) =>
  page.evaluate(async () => {
    const databases = (await indexedDB.databases()).map(({ name }) => name);
    const stored = Object.keys({ ...localStorage, ...sessionStorage }).filter((key) =>
      /^(tvr\.offline|dc_rebook)/.test(key),
    );
    // Takes the names of the cookies without their values. Scripts can't see cookies marked
    // HttpOnly, so those are not covered.
    return [...databases, ...stored, ...(document.cookie.match(/hosted-auth[^=]*/g) ?? [])];
  });

test("with unsent changes the sign-out asks first: staying keeps everything, leaving clears the device", async ({
  page,
  context,
  clinic,
}) => {
  await signIn(page, "owner");
  const account = page.getByRole("button", { name: "حسابي" });
  const lens = page.getByRole("button", { name: "موظف استقبال", exact: true });
  await account.click();
  await lens.click();
  await expect(page).toHaveURL(/\/app\/reservations$/);
  await sessionIsKept(page);
  const before = (await clinic.requests("/api/staff/")).length;
  await cutNetwork(context);
  await addPatient(page, "حيدر صالح");

  await signOut(page);
  const question = page.getByRole("dialog", { name: "لا يوجد اتصال بالعيادة الآن" });
  await expect(question).toContainText("تغيير واحد لم يُرسل بعد");
  await question.getByRole("button", { name: "البقاء في الحساب" }).click();
  // After loading anew the change can come only from the device, no longer from the page's memory.
  await page.reload();
  await expect(syncChip(page)).toHaveText("غير متصل · 1 بالانتظار");
  await account.click();
  // Staying keeps the chosen view of the receptionist as well, not just the unsent change.
  await expect(lens).toHaveAttribute("aria-pressed", "true");
  await page.keyboard.press("Escape");
  // Shows that the check finds something while there is something, so that the empty result after
  // leaving has a meaning.
  expect(await leftOnDevice(page)).not.toEqual([]);

  // A missed visit that was to be booked again, but the appointment book has never read it.
  await page.evaluate(() => sessionStorage.setItem("dc_rebook_b1", JSON.stringify({ name: "نور" })));
  await signOut(page);
  await question.getByRole("button", { name: "الحذف وتسجيل الخروج" }).click();
  await expect(page).toHaveURL(`${clinic.url}/go`);
  // Asked repeatedly, because clearing may still be going on when the address has changed.
  await expect.poll(() => leftOnDevice(page)).toEqual([]);

  await joinNetwork(context);
  await signIn(page, "owner");
  await expectListed(page, "حيدر صالح", 0);
  // Neither the return of the network nor the new sign-in may send the change that was given up.
  expect(await writesOf(clinic, before)).toEqual([]);
});

test("a sign-out closes the browser's other window at once, and the next person finds nothing there", async ({
  page,
  context,
  clinic,
}) => {
  await signIn(page, "dentist");
  const other = await context.newPage();
  await other.goto("/app/add");
  await isIn(other, "dentist");
  const name = other.getByLabel("الاسم الكامل");
  await name.fill("حيدر صالح");

  // The session itself ends only after this answer.
  const mayEnd = Promise.withResolvers<void>();
  // Holds the exit request back before it reaches the clinic. The session is still good there
  // meanwhile, so the other window can't have closed because the clinic refused it something.
  await page.route("**/api/staff/superadmin/exit", async (route) => {
    await mayEnd.promise;
    await route.fallback();
  });
  await signOut(page);
  await expect(other).toHaveURL(`${clinic.url}/go`);
  await expect(name).toHaveCount(0);
  mayEnd.resolve();
  await expect(page).toHaveURL(`${clinic.url}/go`);

  await signIn(page, "reception");
  // This changes the address without loading a document, so whatever the window still had in
  // memory would remain and could show up in the form.
  await other.evaluate(() => history.pushState(null, "", "/app/add"));
  await isIn(other, "reception");
  await expect(name).toHaveValue("");
  await expect(other.getByText(nameOf("dentist"))).toHaveCount(0);
});

test("an answer that comes after the sign-out stores nothing on the device", async ({ page, clinic }) => {
  await openAs(page, "dentist", "/app/profiles");
  const isOut = Promise.withResolvers<void>();
  // The clinic answers while the dentist is still signed in, but the page gets that answer only
  // after the sign-out.
  await page.route(/\/api\/staff\/patients\?q=/, async (route) => {
    const response = await route.fetch();
    await isOut.promise;
    await route.fulfill({ response });
  });
  // Waiting starts before the search is typed, so the answer can't be missed.
  const answer = page.waitForResponse(/\/api\/staff\/patients\?q=/);
  await page.getByRole("searchbox").fill("نور");
  // The sign-out may begin only when the clinic has had the request, or there would be no late
  // answer to test.
  await expect.poll(() => clinic.requests("/api/staff/patients?q=")).toHaveLength(1);
  await signOut(page);
  await expect(page).toHaveURL(`${clinic.url}/go`);
  isOut.resolve();
  expect((await answer).status()).toBe(200);
  await (await answer).finished();
  // Gives the page an idle moment, or a second at most, to do something with the answer. Looking
  // at once could miss a copy that is stored a little later.
  await page.evaluate(() => new Promise((resolve) => requestIdleCallback(resolve, { timeout: 1000 })));
  expect(await leftOnDevice(page)).toEqual([]);
});
