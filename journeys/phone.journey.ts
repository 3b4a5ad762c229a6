// In the phone app: the back button, links that open the app, and files.
import type { Page } from "@playwright/test";
import { installPhone } from "../doubles/phone.ts";
import { readDocx } from "../platform/core/documents/documents-fixture.ts";
import { demoPatients } from "../platform/seed/patients.ts";
import { expect, openAs, signIn, test } from "./clinic.ts";

test.use({ viewport: { width: 390, height: 844 }, hasTouch: true });
test.beforeEach(({ page }) => page.addInitScript(installPhone, {}));

const callsOf = (page: Page, name: string) =>
  page.evaluate((call) => window.phoneDouble?.calls.filter((made) => made.call === call) ?? [], name);

/**
 * The app learns from the event whether it can go back, so the double passes on what the browser's
 * own history says.
 */
const pressBack = (page: Page) =>
  page.evaluate(() =>
    window.phoneDouble?.emit("appEvents.backButton", { canGoBack: window.navigation.canGoBack }),
  );

test("the back button leaves the app on its first page and goes back on a later one", async ({
  page,
  clinic,
}) => {
  await page.goto("/login");
  await expect(page.locator("html")).toHaveAttribute("data-shell", "phone");
  // Waits until the app is up, so that the press doesn't come while it is still starting.
  await expect.poll(() => callsOf(page, "splashScreen.hide")).toHaveLength(1);
  await pressBack(page);
  await expect.poll(() => callsOf(page, "appEvents.exit")).toHaveLength(1);

  await signIn(page, "dentist");
  await page.getByRole("button", { name: "إضافة", exact: true }).click();
  await expect(page).toHaveURL(`${clinic.url}/app/add`);
  await pressBack(page);
  await expect(page).toHaveURL(`${clinic.url}/app`);
  // An exit was recorded on the login page, yet the list is empty: calls are kept in the page, and
  // the sign-in loaded a new one.
  expect(await callsOf(page, "appEvents.exit")).toEqual([]);
});

test("a link to a patient's chart opens inside the app, another site's does not", async ({
  page,
  clinic,
}) => {
  await signIn(page, "dentist");
  // A mark on the root element lasts only as long as the document. Finding it again at the end
  // shows that the link changed the address without loading the page anew.
  await page.evaluate(() => document.documentElement.setAttribute("data-same-document", ""));
  const open = (url: string) =>
    page.evaluate((url) => window.phoneDouble?.emit("appEvents.openedByUrl", { url }), url);

  // The first has another host, the second the right host but plain `http`; neither may move the
  // app.
  await open("https://elsewhere.example/app/settings");
  await open(`http://${new URL(clinic.url).hostname}/app/settings`);
  await expect(page).toHaveURL(`${clinic.url}/app`);

  // `hostname` leaves out any port, and still the app ends at its own address, with the id moved
  // from the path to the query: `/app/profiles/p-17` becomes `/app/profiles?id=p-17`.
  await open(`https://${new URL(clinic.url).hostname}/app/profiles/p-17`);
  await expect(page).toHaveURL(`${clinic.url}/app/profiles?id=p-17`);
  await expect(page.locator("html")).toHaveAttribute("data-same-document", "");
});

test("a file goes to the share sheet", async ({ page }) => {
  const { id, fullName, fullNameAr } = demoPatients.sara;
  await openAs(page, "dentist", `/app/profiles?id=${id}`);
  await page.locator("[data-role=pv-export-word]").click();
  await page.locator("[data-role=pv-export-generate]").click();
  await expect(page.getByText("الملف جاهز.")).toBeVisible();

  const name = `Patient profile ${fullName}.docx`;
  const path = `tavrin-exports/${name}`;
  const written = await callsOf(page, "files.writeToCache");
  // The file's content is in the same call, so only the path is compared here; the list must still
  // have exactly one entry.
  expect(written).toMatchObject([{ with: { path } }]);
  const { base64 } = (written[0]?.with ?? {}) as { base64: string };
  expect(readDocx(Buffer.from(base64, "base64")).join("\n")).toContain(fullNameAr);
  const shared = { title: name, address: `file:///cache/${path}`, dialogTitle: "اختر مكان حفظ الملف" };
  expect(await callsOf(page, "sharing.share")).toEqual([{ call: "sharing.share", with: shared }]);
});
