/*
 * Sends requests to the application through the clinic fixture and checks what browsers and apps
 * rely on: status, body, caching, compression, readable origins, page policy and date. One clinic,
 * opened over a temporary folder of small page files, serves the tests that need no records. Tests
 * that add patients, set a test rule or move the clock open a clinic of their own, so the shared
 * one stays as it was. Requests get a session from the fixture's `as`, `operatorAs` or `session`;
 * a plain `ask` has none.
 */
import { createHash } from "node:crypto";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { brotliDecompressSync, gunzipSync } from "node:zlib";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openClinic, origin } from "./clinic-fixture.ts";
import { putPatient, putPhoto } from "./records-fixture.ts";
import { clinics } from "./seed/people.ts";

const folder = mkdtempSync(join(tmpdir(), "tavrin-pages-"));
/**
 * 50 times 21 characters make 1,050, long and repetitive enough to be sent compressed.
 */
const script = "console.log('ready');".repeat(50);
/**
 * The line break belongs to the inline script's text, so it counts in the hash that the page's
 * policy has to name. The second script is allowed by its address and needs no hash.
 */
const home = `<script id="stamp">stamp()\n</script><script type="module" src="/app.js"></script>`;
/**
 * Names are relative to `folder`, of which only `pages` is served. `secret.txt` lies one level
 * higher, where a path that climbs out with `..` would find it.
 */
const files = {
  "pages/index.html": "root",
  "pages/404.html": "not here",
  "pages/app/index.html": home,
  "pages/app/profiles/index.html": "patients",
  "pages/assets/app-1a2b3c.js": script,
  "pages/assets/sans-4d5e6f.woff2": "font",
  "pages/favicon.svg": "<svg/>",
  "pages/app.webmanifest": "{}",
  "secret.txt": "secret",
};

let clinic: ReturnType<typeof openClinic>;

beforeAll(() => {
  for (const [name, content] of Object.entries(files)) {
    // Several files share a folder; `recursive` also accepts one that exists already.
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), content);
  }
  clinic = openClinic({
    pagesFolder: join(folder, "pages"),
    pageServices: ["https://captcha.example"],
    pageOrigins: ["https://app.example"],
  });
});

afterAll(() => rmSync(folder, { recursive: true }));

// Columns: path, status, body, content type, cache rule. One unknown segment below `/app/profiles`
// gets the root page, two get the 404 page. `//` is written with the origin, since alone it would
// read as the start of a host name. In `/..%2F` the slash stays encoded, whereas URL parsing
// itself resolves `%2e%2e`, which leaves `/secret.txt`. Names in `/assets` carry a hash and may be
// kept for a year (31,536,000 seconds), the icon for a day; `no-cache` means ask again before each
// use.
test.each([
  ["/", 200, "root", "text/html; charset=utf-8", "no-cache"],
  ["/app", 200, home, "text/html; charset=utf-8", "no-cache"],
  ["/app/?next=%2F", 200, home, "text/html; charset=utf-8", "no-cache"],
  ["/app/profiles", 200, "patients", "text/html; charset=utf-8", "no-cache"],
  ["/app/profiles/7a3d", 200, "root", "text/html; charset=utf-8", "no-cache"],
  ["/app/profiles/7a3d/x", 404, "not here", "text/html; charset=utf-8", "no-cache"],
  [`${origin}//`, 404, "not here", "text/html; charset=utf-8", "no-cache"],
  ["/app/unknown", 404, "not here", "text/html; charset=utf-8", "no-cache"],
  ["/404", 404, "not here", "text/html; charset=utf-8", "no-cache"],
  ["/..%2Fsecret.txt", 404, "not here", "text/html; charset=utf-8", "no-cache"],
  ["/assets/%2e%2e/%2e%2e/secret.txt", 404, "not here", "text/html; charset=utf-8", "no-cache"],
  [
    "/assets/app-1a2b3c.js",
    200,
    script,
    "text/javascript; charset=utf-8",
    "public, max-age=31536000, immutable",
  ],
  ["/assets/sans-4d5e6f.woff2", 200, "font", "font/woff2", "public, max-age=31536000, immutable"],
  ["/favicon.svg", 200, "<svg/>", "image/svg+xml; charset=utf-8", "public, max-age=86400"],
  ["/app.webmanifest", 200, "{}", "application/manifest+json", "no-cache"],
])("%s", async (path, status, body, type, cache) => {
  const answer = await clinic.ask("GET", path);
  expect([answer.status, answer.body]).toEqual([status, body]);
  expect(answer.headers.get("content-type")).toBe(type);
  expect(answer.headers.get("cache-control")).toBe(cache);
});

test("the app's links to the web site lead to a page in both languages", async () => {
  for (const path of ["/privacy", "/terms/", "/legal/delete-account", "/download", "/download/patient"]) {
    const answer = await clinic.ask("GET", path);
    expect(answer.status).toBe(200);
    // `[\s\S]*` also crosses line breaks, so the Arabic notice may stand anywhere before the
    // English one.
    expect(answer.body).toMatch(/هذه نسخة للتجربة[\s\S]*This copy/);
  }
  const ofClinic = ["services", "team", "results", "updates", "about", "contact", "contact-details", "book"];
  // Nine paths, each asked for in two languages: without `lang` the page has to show the clinic's
  // Arabic name.
  for (const path of ["/site", ...ofClinic.map((leaf) => `/site/${leaf}`)]) {
    for (const [query, name] of [
      ["", clinics.nakhla.nameAr],
      ["?lang=en", clinics.nakhla.name],
    ]) {
      const answer = await clinic.ask("GET", path + query);
      expect(answer.status).toBe(200);
      expect(answer.body).toContain(name);
    }
  }
  expect((await clinic.ask("GET", "/terms")).body).toContain('id="agreement"');
});

test("texts are sent compressed, and not again when the browser has them", async () => {
  // Uses `fetch` rather than `ask` to get at the raw bytes, which the test then unpacks itself.
  const get = (headers: Record<string, string>) =>
    clinic.fetch(new Request(`${origin}/assets/app-1a2b3c.js`, { headers }));
  // Brotli wins although the browser names it last.
  const brotli = await get({ "accept-encoding": "gzip, deflate, br" });
  expect(brotli.headers.get("content-encoding")).toBe("br");
  expect(brotliDecompressSync(await brotli.arrayBuffer()).toString()).toBe(script);
  const gzip = await get({ "accept-encoding": "gzip" });
  expect(gunzipSync(await gzip.arrayBuffer()).toString()).toBe(script);
  // This request names no encoding, yet the tag of the brotli answer still matches.
  expect((await get({ "if-none-match": brotli.headers.get("etag") ?? "" })).status).toBe(304);
});

test("a page's file is the same for the page that fetches it ahead and for its import, which names an origin", async () => {
  for (const path of ["/assets/app-1a2b3c.js", "/app"]) {
    // The CORS step adds `Origin` to `vary` for other answers. The outermost step runs after it
    // and overwrites the header, so the exact value matters here.
    const { headers } = await clinic.ask("GET", path, undefined, { origin });
    expect(headers.get("vary")).toBe("accept-encoding");
  }
});

test("a font is the same for whoever takes it only uncompressed, as Firefox does", async () => {
  const { headers } = await clinic.ask("GET", "/assets/sans-4d5e6f.woff2", undefined, { origin });
  expect(headers.get("content-type")).toBe("font/woff2");
  // The header has to be absent altogether, even though the request names an origin.
  expect(headers.get("vary")).toBeNull();
});

test("records are sent compressed to whoever takes that; secrets, files and small answers aren't", async () => {
  const { fetch, platform, session } = openClinic({ testSwitches: true });
  // Fifty patients make the list long enough to compress; the photo's patient is one more.
  for (let count = 0; count < 50; count++) putPatient(platform);
  const photo = putPhoto(platform, putPatient(platform));
  const authorization = `Bearer ${session("dentist").access_token}`;
  const get = (path: string, encodings: string, method = "GET") =>
    fetch(new Request(origin + path, { method, headers: { authorization, "accept-encoding": encodings } }));

  // Records are offered as gzip only. Whoever takes just brotli gets them plain, which also
  // provides the text to compare with below.
  const plain = await get("/api/staff/patients", "br");
  expect(plain.headers.get("content-encoding")).toBeNull();
  const answer = await get("/api/staff/patients", "gzip, deflate");
  expect(answer.headers.get("content-encoding")).toBe("gzip");
  // Unlike the files of the pages, records do vary by origin.
  expect(answer.headers.get("vary")).toBe("accept-encoding, Origin");
  const bytes = await answer.arrayBuffer();
  const list = await plain.text();
  expect(gunzipSync(bytes).toString()).toBe(list);
  expect(bytes.byteLength).toBeLessThan(list.length / 5);

  for (const path of ["/api/staff/consent", `/api/staff/media/${photo}/file`]) {
    // The path stands on both sides only so that a failure shows which one it was.
    expect([path, (await get(path, "gzip")).headers.get("content-encoding")]).toEqual([path, null]);
  }
  // Even an empty text has some bytes once it is gzipped, so the answer to HEAD must not be
  // compressed at all.
  expect(await (await get("/api/staff/patients", "gzip", "HEAD")).text()).toBe("");
  // One rule gives both paths below the same long body. Size therefore can't explain why one is
  // compressed and the other isn't; only the path differs.
  const rule = { path: "/api/*", body: { secret: "x".repeat(5000) }, status: 503 };
  await fetch(new Request(`${origin}/__test/rule`, { method: "POST", body: JSON.stringify(rule) }));
  const [records, secret] = await Promise.all(
    ["/api/staff/x", "/api/auth/x"].map((path) => get(path, "gzip")),
  );
  // 503 proves that the rule answered; without it, an unknown path would give 404.
  expect([records?.status, records?.headers.get("content-encoding")]).toEqual([503, "gzip"]);
  expect([secret?.status, secret?.headers.get("content-encoding")]).toEqual([503, null]);
});

test("an answer that its asker has already isn't sent again", async () => {
  const { as, ask, operatorAs, platform } = openClinic();
  const patients = Array.from({ length: 20 }, () => putPatient(platform));
  const path = "/api/staff/patients";
  const first = await as("reception")("GET", path);
  const tag = first.headers.get("etag") ?? "";
  const known = { "if-none-match": tag };
  // The tag follows from the content: the owner sees the same list as the reception, so the
  // reception's tag holds for both, also when gzip is asked for.
  const same = await as("owner")("GET", path, undefined, { ...known, "accept-encoding": "gzip" });
  expect(same).toMatchObject({ status: 304, body: "" });
  for (const name of ["etag", "cache-control", "date", "vary"]) {
    expect([name, same.headers.get(name)]).toEqual([name, first.headers.get(name)]);
  }
  // Caches must not keep the list, but an asker that has kept it itself can still name its tag.
  expect(first.headers.get("cache-control")).toBe("no-store");

  // Knowing the tag opens nothing: the session is checked first, and another clinic's owner has a
  // different list, which is sent in full.
  expect((await ask("GET", path, undefined, known)).status).toBe(401);
  expect((await operatorAs("secondOwner")("GET", path, undefined, known)).status).toBe(200);
  await as("reception")("PATCH", `${path}/${patients[0]}`, { mobilePhone: "07709998877" });
  const changed = await as("reception")("GET", path, undefined, known);
  // Changing one of the 20 patients brings the whole list again, not just the changed row.
  expect([changed.status, changed.body.length]).toEqual([200, 20]);
  expect(changed.headers.get("etag")).not.toBe(tag);
});

test("unknown paths of the API get a JSON error that nobody caches", async () => {
  // `/app` is a page, but pages answer only GET and HEAD, so DELETE on it ends in the same JSON
  // error.
  for (const [method, path] of [
    ["GET", "/api/staff/nothing"],
    ["POST", "/api/nothing"],
    ["DELETE", "/app"],
  ] as const) {
    const answer = await clinic.ask(method, path);
    expect([answer.status, answer.body]).toEqual([404, { error: "not_found" }]);
  }
  expect((await clinic.ask("GET", "/api/nothing")).headers.get("cache-control")).toBe("no-store");
});

test("pages of the allowed origins, and no others, may read every answer", async () => {
  const allowed = async (method: string, path: string, from: string) =>
    (await clinic.ask(method, path, undefined, { origin: from })).headers.get("access-control-allow-origin");
  // Most of these are refused or not found. A page must be able to read that too, or it would see
  // a mere network failure.
  for (const path of ["/api/staff/session", "/api/nothing", "/uploads/nothing", "/releases/nothing"]) {
    for (const method of ["GET", "OPTIONS"]) {
      expect(await allowed(method, path, "https://app.example")).toBe("https://app.example");
      // Uploads go to this machine's other name.
      expect(await allowed(method, path, "http://127.0.0.1:4310")).toBe("http://127.0.0.1:4310");
      // Another port is another origin, even on the same machine.
      expect(await allowed(method, path, "http://localhost:4311")).toBeNull();
      expect(await allowed(method, path, "https://elsewhere.example")).toBeNull();
    }
  }
  const preflight = await clinic.ask("OPTIONS", "/api/staff/staff", undefined, {
    origin: "https://app.example",
  });
  expect(preflight.status).toBe(204);
  expect(preflight.headers.get("access-control-allow-methods")).toContain("PATCH");
  expect(preflight.headers.get("access-control-allow-headers")).toContain("authorization");
  // Without this, browsers would not let a page on another origin send the tag of a list it
  // already has.
  expect(preflight.headers.get("access-control-allow-headers")).toContain("if-none-match");
  // Sessions travel in the `authorization` header, so cookies from other origins are not invited.
  expect(preflight.headers.get("access-control-allow-credentials")).toBeNull();
});

test("a browser's copy of a patient's file is good only for people who may see the file", async () => {
  const { ask, as, platform } = openClinic();
  const address = `/api/staff/media/${putPhoto(platform, putPatient(platform))}/file`;
  const first = await as("dentist")("GET", address);
  // The browser may keep the file but has to ask before each use, and that is when access is
  // checked.
  expect(first.headers.get("cache-control")).toBe("private, no-cache");
  const copy = { "if-none-match": first.headers.get("etag") ?? "" };
  expect(await as("reception")("GET", address, undefined, copy)).toMatchObject({ status: 304, body: "" });
  // The tag is right, yet the answer is 404 and not 304: access is decided before the tag is
  // compared.
  expect((await as("secondOwner")("GET", address, undefined, copy)).status).toBe(404);
  expect((await ask("GET", address, undefined, copy)).status).toBe(401);
  for (const signOut of ["/hosted-auth/sign-out", "/api/staff/superadmin/exit", "/api/portal/logout"]) {
    // Also when the session had ended before.
    expect((await ask("POST", signOut)).headers.get("clear-site-data")).toBe('"cache"');
  }
});

test("a page's policy allows its own scripts, the services it was built for and the uploads, and no other site", async () => {
  const sha256 = (text: string) => createHash("sha256").update(text).digest("base64");
  const policyOf = async (path: string) => {
    // Turns the policy into an object: "script-src 'self'; worker-src blob:" gives the keys
    // `script-src` and `worker-src`, each with its whole rule as the value.
    const policy = (await clinic.ask("GET", path)).headers.get("content-security-policy") ?? "";
    return Object.fromEntries(policy.split("; ").map((rule) => [rule.split(" ")[0], rule]));
  };
  const app = await policyOf("/app");
  // The hash covers exactly what stands between the tags. Without the `\n` it would differ, and
  // browsers would block the script.
  expect(app["script-src"]).toBe(`script-src 'self' https://captcha.example 'sha256-${sha256("stamp()\n")}'`);
  expect(app["worker-src"]).toBe("worker-src 'self' blob:");
  // Uploads go to the machine's other name, which `'self'` doesn't cover.
  expect(app["connect-src"]).toBe("connect-src 'self' https://captcha.example http://127.0.0.1:4310 blob:");
  expect(app["frame-ancestors"]).toBe("frame-ancestors 'none'");
  // A page of the sign-in service, which has no script.
  const reset = await policyOf("/hosted-auth/new-password?link=x");
  // `frame-ancestors` doesn't fall back to `default-src`, so even the strictest policy has to
  // state it.
  expect(reset).toMatchObject({
    "default-src": "default-src 'none'",
    "frame-ancestors": "frame-ancestors 'none'",
  });
});

test("every answer of the service says what time it is by the platform's clock", async () => {
  const { platform, ask } = openClinic();
  // The year is far from the machine's, so a date taken from the machine's clock would fail. The
  // answer is a refusal, which has to carry the date as well.
  platform.clock.set(Date.parse("2030-01-02T03:04:05Z"));
  const { status, headers } = await ask("GET", "/api/staff/session");
  expect([status, headers.get("date")]).toEqual([401, "Wed, 02 Jan 2030 03:04:05 GMT"]);
  // The installed apps read it from another origin.
  expect(headers.get("access-control-expose-headers")).toMatch(/etag,.*date/);
});
