// The frame of the few pages that the sign-in service itself shows, in both languages at once.
import { html } from "hono/html";

/**
 * What `html` returns: markup that counts as escaped already, or a promise of it. A plain string
 * doesn't fit the type, so callers must build their content with `html` too.
 */
export type Content = ReturnType<typeof html>;

/**
 * The titles are plain strings, so `html` escapes them, while `content` goes in as it is. The page
 * runs from right to left, so anything in English inside `content` needs its own `dir="ltr"`,
 * which the style also aligns left. The `h1 + p` rule holds only while the second title directly
 * follows the first.
 */
export const smallPage = (titleAr: string, title: string, content: Content) => html`<!doctype html>
<html lang="ar" dir="rtl">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="referrer" content="no-referrer">
<title>${titleAr} · ${title}</title>
<style>
  :root { color-scheme: light dark; font: 1rem/1.6 system-ui, sans-serif; }
  body { max-width: 26rem; margin: 8vh auto; padding: 0 1.25rem; }
  h1 { font-size: 1.4rem; margin: 0; }
  h1 + p { margin: 0 0 1.5rem; opacity: 0.75; }
  [dir="ltr"] { text-align: left; }
  label { display: block; margin-top: 1rem; }
  input, button, .button {
    box-sizing: border-box; display: block; width: 100%; margin-block: 0.5rem; padding: 0.8rem 1rem; font: inherit;
    border: 1px solid color-mix(in srgb, currentColor 45%, transparent); border-radius: 0.6rem;
    background: transparent; color: inherit; overflow-wrap: anywhere;
  }
  button, .button { cursor: pointer; text-align: center; text-decoration: none; }
  button:hover, .button:hover { background: color-mix(in srgb, currentColor 8%, transparent); }
  [role="alert"] { padding: 0.8rem 1rem; border-radius: 0.6rem; background: color-mix(in srgb, #d33 18%, transparent); }
  small { display: block; margin-top: 1rem; opacity: 0.75; }
</style>
</head>
<body>
<main>
  <h1>${titleAr}</h1>
  <p lang="en" dir="ltr">${title}</p>
  ${content}
</main>
</body>
</html>`;
