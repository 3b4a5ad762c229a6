// Signing in and out on a bad day: what people are told is true, and they still get to where they were going.
import { emailOf, enterPassword, expect, isIn, test } from "./clinic.ts";
import { cutNetwork, joinNetwork, signOutOffline } from "./network.ts";

/**
 * Breaks signing in and out at awkward moments and checks where the person ends up. The first two
 * tests carry a patient's link through password, code and errors, or through Google, and expect
 * that patient's page at the end. The last one signs out offline, looks through the browser's
 * storage for the session's tokens, and then waits for the clinic to end the session once the
 * network is back.
 */
const MINUTE = 60_000;

test("a link opened while signed out leads to its page, whatever goes wrong in between", async ({
  page,
  clinic,
}) => {
  const alert = page.getByRole("alert");
  await page.goto("/app/profiles/p17");
  await expect(page).toHaveURL(/\/login\?next=/);
  await clinic.rule({ path: "/hosted-auth/sign-in", status: 503, times: 1 });
  await enterPassword(page, emailOf("secure"));
  await expect(alert).toContainText("تعذّر الاتصال بخدمة الدخول.");
  await page.getByRole("button", { name: "تسجيل الدخول", exact: true }).click();

  const code = page.getByLabel("رمز التحقق");
  await expect(code).toBeFocused();
  await page.reload(); // as phones do while the person reads the code in another app
  // The codes run from 000001 to 000005. Waiting for the emptied field keeps one attempt from
  // running into the next.
  for (let attempt = 1; attempt <= 5; attempt++) {
    await code.fill(`00000${attempt}`);
    await code.press("Enter");
    await expect(alert).toContainText("الرمز غير صحيح.");
    await expect(code).toHaveValue("");
  }
  await code.fill(await clinic.oneTimeCode("secure"));
  await code.press("Enter");
  await expect(alert).toContainText("لم تُرفض بياناتك.");

  // Only the clinic's clock moves, so the pause after too many attempts passes without waiting.
  // The code is asked for again afterwards because it depends on the time.
  clinic.platform.clock.advance(11 * MINUTE);
  const paths = (await clinic.requests("/hosted-auth/factors/")).map(({ path }) => path);
  // The latest factor request was the last check of a code, so the next check on that path is
  // carried out but its answer is lost. The page still has to get to the patient.
  await clinic.rule({ path: paths.at(-1) ?? "", drop: "after", times: 1 });
  await code.fill(await clinic.oneTimeCode("secure"));
  await code.press("Enter");
  await expect(page).toHaveURL(`${clinic.url}/app/profiles?id=p17`);
});

test("with Google the link's page opens after the authenticator's code", async ({ page, clinic }) => {
  await page.goto("/app/profiles/p17");
  await page.locator("[data-google-signin]").click();
  await page.getByRole("button", { name: emailOf("secure") }).click();
  const code = page.getByLabel("رمز التحقق");
  await code.fill(await clinic.oneTimeCode("secure"));
  await code.press("Enter");
  await expect(page).toHaveURL(`${clinic.url}/app/profiles?id=p17`);
});

for (const where of ["a browser", "an installed app"]) {
  test(`after a sign-out without a network, ${where} holds nothing that opens the session, and it ends later`, async ({
    page,
    context,
    clinic,
    remotePages,
  }) => {
    await page.goto(`${where === "a browser" ? "" : remotePages}/login`);
    // The listener is set up before the password is sent, since the answer could otherwise arrive
    // unnoticed.
    const answer = page.waitForResponse(
      (response) => response.url().endsWith("/sign-in") && response.request().method() === "POST",
    );
    await enterPassword(page, emailOf("dentist"));
    const { access_token, refresh_token } = await (await answer).json();
    await isIn(page, "dentist");
    await cutNetwork(context);
    await signOutOffline(page);
    await expect(page).toHaveURL(/\/go$/);
    // Cookies and both storages become one text, so a token is found wherever it is nested.
    const left = await page.evaluate(async () => ({
      texts: JSON.stringify([document.cookie, { ...localStorage }, { ...sessionStorage }]),
      databases: await indexedDB.databases(),
    }));
    expect(left.databases).toEqual([]);
    for (const token of [access_token, refresh_token]) expect(left.texts).not.toContain(token);
    expect(left.texts).not.toContain("hosted-auth-token");

    const sessions = () => clinic.platform.store.all("select id from hostedSessions");
    // The clinic still has the session here, because the sign-out couldn't reach it.
    expect(sessions()).toHaveLength(1);
    await joinNetwork(context);
    await expect.poll(sessions).toEqual([]);
  });
}
