// The notice in place of a page that does not open. An inline script shows it when the app's code doesn't arrive; later
// the app shows it for a page that could not be loaded, or that failed while rendering.

const LATE_MS = 15_000;

/** Raised on the window when the app takes the page over. */
export const APP_START_EVENT = "tvr-app-start";

const COPY = {
  en: {
    title: "This page hasn’t opened yet",
    text: "Check your internet connection, then try again.",
    again: "Try again",
  },
  ar: {
    title: "لم تُفتح الصفحة بعد",
    text: "تحقّق من اتصال الإنترنت، ثم أعد المحاولة.",
    again: "إعادة المحاولة",
  },
};

// The style sheets may be missing too. The notice lies over the launch intro, whose code may never come to end it.
const rules = `
[data-page-failed]{position:fixed;inset:0;z-index:3001;display:grid;place-content:center;justify-items:center;gap:12px;padding:24px;text-align:center;background:var(--boot-ground,#f6f3ec);color:var(--on-shell,#101e35);font:16px/1.6 var(--font-ui,system-ui,sans-serif)}
[data-theme="dark"] [data-page-failed]{background:var(--boot-ground,#0a1a38);color:var(--on-shell,#e7eefb)}
[data-page-failed] h1{margin:0;font-size:20px}
[data-page-failed] p{margin:0 0 8px}
[data-page-failed] button{min-height:48px;padding:0 24px;border:0;border-radius:14px;background:var(--cta,#1257c6);color:#fff;font:inherit;font-weight:600;cursor:pointer}`;

/** Returns what removes the notice again. */
export function showPageFailed(tryAgain = () => location.reload()): () => void {
  const t = COPY[document.documentElement.lang === "en" ? "en" : "ar"];
  const notice = document.createElement("main");
  notice.dataset.pageFailed = "";
  notice.innerHTML = `<style>${rules}</style><div role="alert"><h1>${t.title}</h1><p>${t.text}</p></div><button type="button">${t.again}</button>`;
  notice.querySelector("button")?.addEventListener("click", tryAgain);
  (document.body ?? document.documentElement).append(notice);
  return () => notice.remove();
}

/** Runs in the head of every page that loads the app. An app that is only late takes the notice away again. */
export function watchAppStart(): void {
  let remove: (() => void) | undefined;
  const tell = () => {
    remove ??= showPageFailed();
  };
  const late = setTimeout(() => {
    // Until a style sheet of the parser's has come, the browser paints nothing. It doesn't wait for a copy.
    for (const sheet of document.querySelectorAll<HTMLLinkElement>("link[rel=stylesheet]")) {
      if (!sheet.sheet) sheet.replaceWith(sheet.cloneNode());
    }
    tell();
  }, LATE_MS);
  const onError = ({ target }: Event) => {
    if (target instanceof HTMLScriptElement) tell();
    if (target instanceof HTMLLinkElement && target.rel === "stylesheet") {
      // The page has one style sheet, and nobody can use it without. The app may have begun by the time this one fails.
      const again = target.cloneNode() as HTMLLinkElement;
      again.onerror = () => showPageFailed();
      target.replaceWith(again);
    }
  };
  addEventListener("error", onError, true); // the error of a script doesn't bubble
  addEventListener(
    APP_START_EVENT,
    () => {
      clearTimeout(late);
      removeEventListener("error", onError, true);
      remove?.();
    },
    { once: true },
  );
}
