/*
 * Plays both sides of the sign-in through the provider page: the browser that opens and posts it,
 * and the device that exchanges the code it gets back. The addresses are built from the digest of
 * one verifier, and each test starts a service of its own. A known return address is followed
 * through to a session. The other tests spoil the code's age, the address, the settings or the
 * headers, and expect a 400 or a redirect with an error.
 */
import { createHash } from "node:crypto";
import { expect, test } from "vitest";
import type { PlatformSettings } from "../core/platform.ts";
import { createAccount } from "../identity/accounts.ts";
import { hashPasswordAtStart } from "../identity/passwords.ts";
import { defaultSettings } from "../settings.ts";
import { pageOrigin, startService } from "./service-fixture.ts";

const verifier = "a-verifier-that-stays-on-the-device-that-began-it";

/**
 * The challenge is a SHA-256 digest in base64url: 32 bytes give 43 characters without padding, the
 * length that the route demands. The exchange digests the verifier again and compares, so
 * textDigest has to give this same form.
 */
function addressOf(returnTo: string) {
  const query = new URLSearchParams({
    provider: "google",
    redirect_to: returnTo,
    code_challenge: createHash("sha256").update(verifier).digest("base64url"),
    code_challenge_method: "S256",
  });
  return `/hosted-auth/authorize?${query}`;
}

/**
 * The query goes along with the form, because the handler takes the return address and the
 * challenge from there and only the account from the body.
 */
const choose = ({ app }: ReturnType<typeof startService>, returnTo: string, account: string) =>
  app.request(addressOf(returnTo), { method: "POST", body: new URLSearchParams({ account }) });

test.each([
  `${pageOrigin}/auth/callback`,
  "http://localhost/auth/callback",
  "example.clinic://auth/callback",
])("a chosen account returns to %s with a code for the device that began", async (returnTo) => {
  const service = startService();
  // This account isn't marked as a demonstration, so the page mustn't list it, and posting its id
  // by hand has to fail too.
  createAccount(service.platform, {
    id: "real",
    email: "real@clinic.example",
    passwordHash: hashPasswordAtStart("a person's own"),
  });
  const page = await (await service.app.request(addressOf(returnTo))).text();
  expect(page).toContain("sara@clinic.example");
  expect(page).not.toContain("real@clinic.example");
  expect((await choose(service, returnTo, "real")).status).toBe(400);

  const location = (await choose(service, returnTo, "sara")).headers.get("location") ?? "";
  expect(location.startsWith(`${returnTo}?code=`)).toBe(true);
  const code = location.split("=")[1];
  const exchange = (code_verifier?: string) =>
    service.ask("POST", "/hosted-auth/exchange", { code, code_verifier });

  const refused = { status: 400, body: { code: "invalid_code" } };
  // The order matters. A wrong or missing verifier leaves the code in the store, so the right one
  // still works afterwards. That success deletes it, and the same pair is refused the second time.
  expect(await exchange("somebody else's verifier")).toMatchObject(refused);
  expect(await exchange()).toMatchObject(refused);
  expect(await exchange(verifier)).toMatchObject({ status: 200, body: { user: { id: "sara" } } });
  expect(await exchange(verifier)).toMatchObject(refused);
});

test("a code is good for five minutes", async () => {
  const service = startService();
  const answer = await choose(service, `${pageOrigin}/auth/callback`, "sara");
  const code = answer.headers.get("location")?.split("=")[1];
  // At exactly 300,000 ms the code would still be found, one millisecond later it isn't.
  service.platform.clock.advance(5 * 60_000 + 1);
  const late = await service.ask("POST", "/hosted-auth/exchange", { code, code_verifier: verifier });
  expect(late.status).toBe(400);
});

// The whole text has to match, not just its beginning. Before an @, the known host is merely a
// user name, and the path with dots has a known origin but isn't the callback as written.
test.each([
  "https://elsewhere.example/auth/callback",
  `${pageOrigin}.elsewhere.example/auth/callback`,
  `${pageOrigin}@elsewhere.example/auth/callback`,
  `${pageOrigin}/auth/callback/../../login`,
  `${pageOrigin}/login`,
  "example.other://auth/callback",
  "//elsewhere.example/auth/callback",
  "",
])("nobody is sent to %j", async (returnTo) => {
  const service = startService();
  expect((await service.app.request(addressOf(returnTo))).status).toBe(400);
  expect((await choose(service, returnTo, "sara")).status).toBe(400);
});

test.each<[string, Partial<PlatformSettings>, { server?: string; headers?: Record<string, string> }]>([
  ["no setting opens the page", { googleStandIn: defaultSettings.googleStandIn }, {}],
  ["another machine can reach the platform", { host: "0.0.0.0" }, {}],
  ["a foreign name leads to this machine", {}, { server: "http://elsewhere.example" }],
  ["the settings name a proxy", { proxies: ["10.0.0.1"] }, {}],
  ["a proxy that no setting names passed it on", {}, { headers: { "x-forwarded-for": "203.0.113.5" } }],
  ["a proxy says so in the standard's words", {}, { headers: { forwarded: "for=203.0.113.5" } }],
  ["a proxy names only the client", {}, { headers: { "x-real-ip": "203.0.113.5" } }],
  ["a proxy names only itself", {}, { headers: { via: "1.1 proxy" } }],
])("nobody signs in without a password where %s", async (_name, settings, { server = "", headers = {} }) => {
  const { app, platform } = startService();
  // The settings can change after the start, because the route reads them anew at each request.
  Object.assign(platform.settings, settings);
  const returnTo = `${pageOrigin}/auth/callback`;
  for (const method of ["GET", "POST"]) {
    const answer = await app.request(server + addressOf(returnTo), {
      method,
      headers,
      ...(method === "POST" ? { body: new URLSearchParams({ account: "sara" }) } : {}),
    });
    // The return address is a known one in these cases, so the refusal travels back to the page
    // instead of being a 400.
    expect(answer.headers.get("location")).toBe(`${returnTo}?error=access_denied`);
  }
});

test("a foreign name for this machine is no address to return to", async () => {
  const foreign = "http://elsewhere.example";
  const answer = await startService().app.request(foreign + addressOf(`${foreign}/auth/callback`));
  expect(answer.status).toBe(400);
});
