/*
 * Builds the whole app once into a temporary folder and checks what came out in two ways. Some
 * tests read the built files as text: the HTML of the pages, the assets and the list of what
 * devices keep. The others open pages in Chromium, where `openBrowser` answers requests from that
 * folder, so that a test can hold back, lose or refuse a chosen file. `folder` and `browser` are
 * shared and must be ready before the tests run, while each browser test opens and closes contexts
 * of its own.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { extname, join } from "node:path";
import { type Browser, chromium, type Route } from "playwright";
import { build } from "vite";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { isPortalPage, PAGES } from "../src/pages/table.ts";
import { portalTheme } from "../src/portal/provider/portal-theme.ts";
import { themeTokens } from "../src/shell/boot/palettes.ts";
import type { KeptApp } from "../src/shell/kept-pages/kept-pages.ts";
import { siteTokens } from "../src/site-theme/site-tokens.ts";
import { findLightChromium } from "./chromium.ts";

// Builds and browsers are slow on a busy machine.
vi.setConfig({ hookTimeout: 120_000 });

/**
 * No server stands behind this name. The route in `openBrowser` answers before a request would
 * reach the network.
 */
const ORIGIN = "https://tavrin.test";
const folder = mkdtempSync(join(tmpdir(), "tavrin-pages-"));
let browser: Browser;

beforeAll(async () => {
  await build({
    root: join(import.meta.dirname, ".."),
    logLevel: "error",
    build: { outDir: folder, emptyOutDir: true },
  });
  browser = await chromium.launch({ executablePath: findLightChromium() });
});
afterAll(async () => {
  // When the build fails there is no browser yet, but the folder must still go.
  await browser?.close();
  rmSync(folder, { recursive: true, force: true });
});

const read = (file: string) => readFileSync(join(folder, file), "utf8");
/**
 * Finds only scripts whose first attribute is the id, in the order of the document. The tests
 * compare that order too.
 */
const scriptIds = (html: string) => [...html.matchAll(/<script id="([^"]+)"/g)].map((match) => match[1]);

test("every page has its file, stamped before anything of it paints", () => {
  for (const { path, page, boot } of PAGES) {
    const html = read(join(path, "index.html"));
    const [head = "", body = ""] = html.split("<body>");
    expect(scriptIds(head), path).toEqual([
      ...["tvr-theme-stamp", "tvr-lang-stamp", "tvr-start-watch", "tvr-react-tasks"],
      ...(boot === "staff" || isPortalPage(page) ? ["tvr-texts"] : []),
    ]);
    // An inline script behind a style sheet would wait for it, and the page could not be stamped
    // early. Without any style sheet `indexOf` gives -1, which fails here as well.
    expect(head.lastIndexOf("<script id="), path).toBeLessThan(head.indexOf('rel="stylesheet"'));
    // One for each entry of `FACES` in `static-pages.ts`. Both must change together.
    expect(head.match(/as="font"/g), path).toHaveLength(3);
    expect(head, path).toContain('name="format-detection" content="telephone=no"');
    expect(scriptIds(body), path).toEqual(
      boot === "staff" ? ["tvr-staff-theme-default", "tvr-intro-stamp"] : [],
    );
    // A path of the building machine would also enter the digest in `listOfBuild`, and equal
    // builds from two folders would then look different.
    expect(html).not.toContain(process.cwd());
  }
});

test("only the patients' pages name the clinic's icon for iPhones, after that of all pages", () => {
  for (const { path, page } of PAGES) {
    // `.*` is greedy but stays within a line, so two icons on the same line would count as one.
    const icons = [...read(join(path, "index.html")).matchAll(/rel="apple-touch-icon".* href="([^"]+)"/g)];
    const clinics = isPortalPage(page) ? ["/portal/touch-icon.png"] : [];
    expect([path, ...icons.map(([, href]) => href)]).toEqual([path, "/apple-touch-icon.png", ...clinics]);
  }
});

test("a staff page holds the intro and, in the app's place, the splash of the gate", () => {
  const html = read("app/reservations/index.html");
  expect(html.indexOf("data-app-intro-mark")).toBeLessThan(html.indexOf('<div id="root">'));
  expect(html).toMatch(
    /class="shell-boot" role="status" aria-label="جارٍ التحميل · Loading" data-shell-gate="checking"/,
  );
});

test("the pages that must show without the app bring no code of it", () => {
  expect(read("404.html")).toContain("404: This page could not be found.");
  // Inline stamps are allowed here, as they carry an id first. A module script would begin with
  // its type.
  expect(read("404.html")).not.toContain("<script type");
  const failed = read("render-failed/index.html");
  expect(failed).toContain("render-failed · 3 exits / 60 s");
  expect(failed).not.toMatch(/<script|<link|src=|url\(|@import/);
});

test("staff pages bring nothing of the patients' portal, although the operator's console draws the same colours", () => {
  const staffPages = PAGES.filter(({ boot }) => boot === "staff").map(({ page }) => `${page}.page-`);
  const modules = readdirSync(join(folder, "assets")).filter(
    (file) => file.endsWith(".js") && staffPages.some((page) => file.startsWith(page)),
  );
  // Several rows of the table may share a page, hence the set. The count also proves that the
  // prefixes found the modules, since an empty list would pass the next check.
  expect(modules).toHaveLength(new Set(staffPages).size);
  // This is how a built module imports the shared file `portal`. The clinic's colours stay out of
  // it because the rule for `site-theme` in `shared-files.ts` comes before the one for `portal`.
  expect(modules.filter((file) => read(join("assets", file)).includes('"./portal-'))).toEqual([]);
});

/**
 * Browsers refuse module scripts without a JavaScript type, so these must be right. Other files,
 * such as fonts, go out as plain bytes.
 */
const types: Record<string, string> = { ".html": "text/html", ".js": "text/javascript", ".css": "text/css" };

/**
 * `answer` must settle the request, either with `serve` or through `route`. Otherwise it hangs.
 */
type Chunk = { name: string; answer: (serve: () => Promise<void>, route: Route) => unknown };

/** A browser that knows the built pages. `chunk` names some of their files and decides how they are answered. */
async function openBrowser(chunk: Chunk) {
  // A service worker would ask the network, where nothing is.
  const context = await browser.newContext({ serviceWorkers: "block" });
  await context.route("**/*", async (route) => {
    const { pathname } = new URL(route.request().url());
    // A path without an extension is a page: `/login` becomes `/login/index.html`.
    const file = extname(pathname) ? pathname : join(pathname, "index.html");
    const serve = async () => {
      try {
        const body = readFileSync(join(folder, file));
        await route.fulfill({ body, contentType: types[extname(file)] ?? "application/octet-stream" });
      } catch {
        await route.fulfill({ status: 404 });
      }
    };
    if (pathname.includes(chunk.name)) await chunk.answer(serve, route);
    else await serve();
  });
  return context;
}

async function openLogin(chunk: Chunk) {
  const page = await (await openBrowser(chunk)).newPage();
  await page.goto(`${ORIGIN}/login`);
  await page.locator("#lo-password-input").waitFor();
  return page;
}

/** Makes a page count as late after a moment, not only after 15 seconds. */
const hurry = () => {
  // Playwright sends this function to the page as source, so it can use nothing from outside
  // itself. Only a delay of exactly 15,000 ms shrinks to 100; all others stay.
  const wait = window.setTimeout;
  const hurried = (run: () => void, ms?: number) => wait(run, ms === 15_000 ? 100 : ms);
  Object.assign(window, { setTimeout: hurried });
};

// `name` is searched for anywhere in the path. `.page-` finds the module `login.page-…js` but not
// the style sheet `login-page-…css`, so in that case the styles still arrive.
test.each([
  { what: "the entry script fails", name: "/main-", fails: true },
  { what: "the entry script never comes", name: "/main-", fails: false },
  { what: "the page's own module never comes", name: ".page-", fails: false },
  { what: "nothing but the page itself comes, not even styles", name: "/assets/", fails: false },
])(
  "when $what, every page says so in its language and theme, and opens as soon as it can",
  async ({ name, fails }) => {
    for (const path of ["/login", "/app/reservations"]) {
      const isBack = Promise.withResolvers<void>();
      let broken = true;
      const context = await openBrowser({
        name,
        async answer(serve, route) {
          if (broken && fails) return route.abort();
          // Requests that wait here are served once `isBack` resolves, without being asked for
          // again. An aborted one is over, which is why only that case needs the button.
          if (broken) await isBack.promise;
          return serve();
        },
      });
      await context.addInitScript(() => {
        localStorage.dc_lang = "en";
        localStorage.dc_palette = "navy";
      });
      if (!fails) await context.addInitScript(hurry);
      const page = await context.newPage();
      // The load event can't come while files are held back, and they are released only further
      // down. Waiting for it would block the test.
      await page.goto(ORIGIN + path, { waitUntil: "commit" });
      const notice = page.getByRole("alert").filter({ hasText: "This page hasn’t opened yet" });
      await notice.waitFor();
      const painted = () => performance.getEntriesByName("first-contentful-paint").length > 0;
      // An element can be in the document without being painted, for example while a style sheet
      // is awaited. Polling by time doesn't depend on frames being drawn.
      await page.waitForFunction(painted, null, { polling: 50 });
      expect(
        await page.locator("[data-page-failed]").evaluate((it) => getComputedStyle(it).backgroundColor),
      ).toBe("rgb(10, 26, 56)");

      broken = false;
      isBack.resolve();
      if (fails) await page.getByRole("button", { name: "Try again" }).click();
      await page.locator("#lo-password-input").waitFor(); // without a session the staff page leads there
      expect(await notice.count()).toBe(0);
      await context.close();
    }
  },
);

test.each([
  { what: "style sheet", path: "/login", name: "-page-" },
  { what: "texts", path: "/portal/login", name: "/ar-" },
])("a page whose $what got lost on the way asks for them again", async ({ path, name }) => {
  let lost = 0;
  const context = await openBrowser({
    name,
    // The first matching request is aborted and counts as 1, the second is served and counts as 2.
    // So more than one means that the page asked again.
    answer: (serve, route) => (lost++ === 0 ? route.abort() : serve()),
  });
  const page = await context.newPage();
  await page.goto(ORIGIN + path);
  await page.locator("#root button").first().waitFor();
  // Browsers give the body a margin of their own, so zero shows that the style sheet was applied.
  await page.waitForFunction(() => getComputedStyle(document.body).margin === "0px");
  expect(lost).toBeGreaterThan(1);
  await context.close();
});

test("the old page stays until the new one's module is there, and nothing reloads", async () => {
  let arrive = () => {};
  const arrived = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  const page = await openLogin({ name: "/go.page", answer: (serve) => arrived.then(serve) });
  // Listening starts before the address changes, or the request could be missed.
  const asked = page.waitForRequest(/go\.page/);
  await page.evaluate(() => {
    // A reload would replace the root element and lose this mark, which is read again at the end.
    document.documentElement.dataset.sameDocument = "yes";
    history.pushState(null, "", "/go");
  });
  await asked;
  expect(await page.locator("#lo-password-input").isVisible()).toBe(true);

  arrive();
  await page.locator('a[href="/login"]').waitFor(); // only the new page has this link
  expect(await page.locator("#lo-password-input").count()).toBe(0);
  expect(await page.locator("html").getAttribute("data-same-document")).toBe("yes");
  await page.context().close();
});

test("a page whose module is gone reloads once, then says so instead of staying blank", async () => {
  const page = await openLogin({
    name: "/go.page",
    answer: (_serve, route) => route.fulfill({ status: 404 }),
  });
  const documents: string[] = [];
  // Added after the sign-in page has loaded, so its own navigation isn't counted. The address is
  // already `/go` when the page reloads.
  page.on("request", (request) => {
    if (request.isNavigationRequest()) documents.push(new URL(request.url()).pathname);
  });
  await page.evaluate(() => history.pushState(null, "", "/go"));
  await page.getByRole("button", { name: "إعادة المحاولة" }).waitFor();
  expect(documents).toEqual(["/go"]);
  await page.context().close();
});

/** The files that a device keeps of the build. */
function keptFiles(): Record<KeptApp, string[]> {
  // The page names the list by its hashed address. If the name is missing, `build` is empty and
  // `read` fails on the folder itself.
  const [, build = ""] = /name="tvr-build" content="([^"]+)"/.exec(read("app/index.html")) ?? [];
  return JSON.parse(read(build));
}

test("whatever a page of the portal reads of its clinic's look is on its root", () => {
  const code = keptFiles().portal.filter((file) => /\.(css|js)$/.test(file));
  const named = new Set(code.flatMap((file) => read(file).match(/--[a-z][\w-]*/g) ?? []));
  // Proves that the search finds names at all. With an empty set the last check would pass
  // whatever the theme holds.
  expect(named).toContain("--site-grad-cta");
  const root = portalTheme("emerald", null);
  const whole = Object.keys({ ...themeTokens(), ...siteTokens() });
  // A token may be missing from the root as long as no kept file of the portal mentions it.
  expect(whole.filter((name) => named.has(name) && !(name in root))).toEqual([]);
});

test("no device keeps fonts that no page shows", () => {
  const fonts = readdirSync(join(folder, "assets")).filter((file) =>
    /^(newsreader|space-grotesk)-/.test(file),
  );
  expect(fonts).toHaveLength(2);
  // The list also holds the digest under `pages`. That is a string, so `includes` searches its
  // text and finds no font.
  for (const files of Object.values(keptFiles())) {
    expect(fonts.filter((font) => files.includes(`/assets/${font}`))).toEqual([]);
  }
});

test("all that the device keeps is in the build, and patients' devices keep no file of the staff's", () => {
  const { staff, portal } = keptFiles();
  for (const file of [...(staff ?? []), ...(portal ?? [])]) expect(() => read(file), file).not.toThrow();
  // The first three names come from `FILES` in `shared-files.ts` and must follow it. Exactly eight
  // characters of hash may come after a name, so `screens-and-portal-…` doesn't match `screens`
  // and patients may keep it.
  const ofStaff = /\/(workspace|staff-start|screens|[\w-]+\.page)-[\w-]{8}\.js$/;
  const isNamed = (name: string) => (file: string) => file.includes(`/${name}`);
  expect(portal?.filter((file) => ofStaff.test(file) && !isNamed("portal")(file))).toEqual([]);
  // The separation goes one way: the staff's devices also keep the patients' home.
  for (const part of ["reservations.page", "PatientProfile", "operator.page", "portal.page"]) {
    expect(staff?.some(isNamed(part)), part).toBe(true);
  }
  expect(portal?.some(isNamed("PortalBookingDialog"))).toBe(true);
});
