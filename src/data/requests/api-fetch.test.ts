/*
 * Runs `createApi` against a scripted `fetch` and looks at what was sent, what was counted and
 * which errors come back. Each test makes its own API, because the token provider, the counters
 * and the unanswered writes live in that instance.
 */
import { afterEach, expect, test, vi } from "vitest";
import { createApi, isApiNetworkError } from "./api-fetch.ts";
import { json, scriptFetch, status } from "./fetch-fixture.ts";
import { isAsking } from "./running-requests.ts";

const ORIGIN = "https://api.example";
const unreachable = () => Promise.reject(new TypeError("Failed to fetch"));

// The API looks up the global `fetch` and the clock at each call, so a stub or a fake timer left
// behind would reach into the next test.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// The third and fourth entries look like paths, but URL parsing takes a backslash for a slash and
// drops a tab, so both name another host. Encoded slashes and backslashes are refused anywhere in
// the path.
test.each([
  "https://evil.example/api/staff/session",
  "//evil.example/api/staff/session",
  "/\\evil.example/api/staff/session",
  "/\t/evil.example/api/staff/session",
  "/api/staff/..%2Fsite",
  "/api/staff/a%5cb",
  // appended to the API's origin, these name another host or port, and the token would go there
  ".evil.example/../api/staff/session",
  ":8443/api/staff/session",
  "@evil.example/api/staff/session",
  "api/staff/session",
  "",
])("%j is refused before anything is sent", async (path) => {
  const sent = scriptFetch(() => json({}));
  const api = createApi(ORIGIN);
  const refusal = new TypeError(
    `apiBase: expected an app-relative path (e.g. '/api/staff/session'), got ${JSON.stringify(path)}`,
  );
  // `apiFetch` and `apiUrl` check the path before any promise exists and throw directly.
  // `apiXhrTarget` is async, so the same error arrives as a rejection.
  expect(() => api.apiFetch(path)).toThrow(refusal);
  expect(() => api.apiUrl(path)).toThrow(refusal);
  await expect(api.apiXhrTarget(path)).rejects.toThrow(refusal);
  expect(sent).toEqual([]);
});

// What counts is the path once its dots are resolved: "/api/site/../staff/session" becomes
// "/api/staff/session" and gets the token, "/api/staff/../auth/email-exists" becomes
// "/api/auth/email-exists" and doesn't. "/api/staffing" fails because a slash or the end must
// follow "staff".
test.each([
  ["/api/staff", true],
  ["/api/staff?x=1", true],
  ["/api/portal/me", true],
  ["/api/site/../staff/session", true],
  ["/api/staffing", false],
  ["/api/site/brand", false],
  ["/api/staff/../auth/email-exists", false],
  ["/releases/latest.json", false],
])("with an API origin, %s carries the token: %s", async (path, carries) => {
  const sent = scriptFetch(() => json({}));
  const api = createApi(ORIGIN);
  api.setShellAccessTokenProvider(async () => "token-1");

  await api.apiFetch(path, { credentials: "include" });

  expect(sent[0]?.url).toBe(ORIGIN + path);
  expect(sent[0]?.init?.credentials).toBe("omit");
  expect(sent[0]?.headers.get("authorization")).toBe(carries ? "Bearer token-1" : null);
  expect(await api.apiXhrTarget(path)).toEqual({
    url: ORIGIN + path,
    headers: carries ? { authorization: "Bearer token-1" } : {},
  });
});

test("a server that doesn't know the page's address counts as one in trouble, and other refusals stay", async () => {
  const refusals = ["foreign_origin", "preview"];
  scriptFetch(({ before }) => json({ error: refusals[before] }, 403));
  const api = createApi("");
  // The 403 turns into a 500 without a body, so callers don't read it as a verdict on the sender's
  // rights.
  expect((await api.apiFetch("/api/staff/notes", { method: "POST" })).status).toBe(500);
  const refused = await api.apiFetch("/api/staff/notes", { method: "POST" });
  // The body is still readable here because the check for "foreign_origin" reads a clone.
  expect([refused.status, await refused.json()]).toEqual([403, { error: "preview" }]);
});

test("a caller's own authorization stays, and a provider without a token adds none", async () => {
  const sent = scriptFetch(() => json({}));
  const api = createApi(ORIGIN);
  api.setShellAccessTokenProvider(async () => "token-1");
  await api.apiFetch("/api/staff/session", { headers: { Authorization: "Bearer own" } });
  // A provider that rejects counts as one without a token: the request still goes out, only
  // without the header.
  api.setShellAccessTokenProvider(() => Promise.reject(new Error("no session")));
  await api.apiFetch("/api/staff/session");
  api.setShellAccessTokenProvider(async () => "");
  await api.apiFetch("/api/staff/session");
  expect(sent.map(({ headers }) => headers.get("authorization"))).toEqual(["Bearer own", null, null]);
});

test("without an API origin the request goes out as it is, once the session in the cookies is fresh", async () => {
  const sent = scriptFetch(() => json({}));
  const api = createApi("");
  let renewed = () => {};
  api.setShellAccessTokenProvider(
    () =>
      new Promise((resolve) => {
        renewed = () => resolve("token-1");
      }),
  );
  const options = { method: "DELETE", headers: { "x-a": "1" } };

  const answer = api.apiFetch("/api/staff/patients/p1?x=1", options);
  // The provider's promise is still open at this point, and `send` awaits it before it calls
  // `fetch`.
  await Promise.resolve();
  expect(sent).toEqual([]);
  renewed();
  await answer;

  expect(sent[0]?.url).toBe("/api/staff/patients/p1?x=1");
  // The very same object, not a copy: headers are rebuilt only when there is an API origin, so
  // "token-1" is not attached here.
  expect(sent[0]?.init).toBe(options);
  expect(api.isBundledShell()).toBe(false);

  // A patient's request has nothing to do with a staff session on the same device.
  const provider = vi.fn(async () => "token-1");
  api.setShellAccessTokenProvider(provider);
  await api.apiFetch("/api/portal/me");
  expect(provider).not.toHaveBeenCalled();
});

test("the time of the last write is remembered, even when it failed; a read's is not", async () => {
  vi.useFakeTimers({ now: 1_000_000 });
  const api = createApi(ORIGIN);
  scriptFetch(() => json({}));
  await api.apiFetch("/api/staff/session");
  // In lower case on purpose: methods are upper-cased before they are compared, so this is still a
  // read.
  await api.apiFetch("/api/staff/session", { method: "head" });
  expect([api.lastMutationMs(), api.settledWrites()]).toEqual([0, 0]);

  await api.apiFetch("/api/staff/x", { method: "POST" });
  expect([api.lastMutationMs(), api.settledWrites()]).toEqual([1_000_000, 1]);

  vi.setSystemTime(2_000_000);
  // Writes are counted in a `finally`, since one that got no answer may have reached the server
  // all the same.
  scriptFetch(unreachable);
  await expect(api.apiFetch("/api/staff/x", { method: "patch" })).rejects.toThrow();
  expect([api.lastMutationMs(), api.settledWrites()]).toEqual([2_000_000, 2]);
});

test("an archive's pieces and its preparation hold up nothing and nobody; the restore itself does", async () => {
  const tabs = { addEventListener: vi.fn(), postMessage: vi.fn() };
  const api = createApi(ORIGIN, tabs as unknown as BroadcastChannel);
  let underWay: unknown[] = [];
  scriptFetch(async () => {
    // `fetch` is called before `countRequest` receives its promise. This extra turn lets the
    // request be counted before `isAsking` is read.
    await Promise.resolve();
    underWay = [api.unansweredWrites().length, isAsking()];
    return json({});
  });
  const send = async (method: string, path: string) => {
    await api.apiFetch(path, { method });
    // The first two values were taken while the request was unanswered. The last two are running
    // totals over all calls of this test, hence 0, 0, 1, 2.
    return [...underWay, api.settledWrites(), tabs.postMessage.mock.calls.length];
  };
  expect(await send("PUT", "/api/staff/import/v4-stage")).toEqual([0, false, 0, 0]);
  expect(await send("GET", "/api/staff/exports/j1/download/data.ndjson")).toEqual([0, false, 0, 0]);
  // Reads must not be joined that began before the archive was ready.
  expect(await send("POST", "/api/staff/exports/j1/resolve")).toEqual([0, false, 1, 1]);
  // The path is only the beginning of the staging area's, which is compared as a whole, so this
  // counts as a person's work.
  expect(await send("POST", "/api/staff/import/v4")).toEqual([1, true, 2, 2]);
});

test("a request without an answer throws a named error; aborts and answers of any status are passed on", async () => {
  const api = createApi(ORIGIN);
  scriptFetch(unreachable);
  const lost = await api.apiFetch("/api/site/brand").catch((error) => error);
  expect(lost).toBeInstanceOf(TypeError);
  expect(lost).toMatchObject({
    name: "ApiNetworkError",
    path: "/api/site/brand",
    offline: false,
    cause: new TypeError("Failed to fetch"),
    message: "ApiNetworkError: the request did not reach the server — /api/site/brand",
  });
  expect(isApiNetworkError(lost)).toBe(true);

  // The flag is read when the failure comes, not when the API is created.
  vi.stubGlobal("navigator", { onLine: false });
  await expect(api.apiFetch("/api/site/brand")).rejects.toMatchObject({
    offline: true,
    message: "ApiNetworkError: no network connection — /api/site/brand",
  });

  // An abort is no `TypeError`, so callers get the identical object and can tell their own
  // cancelling from a lost connection.
  const abort = new DOMException("stopped", "AbortError");
  scriptFetch(() => Promise.reject(abort));
  await expect(api.apiFetch("/api/site/brand")).rejects.toBe(abort);

  scriptFetch(() => status(503));
  expect((await api.apiFetch("/api/site/brand")).status).toBe(503);
});
