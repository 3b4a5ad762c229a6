// The owner decides who works in the clinic's app.
import { emailOf, enterPassword, expect, nameOf, signIn, test } from "./clinic.ts";
import { openSettings } from "./settings.ts";

test("a new receptionist signs in with the password that the owner hands over, until the owner revokes it", async ({
  page,
  browser,
  baseURL,
}) => {
  await signIn(page, "owner");
  await openSettings(page, "team");
  await page.getByPlaceholder("الاسم الكامل").fill("نور عادل");
  // Without "exact" a placeholder is matched by any part of its text, so another field with a
  // longer placeholder could match too.
  await page.getByPlaceholder("البريد الإلكتروني", { exact: true }).fill("noor@clinic.example");
  await page.getByPlaceholder("كلمة مرور مبدئية").fill("Harbour ٣٤");
  await page.locator("[data-seat-new-role=receptionist]").click();
  await page.getByRole("button", { name: "إنشاء الحساب" }).click();
  // The colleague signs in with the password as the page shows it, not as it was typed with Arabic
  // digits. So the test holds even if the app changes the digits.
  const password = await page.locator("[data-seat-credential-value]").textContent();
  await page.getByRole("button", { name: "تم — إخفاء" }).click();
  await expect(page.getByText(password ?? "")).toHaveCount(0);

  // A context of its own has its own cookies, so the owner and the receptionist are signed in side
  // by side. It gets the baseURL because "/login" is a relative address.
  const colleague = await browser.newContext({ baseURL });
  const desk = await colleague.newPage();
  await desk.goto("/login");
  await enterPassword(desk, "noor@clinic.example", password ?? "");
  await expect(desk).toHaveURL(/\/app\/reservations$/);
  // A new account has to accept the terms at its first sign-in, before it can use the app.
  const terms = desk.getByRole("dialog", { name: "الموافقة على الشروط مطلوبة" });
  await terms.getByRole("checkbox").check();
  await terms.getByRole("button", { name: "أوافق وأتابع" }).click();
  await expect(terms).toBeHidden();

  const noor = page.locator("[data-seat-row]", { hasText: "نور عادل" });
  await expect(noor).toContainText("استقبال 2");
  await noor.getByRole("button", { name: "سحب صلاحية دخول هذا الشخص" }).click();
  await page.getByRole("button", { name: "نعم، اسحب صلاحية الدخول" }).click();
  await expect(noor).toHaveCount(0);
  // The receptionist's page was open and signed in all the while. After the owner's step a reload
  // has to lead to the sign-in, so revoking ends a running session too.
  await desk.reload();
  await expect(desk).toHaveURL(/\/login/);
  await colleague.close();
});

test("a colleague from a restored clinic gets a sign-in by mail, and another one a new role", async ({
  page,
  clinic,
}) => {
  const { store } = clinic.platform;
  // The seat stays but loses its account, so the owner can grant it one.
  store.run("update seats set userId = null where fullNameAr = ?", nameOf("dentist"));
  await signIn(page, "owner");
  await openSettings(page, "team");
  const dentist = page.locator("[data-seat-row]", { hasText: nameOf("dentist") });
  await dentist.getByRole("button", { name: "منح حساب" }).click();
  // An address that another seat uses is refused. The form stays open, so the right one can be
  // filled in at once.
  await page.getByPlaceholder("بريده الإلكتروني").fill(emailOf("reception"));
  await page.getByRole("button", { name: "إرسال الدعوة" }).click();
  await expect(page.getByText("البريد الإلكتروني مستخدم بالفعل")).toBeVisible();
  await page.getByPlaceholder("بريده الإلكتروني").fill(emailOf("dentist"));
  await page.getByRole("button", { name: "إرسال الدعوة" }).click();
  await expect(dentist).toContainText(emailOf("dentist"));

  const reception = page.locator("[data-seat-row]", { hasText: nameOf("reception") });
  await reception.getByRole("button", { name: "تغيير دور هذا الشخص" }).click();
  await page.getByRole("button", { name: "نعم، غيّر الدور إلى طبيب" }).click();
  await expect(reception).toContainText("طبيب 4");

  // The mail is read from the outbox table, as nothing is delivered in a test. Only the first row
  // is taken.
  const [mail] = store.all<{ content: { text: string } }>("select content from outbox where kind = 'mail'");
  // The page is still signed in as the owner, and the link has to work for somebody who isn't.
  await page.context().clearCookies();
  // Takes the last run of characters without a space, so "Open /x" gives "/x". The mail's text has
  // to end with the link.
  await page.goto(/\S+$/.exec(mail?.content.text ?? "")?.[0] ?? "");
  await page.locator("input[name=password]").fill("Lantern 56");
  await page.locator("input[name=again]").fill("Lantern 56");
  await page.locator("form button").click();
  await page.getByRole("link", { name: "تسجيل الدخول" }).click();
  await enterPassword(page, emailOf("dentist"), "Lantern 56");
  await expect(page).toHaveURL(/\/app$/);
});
