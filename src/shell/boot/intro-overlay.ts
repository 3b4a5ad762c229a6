// The markup of the launch intro. Staff pages have it in their static file, so that it plays before the page's code has
// loaded. It has its own styles, and stays hidden unless an attribute of the root element says that the intro runs.
import {
  INTRO_FLAG_ATTR,
  INTRO_FLAG_RUN,
  TAVRIN_ACCENT,
  TAVRIN_ACCENT_DEEP,
  TAVRIN_EASE_EXIT,
  TAVRIN_EASE_STANDARD,
  TAVRIN_INTRO_BG_DARK,
  TAVRIN_INTRO_BG_LIGHT,
  TAVRIN_INTRO_ENTER_MS,
  TAVRIN_INTRO_EXIT_MS,
  TAVRIN_INTRO_INK_DARK,
  TAVRIN_INTRO_INK_LIGHT,
  TAVRIN_MARK_PATH,
  TAVRIN_WORDMARK,
} from "./brand.ts";

const running = `[${INTRO_FLAG_ATTR}="${INTRO_FLAG_RUN}"]`;
const enter = `${TAVRIN_INTRO_ENTER_MS}ms ${TAVRIN_EASE_STANDARD} both`;
const exit = `${TAVRIN_INTRO_EXIT_MS}ms ${TAVRIN_EASE_EXIT} both`;

// The mark is centred exactly, so that it fades into the icon of a placeholder that still shows below it.
const rules = `
[data-app-intro]{display:none}
${running} [data-app-intro]{position:fixed;inset:0;z-index:3000;display:grid;grid-template-rows:1fr auto 1fr;justify-items:center;gap:20px;overflow:hidden;padding:env(safe-area-inset-top) env(safe-area-inset-right) env(safe-area-inset-bottom) env(safe-area-inset-left);background:${TAVRIN_INTRO_BG_LIGHT};color:${TAVRIN_INTRO_INK_LIGHT};pointer-events:auto;touch-action:none}
[data-theme="dark"] [data-app-intro]{background:${TAVRIN_INTRO_BG_DARK};color:${TAVRIN_INTRO_INK_DARK}}
[data-app-intro-mark]{grid-row:2;position:relative;isolation:isolate;display:grid;place-items:center;width:84px;height:84px;border-radius:24px;animation:tvrIntroMarkIn ${enter}}
[data-app-intro-mark]::after{content:"";position:absolute;z-index:-1;inset:0;border-radius:inherit;background:linear-gradient(140deg,${TAVRIN_ACCENT},${TAVRIN_ACCENT_DEEP});box-shadow:0 18px 40px -18px color-mix(in srgb,${TAVRIN_ACCENT_DEEP} 78%,transparent)}
[data-app-intro-mark]::before{content:"";position:absolute;z-index:-2;inset:-42%;border-radius:50%;background:radial-gradient(circle,color-mix(in srgb,${TAVRIN_ACCENT} 45%,transparent),transparent 72%);animation:tvrIntroAuraIn ${enter}}
[data-app-intro-word]{grid-row:3;font:600 17px/1.5 var(--font-display,serif);letter-spacing:.01em;opacity:.9;animation:tvrIntroWordIn 300ms ${TAVRIN_EASE_STANDARD} 140ms both}
${running} [data-app-intro-exit]{pointer-events:none;animation:tvrIntroOut ${exit}}
[data-app-intro-exit] [data-app-intro-mark]{animation:tvrIntroMarkOut ${exit}}
@keyframes tvrIntroMarkIn{0%{opacity:0;transform:scale(.88)}34%{opacity:1;transform:scale(1)}100%{opacity:1;transform:scale(1.022)}}
@keyframes tvrIntroAuraIn{0%{opacity:0;transform:scale(.72)}40%{opacity:1;transform:scale(1.04)}100%{opacity:.62;transform:scale(1)}}
@keyframes tvrIntroWordIn{from{opacity:0;transform:translateY(7px)}to{opacity:.9;transform:none}}
@keyframes tvrIntroOut{from{opacity:1}to{opacity:0}}
@keyframes tvrIntroMarkOut{from{opacity:1;transform:scale(1.022)}to{opacity:0;transform:scale(1.1)}}`;

/** One element, so that removing it leaves nothing behind. */
export const INTRO_OVERLAY = `<div data-app-intro-frame><style>${rules}</style><div data-app-intro role="presentation" aria-hidden="true"><span data-app-intro-mark><svg width="52" height="52" viewBox="0 0 96 96" fill="#fff"><path d="${TAVRIN_MARK_PATH}"/></svg></span><span data-app-intro-word>${TAVRIN_WORDMARK}</span></div></div>`;
