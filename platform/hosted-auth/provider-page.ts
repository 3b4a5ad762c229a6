// The page that stands in for Google's: people choose an account on it.
import { html } from "hono/html";
import { smallPage } from "./small-page.ts";

export const providerPage = (accounts: { id: string; email: string }[]) =>
  smallPage(
    "اختر حساباً",
    "Choose an account",
    html`
  <form method="post">
    ${accounts.map(({ id, email }) => html`<button name="account" value="${id}" dir="ltr">${email}</button>`)}
  </form>
  <small>هذه الصفحة بديل عن صفحة Google على هذا الجهاز، وفيها حسابات العيادة التجريبية فقط.</small>
  <small lang="en" dir="ltr">This page stands in for Google on this machine. It only knows the accounts of the
    demonstration clinic.</small>`,
  );
