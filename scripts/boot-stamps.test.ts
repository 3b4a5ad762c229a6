// Runs the stamps of the static pages in a real browser, and checks that the functions which the app calls later for the
// same purpose come to the same result. No page here loads the app.
import { type Browser, chromium, type Page } from "playwright";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { PAGES } from "../src/pages/table.ts";
import { compileBootStamps, compileInline } from "./boot-stamps.ts";
import { findLightChromium } from "./chromium.ts";
import { pageHtml } from "./page-html.ts";

// Builds and browsers are slow on a busy machine.
vi.setConfig({ hookTimeout: 120_000 });

/**
 * No server stands behind this origin: open() answers each request itself. The pages still need an
 * http origin, because cookies and local storage don't work on about:blank.
 */
const ORIGIN = "http://tavrin.test";
const noFiles = { modules: [], styles: [], fonts: [] };

let browser: Browser;
let html: (path: string) => string;
/**
 * Source text of a script, not a result. Tests evaluate it in a page after the stamps have been
 * looked at, and it puts the app's functions on window.
 */
let twins: string;

beforeAll(async () => {
  browser = await chromium.launch({ executablePath: findLightChromium() });
  const stamps = await compileBootStamps();
  const blank = { path: "/", page: "root", boot: "empty" } as const;
  // Only an exact path finds its row. Other requests, such as one for an icon, get the blank row,
  // so pageHtml has a row to work with for every address.
  html = (path) => pageHtml(PAGES.find((row) => row.path === path) ?? blank, stamps, noFiles);
  // The bundle is an iife, which keeps its names to itself. Hanging the functions on window is
  // what lets later evaluate calls reach them.
  twins = await compileInline(`
    import { applyStaffThemeDefault, ensureThemeStamp } from "/src/shell/boot/theme-mode.ts";
    import { armIntroClientSide, introClockOrigin } from "/src/shell/boot/intro-flag.ts";
    import { resolveShellLang } from "/src/shell/boot/language.ts";
    Object.assign(window, { applyStaffThemeDefault, ensureThemeStamp, armIntroClientSide, introClockOrigin });
    Object.assign(window, { resolveShellLang });
  `);
});
// The browser is still undefined when the launch in beforeAll failed, hence the question mark.
afterAll(() => browser?.close());

type Device = {
  stored?: Record<string, string>;
  /** "blocked" throws on every access, "none" is a browser without local storage. */
  storage?: "blocked" | "none";
  cookie?: string;
  systemIsDark?: boolean;
};

/**
 * Each call makes a context of its own, so no cookie or stored value passes from one case to the
 * next. Everything about the device must be in place before goto, since the stamps run while the
 * page loads. The caller closes the context.
 */
async function open(path: string, { stored = {}, storage, cookie, systemIsDark }: Device): Promise<Page> {
  const context = await browser.newContext({ colorScheme: systemIsDark ? "dark" : "light" });
  await context.route("**/*", (route) =>
    route.fulfill({ contentType: "text/html", body: html(new URL(route.request().url()).pathname) }),
  );
  if (cookie) await context.addCookies([{ name: "tvr_lang", value: cookie, url: ORIGIN }]);
  // Runs in each new document before the page's own scripts, so the stored values and the broken
  // storage are there again after a further goto or a reload.
  await context.addInitScript(
    ({ stored, storage }) => {
      for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, value);
      if (!storage) return;
      const get = () => {
        if (storage === "blocked") throw new DOMException("blocked", "SecurityError");
        return null;
      };
      // Comes after the setItem calls, which need the real storage.
      Object.defineProperty(window, "localStorage", { get });
    },
    { stored, storage },
  );
  const page = await context.newPage();
  await page.goto(ORIGIN + path);
  return page;
}

const look = (page: Page) =>
  page.evaluate(() => {
    const { lang, dir, dataset } = document.documentElement;
    // An absent or emptied cookie gives undefined here, which is how the tests express that no
    // theme was written.
    const cookie = /tvr_theme=(\w+)/.exec(document.cookie)?.[1];
    return { theme: dataset.theme, staff: dataset.tvrStaffTheme, intro: dataset.tvrIntro, cookie, lang, dir };
  });

/** What the app's own functions choose on the same device when no stamp has run. */
async function lookAgain(page: Page) {
  // Removes what the stamp left behind. Otherwise its cookie and attributes could pass for the
  // work of the app's functions.
  await page.evaluate(() => {
    // biome-ignore lint/suspicious/noDocumentCookie: the stamps' own way
    document.cookie = "tvr_theme=; path=/; max-age=0";
    delete document.documentElement.dataset.theme;
    delete document.documentElement.dataset.tvrStaffTheme;
  });
  await page.evaluate(twins);
  await page.evaluate(() =>
    location.pathname.startsWith("/app")
      ? (window as unknown as { applyStaffThemeDefault(): void }).applyStaffThemeDefault()
      : (window as unknown as { ensureThemeStamp(): void }).ensureThemeStamp(),
  );
  return look(page);
}

/**
 * `mode` is expected on /login and `staffMode` on /app/chats. `resolvedStaffMode` is given only
 * where the app's function comes to another result than the stamp.
 */
type ModeCase = Device & { mode: string; staffMode: string; resolvedStaffMode?: string };
// On /login a valid tvr_theme wins, then the palette, then the system. Staff pages follow the
// palette alone and are light without one. So dark with sapphire gives dark on /login and light
// for staff, while "blue" is no mode and leaves the choice to onyx, which is dark.
test.each<ModeCase>([
  { mode: "light", staffMode: "light" },
  { systemIsDark: true, mode: "dark", staffMode: "light" },
  { stored: { tvr_theme: "dark" }, mode: "dark", staffMode: "light" },
  { stored: { tvr_theme: "dark", dc_palette: "sapphire" }, mode: "dark", staffMode: "light" },
  { stored: { tvr_theme: "blue", dc_palette: "onyx" }, mode: "dark", staffMode: "dark" },
  { stored: { dc_palette: "sapphire" }, systemIsDark: true, mode: "light", staffMode: "light" },
  { stored: { dc_palette: "navy" }, mode: "dark", staffMode: "dark" },
  { stored: { dc_palette: "pearl" }, systemIsDark: true, mode: "light", staffMode: "light" },
  // The workspace shows its default theme when the stored name is unknown.
  { stored: { dc_palette: "gone" }, mode: "dark", staffMode: "dark", resolvedStaffMode: "light" },
  { stored: { dc_palette: "constructor" }, mode: "dark", staffMode: "dark", resolvedStaffMode: "light" },
])("%j", async (device) => {
  const { mode, staffMode, resolvedStaffMode = staffMode } = device;
  const page = await open("/login", device);
  expect(await look(page)).toMatchObject({ theme: mode, cookie: mode, staff: undefined });
  expect(await lookAgain(page)).toMatchObject({ theme: mode, cookie: mode, staff: undefined });

  // Stays in the same context, so the cookie from /login is still there. With only a dark system
  // it says dark, and the staff stamp has to replace it with light.
  await page.goto(`${ORIGIN}/app/chats`);
  expect(await look(page)).toMatchObject({ theme: staffMode, cookie: staffMode, staff: "stamp" });
  expect(await lookAgain(page)).toMatchObject({
    theme: resolvedStaffMode,
    cookie: resolvedStaffMode,
    staff: "twin",
  });
  await page.context().close();
});

test.each(["blocked", "none"] as const)(
  "storage %s: light, Arabic, and no cookie before paint",
  async (storage) => {
    // The dark system and the English cookie are there to be ignored: without storage the page is
    // expected to be light and Arabic all the same.
    const page = await open("/login", { storage, systemIsDark: true, cookie: "en" });
    const plain = { theme: "light", cookie: undefined, lang: "ar", dir: "rtl" };
    expect(await look(page)).toMatchObject(plain);
    expect(await lookAgain(page)).toMatchObject({ theme: "light" });
    await page.goto(`${ORIGIN}/app`);
    // The app's functions ran in lookAgain and may have left a theme cookie. It is removed before
    // the reload, so that a cookie seen afterwards could only come from the stamp.
    await page.context().clearCookies({ name: "tvr_theme" });
    await page.reload();
    expect(await look(page)).toMatchObject({ ...plain, staff: undefined });
    await page.context().close();
  },
);

// An unknown dc_lang still hides pp.lang: "fr" with pp.lang "en" gives Arabic, and with a cookie
// "en" it gives English. Under /portal the order turns round, so pp.lang "en" beats dc_lang "ar",
// and dc_lang counts only when pp.lang is missing.
test.each<Device & { path?: string; lang: string }>([
  { lang: "ar" },
  { cookie: "en", lang: "en" },
  { stored: { dc_lang: "en" }, cookie: "ar", lang: "en" },
  { stored: { "pp.lang": "en" }, lang: "en" },
  { stored: { dc_lang: "fr", "pp.lang": "en" }, lang: "ar" },
  { stored: { dc_lang: "fr", "pp.lang": "ar" }, cookie: "en", lang: "en" },
  { stored: { dc_lang: "ar", "pp.lang": "en" }, lang: "ar" },
  { stored: { dc_lang: "ar", "pp.lang": "en" }, path: "/portal/find", lang: "en" },
  { stored: { dc_lang: "en" }, path: "/portal/find", lang: "en" },
])("%j", async ({ path = "/login", lang, ...device }) => {
  const page = await open(path, device);
  expect(await look(page)).toMatchObject({ lang, dir: lang === "ar" ? "rtl" : "ltr" });
  await page.evaluate(twins);
  const resolved = await page.evaluate(
    (surface) => (window as unknown as { resolveShellLang(name: string): string }).resolveShellLang(surface),
    path === "/login" ? "staff" : "portal",
  );
  expect(resolved).toBe(lang);
  await page.context().close();
});

test("the launch intro shows on a fresh staff page and not on the way back to one", async () => {
  const page = await open("/app", {});
  // A locator looks its element up anew at each use, so this one also serves after the way back.
  const overlay = page.locator("[data-app-intro]");
  expect(await look(page)).toMatchObject({ intro: "run" });
  expect(await overlay.isVisible()).toBe(true);

  await page.goto(`${ORIGIN}/login`);
  await page.goBack();
  expect(await look(page)).toMatchObject({ intro: "off" });
  expect(await overlay.isVisible()).toBe(false);
  await page.context().close();
});

test("a staff page entered in-app arms the intro and starts its clock there", async () => {
  const page = await open("/login", {});
  await page.evaluate(twins);
  const armed = await page.evaluate(() => {
    const { armIntroClientSide, introClockOrigin } = window as unknown as {
      armIntroClientSide(): string;
      introClockOrigin(): number;
    };
    const before = introClockOrigin();
    const now = performance.now();
    // The order matters: both calls that arm the intro run before the clock is read again. The
    // second call must answer "already".
    return { before, answers: [armIntroClientSide(), armIntroClientSide()], late: introClockOrigin() - now };
  });
  expect(armed).toMatchObject({ before: 0, answers: ["stamped", "already"] });
  // Allows a millisecond of difference. An origin left at 0 would fail, because `late` would then
  // be minus the whole age of the page, such as -80.
  expect(armed.late).toBeGreaterThanOrEqual(-1);
  expect(await look(page)).toMatchObject({ intro: "run" });
  await page.context().close();
});
