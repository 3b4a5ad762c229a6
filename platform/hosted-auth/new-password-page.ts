// The pages behind the link of a password reset mail.
import { html } from "hono/html";
import { smallPage } from "./small-page.ts";

/**
 * Each value needs its texts in the table below; the Record type makes a missing one a compile
 * error.
 */
export type PasswordProblem = "weak" | "different";

/**
 * Arabic first, then English. The page marks the second one as English and left to right.
 */
const problems: Record<PasswordProblem, [string, string]> = {
  weak: [
    "كلمة المرور ضعيفة: ٨ خانات على الأقل، من حروف وأرقام.",
    "Too weak: at least 8 characters, with a letter and a digit.",
  ],
  different: ["الكلمتان غير متطابقتين. اكتبهما مرة أخرى.", "The two don’t match. Type them again."],
};

/**
 * The account field is there so that password managers save the new password under the right name.
 * The server takes the account from the link and ignores this field. The browser's minimum length
 * only spares a round trip; the server checks the password again and shows this page with the
 * problem.
 */
export const newPasswordPage = (email: string, problem?: PasswordProblem) =>
  smallPage(
    "كلمة مرور جديدة",
    "Choose a new password",
    html`
  ${problem && html`<div role="alert">${problems[problem][0]}<div lang="en" dir="ltr">${problems[problem][1]}</div></div>`}
  <form method="post">
    <label>الحساب · Account
      <input name="email" value="${email}" autocomplete="username" readonly dir="ltr"></label>
    <label>كلمة المرور الجديدة · New password
      <input name="password" type="password" autocomplete="new-password" minlength="8" required autofocus dir="ltr"></label>
    <label>اكتبها مرة أخرى · Once more
      <input name="again" type="password" autocomplete="new-password" required dir="ltr"></label>
    <button>حفظ · Save</button>
  </form>
  <small>٨ خانات على الأقل، من حروف وأرقام. بعد الحفظ يخرج حسابك من كل الأجهزة.</small>
  <small lang="en" dir="ltr">At least 8 characters, with a letter and a digit. Saving signs your account out on every
    device.</small>`,
  );

/**
 * The caller builds the address, which may carry the page that the person came from.
 */
export const passwordChangedPage = (signIn: string) =>
  smallPage(
    "تغيّرت كلمة المرور",
    "Your password has changed",
    html`<a class="button" href="${signIn}">تسجيل الدخول · Sign in</a>`,
  );

/**
 * Serves unknown, used and expired links alike. No stored link is at hand here, so the button
 * leads to the plain sign-in page.
 */
export const deadLinkPage = () =>
  smallPage(
    "هذا الرابط لم يعد صالحاً",
    "This link no longer works",
    html`
  <p>كل رابط يعمل مرة واحدة ولمدة ساعة. اطلب رابطاً جديداً من صفحة الدخول.</p>
  <p lang="en" dir="ltr">Each link works once, for one hour. Ask for a new one on the sign-in page.</p>
  <a class="button" href="/login">تسجيل الدخول · Sign in</a>`,
  );
