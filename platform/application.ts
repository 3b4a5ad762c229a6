// One application for everything the platform answers: the areas' routes, the test switches, the pages. What
// holds for every answer stands here: what other origins may read, what is kept in caches, how a refusal looks.
import { Hono } from "hono";
import { cors } from "hono/cors";
import { diskFull, isDiskFull } from "./core/files.ts";
import { isKnownPage } from "./core/origins.ts";
import type { Area, Platform } from "./core/platform.ts";
import { notFound, Refusal } from "./core/refusal.ts";
import { plainPageHeaders } from "./page-policy.ts";
import { pagesOf } from "./pages.ts";
import { shortenAnswer } from "./short-answers.ts";
import type { TestSwitches } from "./test-switches.ts";

export function makeApplication(platform: Platform, areas: Area[], switches: TestSwitches | null): Hono {
  const inner = innerApplication(platform, areas, switches);
  // Outermost, so that a page on another origin can read refusals and the answers of test switches as well.
  const application = new Hono();
  application.use(async (context, next) => {
    await next();
    // Files of the pages are the same for everybody. If they varied by origin too, browsers would fetch every script
    // twice: once ahead, and once more for its import, which names the origin.
    if (!isOfPages(context.req.path)) return;
    // Firefox takes fonts only uncompressed. If they varied, it would fetch them again to keep the pages on the device.
    const isFont = context.res.headers.get("content-type")?.startsWith("font/");
    context.header("vary", isFont ? undefined : "accept-encoding");
  });
  application.use(
    cors({
      origin: (origin, { req }) =>
        origin && isKnownPage(platform.settings, new URL(req.url), origin) ? origin : null,
      allowMethods: ["GET", "HEAD", "POST", "PUT", "PATCH", "DELETE"],
      allowHeaders: [
        ...["authorization", "content-type", "if-none-match", "range", "x-client-key"],
        ...["x-stage-id", "x-stage-member", "x-stage-offset"],
      ],
      exposeHeaders: [
        ...["content-disposition", "content-length", "content-range", "etag"],
        ...["retry-after", "x-invoice-doc-source", "date"],
      ],
      maxAge: 600,
    }),
  );
  // Devices read the platform's time in it. The server would write that of the machine, even when tests have moved the clock.
  application.use(async (context, next) => {
    await next();
    if (isService(context.req.path)) context.header("date", new Date(platform.clock.now()).toUTCString());
  });
  application.all("*", async ({ req }) => {
    const work = async () => inner.fetch(req.raw);
    return shortenAnswer(req.raw, await (switches ? switches.around(req.raw, work) : work()));
  });
  application.onError((error) => {
    throw error;
  });
  return application;
}

function innerApplication(platform: Platform, areas: Area[], switches: TestSwitches | null): Hono {
  const app = new Hono();
  app.use(async (context, next) => {
    await next();
    // Answers hold patients' records and tokens, so caches must not keep them. Files set a header of their own.
    if (isService(context.req.path) && !context.res.headers.has("cache-control")) {
      context.header("cache-control", "no-store");
    }
    const { headers } = context.res;
    const isPage = headers.get("content-type")?.startsWith("text/html");
    if (isPage && !headers.has("content-security-policy")) {
      for (const [name, value] of Object.entries(plainPageHeaders)) context.header(name, value);
    }
    // Deletes the browser's copies of patients' files. The next person could otherwise open them without a network.
    if (SIGN_OUTS.includes(context.req.path)) context.header("clear-site-data", '"cache"');
  });
  for (const area of areas) area.routes?.(app, platform);
  switches?.routes(app);

  const pages = pagesOf(platform.settings);
  app.notFound(({ req }) => {
    const wantsPage = !isService(req.path) && (req.method === "GET" || req.method === "HEAD");
    return wantsPage ? pages(req.raw) : notFound().answer();
  });
  app.onError((error) => {
    if (error instanceof Refusal) return error.answer();
    if (isDiskFull(error)) return diskFull().answer();
    console.error(error);
    return new Refusal(500, "internal").answer();
  });
  return app;
}

/**
 * The staff's sign-out sends the first two. The first alone is not enough: it is sent without cookies, and browsers then
 * ignore the header.
 */
const SIGN_OUTS = ["/hosted-auth/sign-out", "/api/staff/superadmin/exit", "/api/portal/logout"];

const isOfPages = (path: string) => !isService(path) && !path.startsWith("/releases/");

const isService = (path: string) => /^\/(api|hosted-auth|uploads|__test)\//.test(path);
