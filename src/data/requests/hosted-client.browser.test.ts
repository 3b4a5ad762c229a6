/*
 * Drives the hosted client in a browser page with real cookies and storage, while a scripted fetch
 * plays the service. A test usually puts a session in the cookies, scripts the answers, calls the
 * client, and then compares its answer, the requests sent and the session that is left. Clients
 * share nothing but cookies and browser storage, so a second client stands for a second tab. Some
 * scripts change the cookies while a request is on its way, which is how another tab's sign-in or
 * sign-out gets in between. Cookies and local storage are emptied before each test, because every
 * client here uses the same ones.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { HostedSession } from "../records/hosted-account.ts";
import { encodeBase64url } from "./base64url.ts";
import { documentCookies } from "./cookie-store.ts";
import { json, lines, scriptFetch, status } from "./fetch-fixture.ts";
import { dropHeldSession, holdSession, readHeldSession } from "./held-session.ts";
import { createHostedClient } from "./hosted-client.ts";
import { isPreviewing } from "./portal-preview.ts";
import { sessionFixture } from "./session-fixture.ts";
import { isAuthRetryableFetchError } from "./session-hooks.ts";

const HOUR = 3_600_000;
/**
 * Each call gives a client with its own running refresh and its own pause after a hang, so a test
 * about either must keep one client. Without limitMs the client's default of 8000 ms applies.
 */
const newClient = (limitMs?: number) =>
  createHostedClient({ address: "/hosted-auth", key: "key", cookies: documentCookies, limitMs });
const hold = (session: HostedSession) => holdSession(documentCookies, session);
/**
 * Tells by the refresh token which session the cookies hold: the fixture named "one" has
 * "refresh-one". Null means signed out.
 */
const held = () => readHeldSession(documentCookies)?.refresh_token ?? null;
const cookieNames = () => document.cookie.split("; ").map((cookie) => cookie.split("=")[0]);
/**
 * The code matters here, not the status. A refresh that gets 401 with another code leaves the
 * session in place.
 */
const refusedToken = () => json({ status: 401, code: "refresh_token_invalid", message: "ended" }, 401);

beforeEach(() => {
  dropHeldSession(documentCookies);
  localStorage.clear();
});
// Tests set a wrong clock and don't put it back themselves, so this must run even after a failed
// one.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// The first client has already found no session before the second signs in. It must read the
// cookies anew, since a remembered null would keep it signed out.
test("a sign-in in one tab counts in all tabs, and the server can read its cookie", async () => {
  const session = sessionFixture("one");
  const sent = scriptFetch(() => json(session));
  const otherTab = newClient();
  expect(await otherTab.readSession()).toEqual({ data: null, error: null });

  await newClient().signInWithPassword("سارة@clinic.example", " Ward 7 ");

  expect((await otherTab.readSession()).data?.access_token).toBe(session.access_token);
  expect(lines(sent)).toEqual(["POST /hosted-auth/sign-in"]);
  expect(sent[0]?.headers.get("x-client-key")).toBe("key");
  expect(sent[0]?.init?.body).toBe('{"email":"سارة@clinic.example","password":" Ward 7 "}');
  // Compared with the session as held, not with the scripted one, because the client sets
  // expires_at by this device's clock before it stores the session.
  const cookie = (await cookieStore.get("hosted-auth-token"))?.value ?? "";
  expect(cookie).toBe(encodeBase64url(JSON.stringify(readHeldSession(documentCookies))));
});

// A part holds 3000 characters. The long email alone takes 4000 in base64url, so one cookie can't
// hold that session. The sizes then shrink from at least three parts to two and to a single cookie
// without a number, so that each step has leftovers to remove.
test("a long session is split into several cookies, and a shorter one removes those it doesn't need", () => {
  const long = sessionFixture("long", { email: "x".repeat(3000) });
  hold(long);
  expect(cookieNames().length).toBeGreaterThan(2);
  expect(readHeldSession(documentCookies)).toEqual(long);

  const middle = sessionFixture("middle", { email: "x".repeat(1000) });
  hold(middle);
  expect(cookieNames()).toEqual(["hosted-auth-token.0", "hosted-auth-token.1"]);
  expect(readHeldSession(documentCookies)).toEqual(middle);

  hold(sessionFixture("short"));
  expect(cookieNames()).toEqual(["hosted-auth-token"]);
  expect(held()).toBe("refresh-short");

  // Growing again has its own trap: the cookie without a number is read before the numbered parts.
  // If it stayed behind, the short session would still be found here.
  hold(long);
  expect(held()).toBe("refresh-long");
  dropHeldSession(documentCookies);
  expect(document.cookie).toBe("");
});

// The service's clock is right and the device's is not. At 8:00 a slow device shows 6:00, and a
// token that ends at 9:00 must be held as ending at 7:00 by that device. Taken as it stands, the
// end would come two hours late there, and on the fast device it would have passed already.
test.each([
  ["two hours slow", -2 * HOUR],
  ["two hours fast", 2 * HOUR],
])("a device whose clock is %s refreshes when the hour is over, not before", async (_, wrongBy) => {
  const trueNow = Date.UTC(2025, 2, 9, 8);
  vi.useFakeTimers({ toFake: ["Date"], now: trueNow + wrongBy });
  const client = newClient();
  const sent = scriptFetch(({ url }) => json(sessionFixture(url, { madeAt: trueNow })));
  await client.signInWithPassword("a", "b");

  // With 60 seconds left the token is still outside the 30 seconds in which it counts as nearly
  // over, so no request may go out.
  vi.setSystemTime(trueNow + wrongBy + HOUR - 60_000);
  expect((await client.readSession()).data?.refresh_token).toBe("refresh-/hosted-auth/sign-in");
  expect(sent).toHaveLength(1);

  // Both calls find the token run out at the same moment. They must share one refresh, which is
  // why the list below has a single refresh request and both answers are equal.
  vi.setSystemTime(trueNow + wrongBy + HOUR);
  const [read, refreshed] = await Promise.all([client.readSession(), client.refreshSession()]);
  expect(read.data?.refresh_token).toBe("refresh-/hosted-auth/refresh");
  expect(refreshed).toEqual(read);
  expect(lines(sent)).toEqual(["POST /hosted-auth/sign-in", "POST /hosted-auth/refresh"]);
});

// These answers take different ways through the client: fetch fails, the time limit ends it, the
// status is 500 or more, the text is not JSON, or a refusal has a code other than
// refresh_token_invalid. All must end as "try again later" with the cookies untouched.
test.each([
  ["no network", () => Promise.reject(new TypeError("Failed to fetch"))],
  ["no answer in time", () => new Promise<Response>(() => {})],
  ["a gateway's 503", () => status(503)],
  ["a server error", () => status(500)],
  ["too many requests", () => json({ status: 429, code: "over_request_rate_limit", message: "" }, 429)],
  ["the sign-in page of a guest network", () => new Response("<html>Welcome</html>")],
  ["a refusal that is not about the token", () => json({ code: "client_key_invalid" }, 401)],
])("%s doesn't sign the person out", async (_, answer) => {
  // An end of 0 has long passed, so that readSession has to refresh before it can answer.
  hold({ ...sessionFixture("kept"), expires_at: 0 });
  scriptFetch(({ init }) => {
    // Fetch rejects when its signal aborts, and the scripted one must do so too. Only the answer
    // that never comes depends on it; it ends after the 50 ms given to the client below.
    const late = new Promise<Response>((_, reject) => {
      init?.signal?.addEventListener("abort", () => reject(init.signal?.reason));
    });
    return Promise.race([answer(), late]);
  });
  const { data, error } = await newClient(50).readSession();
  expect(data).toBeNull();
  expect(isAuthRetryableFetchError(error)).toBe(true);
  expect(held()).toBe("refresh-kept");
});

// The pause lasts as long as the hang did. A request begun at 0 fails at 8000, so refreshes wait
// until 16000: the one at 15000 is answered without a request, and the one at 16000 goes out. The
// hang of an ordinary request counts as much as that of a refresh.
test.each(["refreshSession", "readUser"] as const)(
  "after %s hung, no refresh is tried for as long",
  async (first) => {
    vi.useFakeTimers({ toFake: ["performance", "setTimeout"] });
    hold(sessionFixture("kept"));
    const sent = scriptFetch(() => {
      if (sent.length > 1) return json(sessionFixture("new"));
      vi.advanceTimersByTime(8000);
      return Promise.reject(new DOMException("", "TimeoutError"));
    });
    const client = newClient();
    expect(isAuthRetryableFetchError((await client[first]()).error)).toBe(true);
    vi.advanceTimersByTime(7000);
    expect(isAuthRetryableFetchError((await client.refreshSession()).error)).toBe(true);
    expect(sent).toHaveLength(1);
    vi.advanceTimersByTime(1000);
    expect((await client.refreshSession()).data?.refresh_token).toBe("refresh-new");
  },
);

// This is the one refusal that removes the cookies. It reaches the caller unchanged and not as
// retryable, since trying again could not help.
test("a refused refresh token ends the session", async () => {
  hold(sessionFixture("dead"));
  scriptFetch(refusedToken);
  const { error } = await newClient().refreshSession();
  expect(error).toEqual({ status: 401, code: "refresh_token_invalid", message: "ended" });
  expect(isAuthRetryableFetchError(error)).toBe(false);
  expect(held()).toBeNull();
});

// While the refresh is on its way the cookies change, and the client compares the refresh token
// held afterwards with the one it sent. Otherwise a refusal would remove the newer session, and a
// good answer would overwrite it.
test.each([
  ["refused", refusedToken],
  ["answered", () => json(sessionFixture("late"))],
])("what another tab did during a refresh counts, even when the refresh is %s", async (_, answer) => {
  hold(sessionFixture("old"));
  scriptFetch(() => {
    hold(sessionFixture("newer"));
    return answer();
  });
  expect((await newClient().refreshSession()).data?.refresh_token).toBe("refresh-newer");
  expect(held()).toBe("refresh-newer");

  // Now the other tab signs out instead. Storing the late answer would sign the person in again,
  // so the call has to end as if nobody were signed in.
  scriptFetch(() => {
    dropHeldSession(documentCookies);
    return answer();
  });
  expect((await newClient().refreshSession()).error).toMatchObject({ code: "session_missing" });
  expect(held()).toBeNull();
});

test("a code that is answered after a sign-out signs nobody in again", async () => {
  // The client compares the session's id before and after the call. Null covers a plain sign-out;
  // the other round covers somebody else's session, which has to stay as it is.
  for (const next of [null, sessionFixture("somebody else")]) {
    hold(sessionFixture("one"));
    scriptFetch(() => {
      dropHeldSession(documentCookies);
      if (next) hold(next);
      return json(sessionFixture("one", { aal: "aal2" }));
    });
    const { error } = await newClient().verifyFactor("f1", "challenge", "123456");
    expect(error).toMatchObject({ code: "session_missing" });
    expect(held()).toBe(next?.refresh_token ?? null);
  }
});

const unreached = expect.objectContaining({ name: "AuthRetryableFetchError" });
const noSession = expect.objectContaining({ status: 401 });

// The last two columns are the errors expected for "local" and for "global". They differ where the
// service doesn't know the session: it is then over on this device, which is all that "local"
// asks, but nothing shows that the other devices were signed out.
test.each([
  ["done", () => json({}), null, null],
  ["that it knows no such session", () => json({ code: "session_not_found" }, 401), null, noSession],
  ["an error", () => status(500), unreached, unreached],
  ["nothing", () => Promise.reject(new TypeError("Failed to fetch")), unreached, unreached],
])("signing out drops the session when the service answers %s", async (_, answer, here, everywhere) => {
  const session = sessionFixture("one");
  const sent = scriptFetch(answer);
  for (const [scope, error] of [["local", here] as const, ["global", everywhere] as const]) {
    hold(session);
    expect(await newClient().signOut(scope)).toEqual({ data: null, error });
    expect(held()).toBeNull();
    expect(sent.at(-1)?.init?.body).toBe(JSON.stringify({ scope }));
    // The cookies are dropped before the request is made, so the token must have been read from
    // them first.
    expect(sent.at(-1)?.headers.get("authorization")).toBe(`Bearer ${session.access_token}`);
  }
});

test("a sign-out that didn't reach the service is sent again later, once", async () => {
  const session = sessionFixture("one");
  hold(session);
  scriptFetch(() => Promise.reject(new TypeError("Failed to fetch")));
  await newClient().signOut("global");
  await newClient().endLeftSessions();
  // What waits for a later try may hold the session's id but neither of its tokens, as it stays in
  // the browser after the sign-out.
  const kept = JSON.stringify({ ...localStorage, ...sessionStorage }) + document.cookie;
  expect(kept).not.toContain(session.access_token);
  expect(kept).not.toContain(session.refresh_token);

  // The person may have signed in again: that session lives on.
  hold(sessionFixture("next"));
  const sent = scriptFetch(() => json({}));
  // The first call is answered and clears the note, so the second finds nothing to send. The body
  // names the old session by its id, which leaves the new one alone.
  await newClient().endLeftSessions();
  await newClient().endLeftSessions();
  expect(lines(sent)).toEqual(["POST /hosted-auth/sign-out"]);
  expect(sent[0]?.init?.body).toBe('{"session_id":"one"}');
  expect(held()).toBe("refresh-next");
});

// The preview ends when the session is dropped or when one with another user id is stored. A
// renewal stores the same user's session, so the preview goes on.
test.each<[string, boolean, () => unknown]>([
  ["they sign out without a network", false, () => newClient().signOut("local")],
  ["their session turns out to have ended", false, () => newClient().refreshSession()],
  ["somebody else signs in", false, () => newClient().signInWithPassword("other@clinic.example", "x")],
  ["their session is renewed", true, () => newClient().refreshSession()],
])("when %s, an operator's look at a portal goes on here: %s", async (how, goesOn, act) => {
  hold(sessionFixture("one"));
  // biome-ignore lint/suspicious/noDocumentCookie: as the platform writes it
  document.cookie = "pp-impersonating=1; path=/";
  scriptFetch(({ url }) => {
    if (url.endsWith("/sign-out")) return Promise.reject(new TypeError("Failed to fetch"));
    const next = sessionFixture("next");
    if (url.endsWith("/sign-in")) return json({ ...next, user: { ...next.user, id: "u2" } });
    // The case's title decides the answer here, so the word "ended" in the table can't be changed
    // alone.
    return how.includes("ended") ? refusedToken() : json(next);
  });
  await act();
  expect(isPreviewing()).toBe(goesOn);
});

// The first request is never answered, and the sign-out is not awaited. The id is noted before
// that request is made, so the next client finds it at once.
test("a sign-out is sent again when the page was closed before the answer", async () => {
  hold(sessionFixture("one"));
  const sent = scriptFetch(({ before }) => (before === 0 ? new Promise(() => {}) : json({})));
  void newClient().signOut("local");
  await newClient().endLeftSessions();
  expect(sent.at(-1)?.init?.body).toBe('{"session_id":"one"}');
});

test("a token that the service refuses is renewed, and the request is sent again", async () => {
  hold(sessionFixture("old"));
  const renewed = sessionFixture("new");
  const sent = scriptFetch(({ url, before }) => {
    if (url.endsWith("/refresh")) return json(renewed);
    return before === 0 ? json({ code: "session_not_found" }, 401) : json(renewed.user);
  });
  expect(await newClient().readUser()).toEqual({ data: renewed.user, error: null });
  expect(lines(sent)).toEqual([
    "GET /hosted-auth/user",
    "POST /hosted-auth/refresh",
    "GET /hosted-auth/user",
  ]);
  expect(sent[2]?.headers.get("authorization")).toBe(`Bearer ${renewed.access_token}`);
});

// The first request leaves with the old token, and its refusal is held back until a refresh has
// finished. The client then sees another token in the cookies and repeats the request with that
// one.
test("a refusal that comes after the token was renewed renews it no second time", async () => {
  hold(sessionFixture("old"));
  const renewed = sessionFixture("new");
  const late = Promise.withResolvers<Response>();
  const sent = scriptFetch(({ url, before }) => {
    if (url.endsWith("/refresh")) return json(renewed);
    return before === 0 ? late.promise : json(renewed.user);
  });
  const client = newClient();
  const user = client.readUser();
  // The request must be out before the refresh starts. Otherwise it could leave with the new
  // token, and no refusal would come.
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  await client.refreshSession();
  late.resolve(json({ code: "session_not_found" }, 401));
  expect(await user).toEqual({ data: renewed.user, error: null });
  expect(lines(sent)).toEqual([
    "GET /hosted-auth/user",
    "POST /hosted-auth/refresh",
    "GET /hosted-auth/user",
  ]);
});

test("without a session no request is made", async () => {
  const sent = scriptFetch(() => json({}));
  const client = newClient();
  expect(await client.readUser()).toEqual({ data: null, error: null });
  expect((await client.listFactors()).error).toMatchObject({ status: 401 });
  expect((await client.readEffectiveProfile()).error).toMatchObject({ status: 401 });
  expect((await client.signOut("local")).error).toBeNull();
  // Another tab has signed out: the sessions of other devices live on, and the person must hear it.
  expect((await client.signOut("global")).error).toMatchObject({ status: 401 });
  expect(sent).toEqual([]);
});

// Both answers come with a good status and are valid JSON, so only the missing access token tells
// that they hold no session.
test.each([null, {}])(
  "an answer of %j is not a session, and doesn't replace the present one",
  async (answer) => {
    hold(sessionFixture("old"));
    scriptFetch(() => json(answer));
    const client = newClient();
    for (const ask of [() => client.refreshSession(), () => client.signInWithPassword("a", "b")]) {
      expect(isAuthRetryableFetchError((await ask()).error)).toBe(true);
      expect(held()).toBe("refresh-old");
    }
  },
);

// The proof of who began the sign-in is a verifier kept in this browser. Without one, a code is
// refused before any request is made. A refused exchange keeps the verifier and a successful one
// uses it up, so the last call with "own" fails.
test("only the device that began a sign-in with a provider can finish it", async () => {
  const client = newClient();
  const sent = scriptFetch(({ before }) =>
    before === 0 ? json({ code: "invalid_code" }, 400) : json(sessionFixture("google")),
  );
  expect((await client.exchangeCode("foreign")).error).toMatchObject({ code: "invalid_code" });
  expect(sent).toEqual([]);

  const returnTo = "example.tavrin.clinic://auth/callback";
  const { data } = await client.startOAuth("google", returnTo, { skipRedirect: true });
  const { origin, pathname, searchParams } = new URL(data?.url ?? "");
  expect(origin + pathname).toBe(`${location.origin}/hosted-auth/authorize`);
  expect(searchParams.get("redirect_to")).toBe(returnTo);

  // A code of somebody else, tried in between, leaves this sign-in intact.
  await client.exchangeCode("foreign");
  expect((await client.exchangeCode("own")).data?.refresh_token).toBe("refresh-google");
  const { code, code_verifier } = JSON.parse(String(sent[1]?.init?.body));
  // The address carried only the SHA-256 digest of the verifier, in base64url. The verifier itself
  // goes out with the code, and the two must match.
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(code_verifier));
  expect(code).toBe("own");
  expect(searchParams.get("code_challenge")).toBe(encodeBase64url(new Uint8Array(digest)));
  expect(held()).toBe("refresh-google");
  expect((await client.exchangeCode("own")).error).not.toBeNull();
});

// The script would answer an exchange with a session too. The late code fails because the password
// sign-in has removed the verifier.
test("a late return from a provider doesn't replace the session of a person who signed in meanwhile", async () => {
  const client = newClient();
  scriptFetch(({ url }) => json(sessionFixture(url)));
  await client.startOAuth("google", "example.tavrin.clinic://auth/callback", { skipRedirect: true });
  await client.signInWithPassword("a", "b");
  expect((await client.exchangeCode("late")).error).toMatchObject({ code: "invalid_code" });
  expect(held()).toBe("refresh-/hosted-auth/sign-in");
});
