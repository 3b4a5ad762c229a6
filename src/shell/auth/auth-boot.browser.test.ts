/*
 * Follows a lost session from the refused request through the refresh to the repeated request or
 * the sign-in page, with only the network's answers scripted. The import of auth-boot.ts matters
 * beyond its one function: loading it registers the token reader and the recovery that the
 * requests rely on. The held session, the stubbed fetch and the registered navigation are shared
 * by the whole page, so each test starts with the session "old" and all three are undone
 * afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { json, lines, scriptFetch, status } from "../../data/requests/fetch-fixture.ts";
import { dropHeldSession, holdSession, readHeldSession } from "../../data/requests/held-session.ts";
import { sessionFixture } from "../../data/requests/session-fixture.ts";
import {
  navigateAuthLost,
  recoverShellSession,
  setShellNavigate,
} from "../../data/requests/session-hooks.ts";
import { staffRequestDeduped } from "../../data/requests/staff-requests.ts";
import { readShellAccessToken } from "./auth-boot.ts";

beforeEach(() => holdSession(documentCookies, sessionFixture("old")));
afterEach(() => {
  vi.unstubAllGlobals();
  setShellNavigate(null);
  dropHeldSession(documentCookies);
});

test("three requests that lose the session at once share one refresh, and all are answered", async () => {
  const renewed = sessionFixture("new");
  const sent = scriptFetch(({ url, before }) => {
    if (url === "/hosted-auth/refresh") return json(renewed);
    // Each path is refused the first time it is asked and answered the second time.
    return before === 0 ? status(401) : json(url);
  });
  const paths = ["/session", "/rooms", "/stock"];
  const answers = await Promise.all(paths.map((path) => staffRequestDeduped(path)));
  expect(answers).toEqual(paths.map((path) => `/api/staff${path}`));
  expect(lines(sent).filter((line) => line.includes("refresh"))).toHaveLength(1);
  // Three refused requests, one refresh and three repeats.
  expect(sent).toHaveLength(7);
  expect(await readShellAccessToken()).toBe(renewed.access_token);
});

// The answer for `/stock` is held back until `/session` has been refused, has renewed the session
// and was answered. The late 401 therefore belongs to the old token, and repeating the request
// with the new one is enough.
test("a request that is refused after another one has renewed the session needs no second refresh", async () => {
  const late = Promise.withResolvers<Response>();
  const sent = scriptFetch(({ url, before }) => {
    if (url === "/hosted-auth/refresh") return json(sessionFixture("new"));
    if (before > 0) return json(url);
    return url === "/api/staff/stock" ? late.promise : status(401);
  });
  const stock = staffRequestDeduped("/stock");
  await staffRequestDeduped("/session");
  late.resolve(status(401));
  expect(await stock).toBe("/api/staff/stock");
  expect(lines(sent).filter((line) => line.includes("refresh"))).toHaveLength(1);
});

// No answer and a 503 say nothing about the session itself, so both leave it in place for another
// try.
test("an unanswered refresh keeps the session, a refused one ends it, and a later session is refreshed", async () => {
  scriptFetch(() => Promise.reject(new TypeError("Failed to fetch")));
  expect(await recoverShellSession()).toBe("undetermined");
  scriptFetch(() => status(503));
  expect(await recoverShellSession()).toBe("undetermined");
  expect(readHeldSession(documentCookies)?.refresh_token).toBe("refresh-old");

  scriptFetch(() => json({ code: "refresh_token_invalid" }, 401));
  expect(await recoverShellSession()).toBe("dead");
  expect(readHeldSession(documentCookies)).toBeNull();
  expect(await readShellAccessToken()).toBeNull();

  // The verdict "dead" must not outlast the session it was about, or the next person to sign in
  // here could never refresh.
  holdSession(documentCookies, sessionFixture("again"));
  scriptFetch(() => json(sessionFixture("new")));
  expect(await recoverShellSession()).toBe("refreshed");
});

test("after a lost session the app moves to the sign-in itself if it can, else the page is loaded", () => {
  const loaded: string[] = [];
  // Notes where the page would go and cancels it, because a real navigation would take the running
  // test away.
  const stop = (event: NavigateEvent) => {
    loaded.push(event.destination.url);
    event.preventDefault();
  };
  navigation.addEventListener("navigate", stop);
  const inApp = vi.fn();
  setShellNavigate(inApp);
  navigateAuthLost("/app/superadmin");
  setShellNavigate(null);
  navigateAuthLost("/login");
  navigation.removeEventListener("navigate", stop);
  expect(inApp).toHaveBeenCalledExactlyOnceWith("/app/superadmin");
  expect(loaded).toEqual([`${location.origin}/login`]);
});
