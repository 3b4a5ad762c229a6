// Which screens a person may open, and how they go from one to another without a network.
import type { Page, Route } from "@playwright/test";
import { putBooking } from "../platform/records-fixture.ts";
import { expect, isIn, openAs, signIn, test } from "./clinic.ts";
import { cutNetwork, goOffline, sessionIsKept } from "./network.ts";
import { signInPatient } from "./patients.ts";

const goTo = (page: Page, screen: string) => page.locator(`nav [data-nav=${screen}]`).click();
const openedOffline = (page: Page, screen: string) => page.locator(`[data-offline-route=${screen}]`);
const banner = (page: Page, says: "1" | "back") => page.locator(`[data-offline-banner="${says}"]`);
const unavailable = (page: Page) => page.getByText("تعذّر فتح هذه الشاشة دون اتصال.");

test("a receptionist starts with the bookings, and is refused the screens of other roles", async ({
  page,
  clinic,
}) => {
  // The redirect from /app to the role's first screen has to keep the query, here from=mail.
  await openAs(page, "reception", "/app?from=mail");
  await expect(page).toHaveURL(`${clinic.url}/app/reservations?from=mail`);
  await isIn(page, "reception");
  const refused = ["invoices", "analytics"];
  for (const screen of refused) {
    await page.goto(`/app/${screen}`);
    await expect(page.getByText("لا صلاحية لهذه الشاشة.")).toBeVisible();
    // The refusal is shown at the address that was asked for, without a redirect. This also leaves
    // each refused screen as a step in the history, which the step back below relies on.
    await expect(page).toHaveURL(`${clinic.url}/app/${screen}`);
  }
  await page.goto("/app/comms");
  await expect(page).toHaveURL(`${clinic.url}/app/chats`);
  // Going back lands on analytics, the last refused screen, so /app/comms has left no step of its
  // own between analytics and the chats.
  await page.goBack();
  await expect(page).toHaveURL(`${clinic.url}/app/analytics`);
  // A refused screen must not even ask the server for its data, so the clinic has seen no request
  // for either path.
  for (const screen of refused) expect(await clinic.requests(`/api/staff/${screen}`)).toEqual([]);
});

test("without a network people can go from screen to screen, and nothing that they typed is lost when it is back", async ({
  page,
  context,
  clinic,
}) => {
  putBooking(clinic.platform, { nameAr: "زينة فاضل", status: "arrived" });
  // The wait is set up before signing in, because the code of the add screen may arrive at any
  // moment afterwards. It is awaited before the network goes, as the add screen is opened offline
  // further down and needs that file.
  const otherScreen = page.waitForResponse(/add\.page.*\.js/);
  await signIn(page, "dentist");
  await expect(page.getByText("زينة فاضل")).toBeVisible();
  await goTo(page, "chats");
  await expect(page.locator("[data-chats-screen]")).toBeVisible();
  await otherScreen;
  await goOffline(context);
  await expect(banner(page, "1")).toBeVisible();

  // The booking was on the home screen while there was a network, so it has to be there offline
  // too, although nothing can be fetched now.
  await goTo(page, "home");
  await expect(openedOffline(page, "home").getByText("زينة فاضل")).toBeVisible();
  // pushState changes the address without loading a document, which would need the network.
  // Analytics can't be shown offline, but its full address has to be kept: once the network is
  // back the screen opens by itself, with the same query and hash.
  await page.evaluate(() => history.pushState(null, "", "/app/analytics?from=2026-01#app"));
  await expect(unavailable(page)).toBeVisible();
  await context.setOffline(false);
  await expect(page.locator("[data-screen-section=head]")).toBeVisible();
  await expect(page).toHaveURL(`${clinic.url}/app/analytics?from=2026-01#app`);
  await expect(page.locator("[data-offline-banner], [data-offline-route]")).toHaveCount(0);

  // The second time offline is about typed text: the name is left half written in the offline
  // form, and has to move into the online one.
  await goOffline(context);
  await goTo(page, "add");
  const name = openedOffline(page, "add").getByLabel("الاسم الكامل");
  await name.fill("حيدر صا");
  await context.setOffline(false);
  // Counted before the press, so that a higher number afterwards proves that the page has asked
  // for the session again. The exact number is left open, because earlier requests have been
  // counted too.
  const before = (await clinic.requests("/api/staff/session")).length;
  await banner(page, "back").getByRole("button", { name: "تحديث" }).click();
  await expect(page.locator("[data-offline-banner]")).toHaveCount(0);
  await expect.poll(async () => (await clinic.requests("/api/staff/session")).length).toBeGreaterThan(before);
  // The same label is now looked up in the whole page and no longer inside the offline route,
  // which shows that the draft has reached the ordinary form.
  await expect(page.getByLabel("الاسم الكامل")).toHaveValue("حيدر صا");
});

test("an installed app that starts without a network opens the screen of its address", async ({
  page,
  context,
  remotePages,
}) => {
  // Signing in needs the network, so this and the wait for the kept session have to come before
  // the cut.
  await signIn(page, "dentist", remotePages);
  await sessionIsKept(page);
  await cutNetwork(context);
  // The query begins at the first question mark, so the value of "offline" is all of
  // /app/profiles?id=7, with its own question mark. The app has to take that value as its address,
  // not only show the screen.
  await page.goto(`${remotePages}/app?offline=/app/profiles?id=7`);
  await expect(openedOffline(page, "profiles")).toBeVisible();
  await expect(page).toHaveURL(`${remotePages}/app/profiles?id=7`);
  await expect(banner(page, "1")).toBeVisible();
});

test("a screen's second address adds no step to go back to", async ({ page, context, clinic }) => {
  await signIn(page, "dentist");
  // A new tab has no earlier step in its history. If the redirect from comms to chats added one,
  // the app would have a step to go back to and would show its back button.
  const tab = await context.newPage();
  await tab.goto("/app/comms");
  await expect(tab).toHaveURL(`${clinic.url}/app/chats`);
  await expect(tab.locator("[data-chats-screen]")).toBeVisible();
  await expect(tab.locator("[data-role=app-back]")).toHaveCount(0);
});

test("a late answer about a missing screen doesn't interrupt what the person does meanwhile", async ({
  page,
  context,
}) => {
  // The home screen's code is answered with 404 until the route is removed further down. Each
  // attempt to open home before that fails and makes the page ask the server about /app.
  await context.route(/home\.page.*\.js/, (route) => route.fulfill({ status: 404 }));
  await openAs(page, "dentist", "/app/settings");
  await isIn(page, "dentist");
  const marked = page.locator("html[data-same-document]");
  // The mark lives only as long as this document. A reload at any point would lose it, and the
  // last check would find no marked element.
  await page.evaluate(() => document.documentElement.setAttribute("data-same-document", ""));
  // The HEAD requests for /app are held here unanswered, so that the test decides when and how
  // each one ends. Other requests for that address go on as usual.
  const asked: Route[] = [];
  await context.route(/\/app$/, (route) => {
    if (route.request().method() === "HEAD") asked.push(route);
    else return route.continue();
  });

  await goTo(page, "home");
  await expect.poll(() => asked.length).toBe(1);
  // The person leaves while the first question is still open, so its answer comes too late to
  // matter to them.
  await page.goBack();
  await expect(page.locator("[data-screen-section=greeting]")).toHaveCount(0);
  // Set up before the held request is let go, because the page may ask for the file again as soon
  // as it has its answer.
  const secondTry = page.waitForResponse(/home\.page.*\.js/);
  await asked[0]?.continue(); // The server answers, but the file is missing.
  await secondTry;

  // Registered early, because on a slow machine the page may give the request up by itself.
  const isCut = page.waitForEvent("requestfailed", (request) => request.method() === "HEAD");
  await page.goForward();
  await expect.poll(() => asked.length).toBe(2);
  await page.goBack();
  // From here on the file can be loaded, so the next step forward really opens home while the
  // second question is still open. Its failure then arrives on a working screen.
  await context.unroute(/home\.page.*\.js/);
  await page.goForward();
  // A handle stays with this one element, whereas a locator would also find a new greeting drawn
  // in its place. So isConnected below tells whether the screen was left alone.
  const greeting = await page.locator("[data-screen-section=greeting]").elementHandle();
  await asked[1]?.abort(); // as if there were no network
  await isCut;
  // The timeout is set inside an animation frame, so it runs after that frame. This gives the page
  // time to react to the failed request before the greeting is checked.
  await page.evaluate(() => new Promise((painted) => requestAnimationFrame(() => setTimeout(painted))));
  expect(await greeting?.evaluate((element) => element.isConnected)).toBe(true);
  await expect(marked).toHaveCount(1);
});

test("when an app update has removed a screen's old file, people can finish writing before they reload", async ({
  page,
  context,
}) => {
  // Stands for the update: the home file is missing for the open page, and is found once a new
  // document is asked for.
  let isFresh = false;
  await context.route(/home\.page.*\.js/, (route) =>
    isFresh ? route.continue() : route.fulfill({ status: 404 }),
  );
  await openAs(page, "dentist", "/app/add");
  const name = page.getByLabel("الاسم الكامل");
  await name.fill("حيدر صا");
  // Registered after the page has opened, so that the first load doesn't count. Going from screen
  // to screen inside the app makes no navigation request, so only a real reload turns the flag on.
  page.on("request", (request) => {
    if (request.isNavigationRequest()) isFresh = true;
  });
  await goTo(page, "home");
  const reload = page.getByRole("button", { name: "إعادة التحميل" });
  await expect(reload).toBeVisible();
  // The failed screen must not cost the draft: one step back, the form still has the name.
  await page.goBack();
  await expect(name).toHaveValue("حيدر صا");
  // The field is emptied first, so that nothing unfinished is left on the page when it reloads.
  await name.fill("");

  await goTo(page, "home");
  await reload.click();
  await expect(page.locator("[data-screen-section=greeting]")).toBeVisible();
});

test("when an app update has removed a part that wasn't loaded yet, people finish writing and reload", async ({
  page,
  context,
}) => {
  const updated = page.getByRole("alert").filter({ hasText: "تعذّر الفتح لأن التطبيق تم تحديثه" });
  const reload = page.getByRole("button", { name: "إعادة التحميل" });
  // One part belongs to the staff's app and the other to the patient's portal. The route is set on
  // the context, so it holds for both pages of this test.
  const parts = /(AccountDrawer|PlanTab).*\.js/;
  await context.route(parts, (route) => route.fulfill({ status: 404 }));
  await signIn(page, "dentist");
  await goTo(page, "add");
  const name = page.getByLabel("الاسم الكامل");
  await name.fill("حيدر صا");
  const account = page.getByRole("button", { name: "حسابي" });
  await account.click();
  await expect(updated).toBeVisible();
  await expect(reload).toBeVisible();
  // The message appears beside the form and doesn't replace it, so the name is still in its field.
  await expect(name).toHaveValue("حيدر صا");

  const patient = await context.newPage();
  await signInPatient(patient, "sara");
  const plan = patient.locator("[data-portal-nav-item=plan]");
  await plan.click();
  await expect(patient.getByText("تعذّر الفتح لأن التطبيق تم تحديثه")).toBeVisible();
  // The files have to be available again before the reload is pressed. The portal then starts at
  // the visits, not at the plan, so the plan is pressed a second time.
  await context.unroute(parts);
  await patient.getByRole("button", { name: "إعادة التحميل" }).click();
  await expect(patient.locator("[data-portal-page=visits]")).toBeVisible();
  await plan.click();
  await expect(patient.locator("[data-portal-page=plan]")).toBeVisible();

  // The test presses no reload button here. Once the field is empty, another press on the account
  // button has to end with the drawer open.
  await name.fill("");
  await account.click();
  await expect(page.getByRole("dialog", { name: "حسابي" })).toBeVisible();
});
