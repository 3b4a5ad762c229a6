// Who may enter the workspace, and who is sent away.
import { seats } from "../platform/seed/people.ts";
import { emailOf, enterPassword, expect, isIn, signIn, test } from "./clinic.ts";
import { cutNetwork, joinNetwork, sessionIsKept } from "./network.ts";

test("a person who has left the clinic's staff can open no more pages", async ({ page, clinic }) => {
  await signIn(page, "dentist");
  await isIn(page, "dentist");
  // The seat is closed while its owner is signed in. The session itself is not touched, so it is
  // the next load that has to notice.
  clinic.platform.store.run("update seats set archivedAt = ? where id = ?", "2025-01-01", seats.dentist.id);
  await page.reload();
  await expect(page).toHaveURL(`${clinic.url}/login?reason=no-access`);
  await expect(page.getByRole("alert")).toBeVisible();
});

test("a chart's link that is opened while signed out leads to the chart after signing in", async ({
  page,
  clinic,
}) => {
  // The patient is made through the clinic, so the chart exists before anybody opens its link.
  const noor = await clinic.ask("dentist", "POST", "/patients", { fullName: "نور عادل", sex: "female" });
  await page.goto(`/app/profiles?id=${noor.id}`);
  // This person also needs a code. The link has to survive both steps, the password and the code,
  // to lead to the chart at the end.
  await enterPassword(page, emailOf("secure"));
  await page.getByLabel("رمز التحقق").fill(await clinic.oneTimeCode("secure"));
  await page.getByRole("button", { name: "تحقّق" }).click();
  await expect(page.getByRole("heading", { name: "نور عادل" })).toBeVisible();
});

test("nobody can avoid the second factor by cutting the network", async ({ page, context, clinic }) => {
  await page.goto("/login");
  await enterPassword(page, emailOf("secure"));
  await expect(page.getByLabel("رمز التحقق")).toBeVisible();
  // The password has been accepted, but no code was given. Opening the app without a network must
  // not count as being signed in: the person is sent back for the code.
  await cutNetwork(context);
  await page.goto("/app");
  await expect(page).toHaveURL(`${clinic.url}/login?reason=mfa-required`);
});

test("without a network the app opens with the device's data, and says so when there is none", async ({
  page,
  context,
}) => {
  await signIn(page, "dentist");
  await isIn(page, "dentist");
  // Must come before the network is cut. Otherwise the reload could find nothing on the device to
  // open the app with.
  await sessionIsKept(page);
  await cutNetwork(context);
  await page.reload();
  await isIn(page, "dentist");
  await expect(page.locator("[data-shell-gate]")).toHaveAttribute("data-shell-gate", "enter-undetermined");

  // Takes away what the app keeps on the device, both the databases and the note in localStorage,
  // so the next load without a network has nothing to show.
  await page.evaluate(async () => {
    for (const { name } of await indexedDB.databases()) indexedDB.deleteDatabase(name ?? "");
    localStorage.removeItem("tvr.offline.scope");
  });
  await page.reload();
  await expect(page.getByRole("heading", { name: "لا يوجد اتصال بالإنترنت" })).toBeVisible();
  await joinNetwork(context);
  // The same page must recover without a new sign-in, because only the stored data was removed.
  await page.getByRole("button", { name: "إعادة المحاولة" }).click();
  await isIn(page, "dentist");
});

test("after an expired visit to a clinic the operator gets to the console", async ({ page, clinic }) => {
  await signIn(page, "operator");
  await isIn(page, "operator");
  // The page that is open would end the visit by itself, at its next request.
  await page.goto("about:blank");
  // The visit ended in the past, on 2025-01-02. The four values fill the question marks in order:
  // user, clinic, seat and the seat's name.
  clinic.platform.store.run(
    `insert into operatorSwitches (id, userId, clinicId, role, seatId, seatName, startedAt, expiresAt)
     values ('visit', ?, ?, 'clinician', ?, ?, '2025-01-01', '2025-01-02')`,
    ...[seats.operator.userId, seats.dentist.clinicId, seats.dentist.id, seats.dentist.fullName],
  );
  await page.goto("/app/settings");
  // Settings were asked for, but with the visit expired the operator must land on the console, not
  // on an error or in the clinic.
  await expect(page).toHaveURL(`${clinic.url}/app/superadmin`);
  await isIn(page, "operator");
});
