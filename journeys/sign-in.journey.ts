// Staff sign in: what they are told when it fails, and which page they get when it works.
import type { Locator } from "@playwright/test";
import { emailOf, enterPassword, expect, PASSWORD, test } from "./clinic.ts";

// Walks the login page through refusals, landing pages, a second factor and the keyboard. The
// tests share the clinic's people and the password helper, and mostly judge by the alert, the
// fields and the final address. Where a code or a language switch comes in between, they also
// check that focus or typed text survives it.
test("a refused sign-in says what is wrong, and the fields keep what was typed", async ({ page }) => {
  const reception = emailOf("reception");
  await page.goto("/login");

  await enterPassword(page, reception, "wrong");
  await expect(page.getByRole("alert")).toHaveText(
    "تعذّر تسجيل الدخول. تحقّق من بياناتك أو راجع مسؤول العيادة.",
  );
  await expect(page.getByLabel("البريد الإلكتروني")).toHaveValue(reception);

  await enterPassword(page, "nobody@clinic.example", "wrong");
  await expect(page.getByRole("alert")).toHaveText(
    "هذا البريد غير مسجَّل لدينا — تأكد من البريد أو تواصل مع عيادتك",
  );

  // The count starts at 2 because the first wrong password for this address was sent above. After
  // five failures even the right password is turned down.
  for (let attempt = 2; attempt <= 5; attempt++) {
    await enterPassword(page, reception, `wrong ${attempt}`);
    // The button is enabled again once the answer is in, so the attempts follow one another
    // instead of overlapping.
    await expect(page.getByRole("button", { name: "تسجيل الدخول", exact: true })).toBeEnabled();
  }
  await enterPassword(page, reception, PASSWORD);
  await expect(page.getByRole("alert")).toHaveText(
    "محاولات دخول كثيرة. تم إيقاف تسجيل الدخول مؤقتاً — أعد المحاولة بعد قليل. لم تُرفض بياناتك.",
  );
});

// The encoded case keeps "?from=mail" inside the next parameter. An address that begins with two
// slashes names another host to a browser, so that case has to end at /app.
for (const { person, opens, leadsTo } of [
  { person: "reception", opens: "/login", leadsTo: "/app/reservations" },
  { person: "dentist", opens: "/login", leadsTo: "/app" },
  {
    person: "dentist",
    opens: `/login?next=${encodeURIComponent("/app/reservations?from=mail")}`,
    leadsTo: "/app/reservations?from=mail",
  },
  { person: "dentist", opens: "/login?next=//elsewhere.example/app", leadsTo: "/app" },
] as const) {
  test(`${person} signs in at ${opens} and gets to ${leadsTo}`, async ({ page, clinic }) => {
    await page.goto(opens);
    await enterPassword(page, emailOf(person));
    await expect(page).toHaveURL(clinic.url + leadsTo);
  });
}

test("an account with a second factor signs in with the authenticator app's code", async ({
  page,
  clinic,
}) => {
  await page.goto("/login");
  await enterPassword(page, emailOf("secure"));
  const code = page.getByLabel("رمز التحقق");
  await expect(code).toBeFocused();

  // Going on without the code leads back to it.
  await page.goto("/app");
  await expect(page).toHaveURL(/\/login\?.*reason=mfa-required/);
  await expect(code).toBeFocused();

  await page.keyboard.type("000000");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("alert")).toContainText("الرمز غير صحيح.");
  await expect(code).toHaveValue("");
  await expect(code).toBeFocused();

  // Authenticator apps show the code with a gap, and people paste it so.
  const right = await clinic.oneTimeCode("secure");
  // The text is inserted at once, without key presses, much like a paste: 123456 goes in as "123
  // 456" and the field must hold 123456.
  await page.keyboard.insertText(`${right.slice(0, 3)} ${right.slice(3)}`);
  await expect(code).toHaveValue(right);
  await page.getByRole("button", { name: "تحقّق" }).click();
  await expect(page).toHaveURL(`${clinic.url}/app`);
});

test("people can sign in with the keyboard alone, and change the language meanwhile", async ({
  page,
  clinic,
}) => {
  // Presses the key at least once and goes on until the target has focus. A target that the
  // keyboard can't reach keeps the loop going until the test times out.
  const reach = async (target: Locator, key: "Tab" | "Shift+Tab") => {
    await expect(target).toBeVisible();
    do await page.keyboard.press(key);
    while (!(await target.evaluate((element) => element === document.activeElement)));
  };
  await page.goto("/login");
  // Found by its name attribute, which still fits after the labels have changed language.
  const email = page.locator("input[name=email]");
  await reach(email, "Tab");
  await page.keyboard.type(emailOf("reception"));
  await reach(page.getByRole("button", { name: "English" }), "Tab");
  await page.keyboard.press("Enter");

  await expect(page.getByRole("heading", { name: "Staff sign in" })).toBeVisible();
  await expect(page.locator("html")).toHaveAttribute("dir", "ltr");
  await expect(email).toHaveValue(emailOf("reception"));
  // Going backwards from the language button also covers the reverse tab order.
  await reach(page.getByLabel("Password", { exact: true }), "Shift+Tab");
  await page.keyboard.type(PASSWORD);
  await page.keyboard.press("Enter");
  await expect(page).toHaveURL(`${clinic.url}/app/reservations`);
});
