// The page on which somebody chooses an account instead of signing in at Google.
import { html } from "hono/html";

export function providerPage(accounts: { id: string; email: string }[]) {
  return html`<!doctype html>
<html lang="ar" dir="rtl">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>اختر حساباً · Choose an account</title>
<style>
  :root { color-scheme: light dark; font: 1rem/1.6 system-ui, sans-serif; }
  body { max-width: 26rem; margin: 8vh auto; padding: 0 1.25rem; }
  h1 { font-size: 1.4rem; margin: 0; }
  h1 + p { margin: 0 0 1.5rem; opacity: 0.75; }
  [dir="ltr"] { text-align: left; }
  button {
    display: block; width: 100%; margin-block: 0.5rem; padding: 0.8rem 1rem; font: inherit; cursor: pointer;
    border: 1px solid color-mix(in srgb, currentColor 30%, transparent); border-radius: 0.6rem;
    background: transparent; color: inherit; overflow-wrap: anywhere;
  }
  button:hover { background: color-mix(in srgb, currentColor 8%, transparent); }
  small { display: block; margin-top: 1rem; opacity: 0.75; }
</style>
</head>
<body>
<main>
  <h1>اختر حساباً</h1>
  <p lang="en" dir="ltr">Choose an account</p>
  <form method="post">
    ${accounts.map(({ id, email }) => html`<button name="account" value="${id}" dir="ltr">${email}</button>`)}
  </form>
  <small>هذه الصفحة بديل عن صفحة Google على هذا الجهاز، وفيها حسابات العيادة التجريبية فقط.</small>
  <small lang="en" dir="ltr">This page stands in for Google on this machine. It only knows the accounts of the
    demonstration clinic.</small>
</main>
</body>
</html>`;
}
