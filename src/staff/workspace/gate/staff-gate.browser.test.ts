/*
 * Runs passStaffGate in a browser against a scripted fetch and checks where the person ends up. A
 * test hands serve a session and the answers that differ from the good case; serve puts the
 * session into the document's cookies, and the gate then reads it from there and sends its
 * requests to the script. The tests share those cookies, so the session is dropped before and
 * after each of them. The later tests also look at which requests went out, and at what the device
 * still holds once a session has ended.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { clearDevice } from "../../../data/offline/device/device-fixture.ts";
import { cacheGet, cachePut } from "../../../data/offline/device/stored-cache.ts";
import { writeScope } from "../../../data/offline/scope.ts";
import type { HostedSession } from "../../../data/records/hosted-account.ts";
import { documentCookies } from "../../../data/requests/cookie-store.ts";
import { json, lines, scriptFetch, status } from "../../../data/requests/fetch-fixture.ts";
import { dropHeldSession, holdSession, readHeldSession } from "../../../data/requests/held-session.ts";
import { sessionFixture, verifiedFactor } from "../../../data/requests/session-fixture.ts";
import { beginAlerts, haveAlertsEnded } from "../../../shell/notify/shown-alerts.ts";
import { type GateOutcome, passStaffGate } from "./staff-gate.ts";

/**
 * Folds an outcome into one string for the tables: the path when the person leaves, else the
 * state. It drops freshPage and last, so tests that care about these look at the outcome itself.
 */
const placeOf = (outcome: GateOutcome) => (outcome.state === "leaving" ? outcome.to : outcome.state);

type Answer = () => Response | Promise<Response>;
/**
 * What differs from the good case. A session left out means the member; null means that nobody is
 * signed in.
 */
type Given = {
  session?: HostedSession | null;
  /**
   * What the sign-in service answers when it is asked for the account, the person's place among the staff, and so on.
   */
  user?: Answer;
  place?: Answer;
  exit?: Answer;
  refresh?: Answer;
};

const member = sessionFixture("member");
const factors = [verifiedFactor];
/**
 * The account has a verified factor that this session hasn't passed. The next one differs in its
 * aal, and that alone lets it in.
 */
const atFirstFactor = sessionFixture("at first factor", { factors });
const atSecondFactor = sessionFixture("at second factor", { factors, aal: "aal2" });
const operator = {
  ...member,
  user: { ...member.user, app_metadata: { platform_superadmin: true } },
} satisfies HostedSession;

const noNetwork = () => Promise.reject(new TypeError("Failed to fetch"));
/**
 * Rejects at once with the error of a timeout, so that no test has to sit through one.
 */
const tooLate = () => Promise.reject(new DOMException("", "TimeoutError"));
/**
 * The body carries a code, and by that the gate knows a refusal of the service itself. That is why
 * refusal(403) leads to no-access below, while a bare status(403) lets the person in undetermined.
 */
const refusal = (code: number) => () => json({ status: code, code: "refused", message: "" }, code);
/**
 * A good answer without a row: no error, but no profile either.
 */
const noPlace = () => json([]);

/**
 * Holds the session and answers by URL. With null it leaves the cookies as they are, so a session
 * held earlier would stay. Returns the record of requests that lines reads.
 */
function serve({ session = member, user, place, exit, refresh }: Given) {
  if (session) holdSession(documentCookies, session);
  return scriptFetch(({ url }) => {
    if (url.endsWith("/user")) return user?.() ?? json(session?.user);
    if (url.includes("/staff-profiles?")) return place?.() ?? json([{ id: "seat" }]);
    if (url.endsWith("/rpc/superadmin_exit")) return exit?.() ?? json({ closed: 0 });
    // Whatever matched nothing above lands here, the request for /api/staff/session as well as a
    // refresh.
    return refresh?.() ?? json({ code: "refresh_token_invalid" }, 401);
  });
}

beforeEach(() => dropHeldSession(documentCookies));
afterEach(() => {
  vi.unstubAllGlobals();
  dropHeldSession(documentCookies);
});

// With expires_at 0 the token has to be renewed first. When that fails for want of a network, the
// gate takes the user from the held session and checks the second factor before it lets anybody in
// undetermined; so the same failure gives mfa-required for one session and enter-undetermined for
// another. A 429 has a code too, but it can be retried and so doesn't count as a refusal.
test.each<[string, Given, string]>([
  ["has a place among the staff", {}, "enter"],
  ["has passed the second factor", { session: atSecondFactor }, "enter"],
  ["is not signed in", { session: null }, "/login"],
  ["has no account any more", { user: refusal(401) }, "/login"],
  ["has not passed the second factor", { session: atFirstFactor }, "/login?reason=mfa-required"],
  [
    "cuts the network to avoid the second factor",
    { session: atFirstFactor, user: noNetwork },
    "/login?reason=mfa-required",
  ],
  [
    "does so with an expired token",
    { session: { ...atFirstFactor, expires_at: 0 }, refresh: noNetwork },
    "/login?reason=mfa-required",
  ],
  ["is archived", { place: noPlace }, "/login?reason=no-access"],
  ["may not ask for a place", { place: refusal(403) }, "/login?reason=no-access"],
  ["has no network", { user: noNetwork }, "enter-undetermined"],
  [
    "can't renew an expired token",
    { session: { ...member, expires_at: 0 }, refresh: noNetwork },
    "enter-undetermined",
  ],
  ["loses the network after the first answer", { place: noNetwork }, "enter-undetermined"],
  ["gets no answer in time", { place: tooLate }, "enter-undetermined"],
  ["gets a server error", { place: () => status(500) }, "enter-undetermined"],
  ["asks too often", { place: refusal(429) }, "enter-undetermined"],
  ["is in a guest network that blocks requests", { place: () => status(403) }, "enter-undetermined"],
])("a person who %s is let in or led to the right page", async (_who, given, expected) => {
  serve(given);
  expect(placeOf(await passStaffGate())).toBe(expected);
});

// The last two strings are the outcome after the wait and the one that `last` brings later.
// Without the fourth, there must be no `last`: the held session alone already shows that the
// second factor is missing.
test.each<[string, Given, string, string?]>([
  ["has a place among the staff", {}, "enter-undetermined", "enter"],
  ["has lost it", { place: noPlace }, "enter-undetermined", "/login?reason=no-access"],
  ["was signed out elsewhere", { user: refusal(401) }, "enter-undetermined", "/login"],
  [
    "has a second factor since",
    { user: () => json(atFirstFactor.user) },
    "enter-undetermined",
    "/login?reason=mfa-required",
  ],
  ["has not passed it", { session: atFirstFactor }, "/login?reason=mfa-required"],
])(
  "nobody waits long while the sign-in service hangs; of a person who %s",
  async (_who, given, now, late) => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    const mayAnswer = Promise.withResolvers<void>();
    const { session = member, user = () => json(session?.user) } = given;
    // The account's answer is held back until mayAnswer resolves, so the check can't finish within
    // the gate's patience.
    serve({ ...given, user: () => mayAnswer.promise.then(user) });
    const passed = passStaffGate();
    // As long as PATIENCE_MS in the gate; if that grows, this has to grow with it, or the await
    // below never ends.
    await vi.advanceTimersByTimeAsync(3000);
    const outcome = await passed;
    expect(placeOf(outcome)).toBe(now);
    vi.useRealTimers();
    mayAnswer.resolve();
    const last = outcome.state === "enter-undetermined" && outcome.last;
    expect(last ? placeOf(await last) : undefined).toBe(late);
  },
);

// The first check finds no place, and during it the next person signs in. `rows` gives the empty
// list once and the seat after that, so "enter" can come only from a second check.
test("when another person signs in during the check, they are checked instead", async () => {
  const next = sessionFixture("next");
  next.user.id = "u2";
  const rows = [[]];
  serve({
    user: () => json(readHeldSession(documentCookies)?.user),
    place: () => {
      holdSession(documentCookies, next);
      return json(rows.shift() ?? [{ id: "seat" }]);
    },
  });
  expect(await passStaffGate()).toEqual({ state: "enter" });
});

test("an operator's expired visit to a clinic is ended, and the console loads anew", async () => {
  serve({ session: operator, place: noPlace, exit: () => json({ closed: 1 }) });
  expect(await passStaffGate()).toEqual({ state: "leaving", to: "/app/superadmin", freshPage: true });
});

// The three ways in which an exit doesn't count: nothing closed, an error beside the count, and no
// data at all.
test.each<[string, Answer]>([
  ["nothing was open", () => json({ closed: 0 })],
  ["it was not ended", () => json({ closed: 1, error: "denied" })],
  ["nobody answers", noNetwork],
])("an operator without a place has no access when %s", async (_why, exit) => {
  serve({ session: operator, place: noPlace, exit });
  expect(await passStaffGate()).toEqual({ state: "leaving", to: "/login?reason=no-access" });
});

// The requests leave together, so they are sorted before they are compared. The missing
// superadmin_exit shows that a member without a place isn't treated as an operator.
test("only an operator's visit is ended, and nothing else is asked before the second factor", async () => {
  const asked = serve({ place: noPlace });
  await passStaffGate();
  expect(lines(asked).toSorted()).toEqual([
    "GET /api/staff/session",
    "GET /hosted-auth/staff-profiles?user_id=u1&archived=false",
    "GET /hosted-auth/user",
  ]);
  const askedBefore = serve({ session: atFirstFactor });
  await passStaffGate();
  expect(lines(askedBefore)).toEqual(["GET /hosted-auth/user"]);
});

// The account's answer waits until three requests are out; asked one after another, they would
// never reach three. The second count shows that the place asked for early is used and not
// requested again.
test("the account, the place and the session are asked for at the same time", async () => {
  const answer = Promise.withResolvers<Response>();
  const asked = serve({ user: () => answer.promise });
  const outcome = passStaffGate();
  await expect.poll(() => lines(asked)).toHaveLength(3);
  answer.resolve(json(member.user));
  expect(await outcome).toEqual({ state: "enter" });
  expect(lines(asked)).toHaveLength(3);
});

// The boolean says whether the copy stays. The first two rows both get a 401, and the code in its
// body makes the difference: refresh_token_invalid ends the session, "refused" doesn't.
test.each<[string, Given, boolean]>([
  ["the clinic refuses the refresh", {}, false],
  ["something else refuses it", { refresh: refusal(401) }, true],
  ["the session's cookie has run out", { session: null, user: noNetwork }, false],
  ["there is no network", { refresh: noNetwork }, true],
  ["the clinic is in trouble", { refresh: () => status(502) }, true],
])("whether the device keeps a person's copies and alerts when %s", async (_when, given, isKept) => {
  await clearDevice();
  holdSession(documentCookies, member);
  const scope = writeScope("clinic", "sara");
  await cachePut(scope, "getPatient", "getPatient|p1", "copy");
  // The copy was stored while the member was signed in; the cookie goes afterwards, as when it
  // runs out between two visits.
  if (given.session === null) dropHeldSession(documentCookies);
  await beginAlerts("staff", false);
  serve({ session: { ...member, expires_at: 0 }, ...given });
  await passStaffGate();
  const isThere = () => cacheGet(scope, "getPatient", "getPatient|p1").then(Boolean);
  // The gate doesn't wait for the wipe, so its effect has to be polled for.
  if (isKept) expect(await isThere()).toBe(true);
  else await expect.poll(isThere).toBe(false);
  await expect.poll(() => haveAlertsEnded("staff")).toBe(!isKept);
});

// The gate doesn't await the wipe either way, so a failure in it would show up as an unhandled
// rejection and not in passStaffGate's own promise.
test("where the device's store doesn't open, the end of a session throws nothing", async () => {
  await clearDevice();
  await cachePut(writeScope("clinic", "sara"), "getPatient", "getPatient|p1", "copy");
  const thrown = vi.fn((event: Event) => event.preventDefault());
  addEventListener("unhandledrejection", thrown);
  const open = vi.spyOn(indexedDB, "open").mockImplementation(() => {
    throw new DOMException("", "UnknownError");
  });
  serve({ session: null });
  await passStaffGate();
  // Without this wait the test could pass before the store was even tried.
  await vi.waitFor(() => expect(open).toHaveBeenCalled());
  // The browser reports an unhandled rejection in a later task, so one more turn has to pass
  // before the listener goes.
  await new Promise((resolve) => setTimeout(resolve));
  open.mockRestore();
  removeEventListener("unhandledrejection", thrown);
  expect(thrown).not.toHaveBeenCalled();
});
