// Staff app and patient portal each store their own language. A cookie keeps the latest choice of both, for a surface
// that has nothing stored yet.
import { deviceStorage } from "../../data/device-storage.ts";
import type { Lang } from "../../data/tables/in-language.ts";

export type { Lang };
export type Surface = "staff" | "portal";

const LANG_COOKIE = "tvr_lang";
export const LANG_KEYS: Record<Surface, string> = { staff: "dc_lang", portal: "pp.lang" };

/** For every element that shows text typed by a person: its direction follows that text. */
export const AUTO_DIR = { dir: "auto", "data-autodir": "" } as const;

/** Whose pages the path belongs to. Those outside both apps, such as "/go", count as the staff's. */
export const surfaceOf = (path: string): Surface => (/^\/portal(\/|$)/.test(path) ? "portal" : "staff");

const isLang = (value: unknown): value is Lang => value === "ar" || value === "en";

export function pickLang(stored: unknown, fromCookie: unknown): Lang {
  if (isLang(stored)) return stored;
  return isLang(fromCookie) ? fromCookie : "ar";
}

export function readLangCookie(cookies: string | null | undefined): Lang | null {
  const prefix = `${LANG_COOKIE}=`;
  const value = cookies
    ?.split("; ")
    .find((piece) => piece.startsWith(prefix))
    ?.slice(prefix.length);
  return isLang(value) ? value : null;
}

export function writeLangCookie(lang: Lang): void {
  if (typeof document === "undefined") return;
  try {
    // biome-ignore lint/suspicious/noDocumentCookie: it is read before the first paint, when no asynchronous store has answered
    document.cookie = `${LANG_COOKIE}=${lang}; path=/; max-age=31536000; SameSite=Lax`;
  } catch {
    // cookies are refused: the stored choice or Arabic counts
  }
}

export const readStoredLang = (surface: Surface): string | null => deviceStorage.read(LANG_KEYS[surface]);

export function resolveShellLang(surface: Surface): Lang {
  let cookie: Lang | null = null;
  try {
    cookie = readLangCookie(document.cookie);
  } catch {
    // no document, or cookies refused
  }
  return pickLang(readStoredLang(surface), cookie);
}

/** Sets the page's language and direction. */
export function showLang(lang: Lang): void {
  document.documentElement.lang = lang;
  document.documentElement.dir = lang === "ar" ? "rtl" : "ltr";
}

/** For parts that show on every page and use that page's language. */
export const docIsArabic = (): boolean =>
  typeof document !== "undefined" && /^ar/i.test(document.documentElement.lang);

/**
 * Runs in the head of every page. Uses the surface's own choice, else the other surface's, else the cookie. The cookie
 * then has what is shown, so that the app finds the same language.
 */
export function stampLanguage(): void {
  try {
    const own = surfaceOf(location.pathname);
    const other = own === "portal" ? "staff" : "portal";
    const stored = localStorage.getItem(LANG_KEYS[own]) || localStorage.getItem(LANG_KEYS[other]);
    const fromCookie = readLangCookie(document.cookie);
    const lang = pickLang(stored, fromCookie);
    showLang(lang);
    if (lang !== fromCookie) writeLangCookie(lang);
  } catch {
    // the page stays as it was written: Arabic, right to left
  }
}
