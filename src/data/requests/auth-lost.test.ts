/*
 * Runs `handleAuthLost` against a scripted network and checks which page opens and which requests
 * were needed to decide that. Pages opened within the app are collected in `left` through
 * `setShellNavigate`, while a full reload shows as a call of a stubbed `location.assign`. Tests in
 * which the page begins to leave set a fake `Date` first.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { beginLeaving } from "../tables/leaving.ts";
import { noteWork } from "./api-fetch.ts";
import { handleAuthLost, onAuthLoss } from "./auth-lost.ts";
import { json, lines, scriptFetch, status } from "./fetch-fixture.ts";
import { setShellNavigate } from "./session-hooks.ts";

const STATUS = "GET /api/staff/superadmin/status";
const EXIT = "POST /api/staff/superadmin/exit";
const SESSION = "GET /api/staff/session";
const left: string[] = [];

beforeEach(() => {
  left.length = 0;
  setShellNavigate((path) => left.push(path));
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// In the first four rows no visit is found and no operator is signed in, so `leave` assumes 401
// without asking for the session. In the last row the session answers 409, so the visit is ended
// before the console opens.
test.each([
  ["nobody is signed in", () => status(401), "/login", [STATUS]],
  ["no switch is open", () => json({ ok: true, active: false }), "/login", [STATUS]],
  ["the answer cannot be read", () => status(200), "/login", [STATUS]],
  ["there is no network", () => Promise.reject(new TypeError("offline")), "/login", [STATUS]],
  [
    "the operator's visit to a clinic has ended",
    () => json({ ok: true, active: true }),
    "/app/superadmin",
    [STATUS, SESSION, EXIT],
  ],
])("when %s", async (_, answer, target, requests) => {
  const sent = scriptFetch(({ method, url }) => {
    // The exit gets no answer, yet the console must open: `leave` swallows a failure of
    // `leaveClinic`.
    if (method === "POST") return Promise.reject(new TypeError("lost"));
    return url.endsWith("/session") ? json({ error: "switch_invalid" }, 409) : answer();
  });
  // Both calls share one `run`, so one page opens. `run` is cleared at its end, so the later call
  // opens the page again.
  await Promise.all([handleAuthLost(), handleAuthLost()]);
  expect(left).toEqual([target]);
  expect(lines(sent)).toEqual(requests);

  await handleAuthLost();
  expect(left).toEqual([target, target]);
});

// An address that is already encoded is encoded once more: `%D9` becomes `%25D9`, and `+` becomes
// `%2B`. Decoding `next` once gives back the exact address.
test.each([
  ["/app/profiles?id=p+1&tab=%D9%86", "/login?next=%2Fapp%2Fprofiles%3Fid%3Dp%2B1%26tab%3D%25D9%2586"],
  ["/app?date=2025-01-02", "/login?next=%2Fapp%3Fdate%3D2025-01-02"],
  ["/app", "/login"],
  ["/app/", "/login"],
  ["/apple/pie", "/login"],
])(
  "from %s the sign-in leads back to the same page, unless that is home or no staff page",
  async (address, target) => {
    vi.stubGlobal("location", new URL(address, "https://clinic.example"));
    scriptFetch(() => status(401));
    await handleAuthLost();
    expect(left).toEqual([target]);
  },
);

test("an operator who has moved to another clinic in another window stays there, and this window follows", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: Date.UTC(2025, 2, 8) });
  const assign = vi.fn();
  vi.stubGlobal("location", { pathname: "/app/chats", search: "", assign });
  const sent = scriptFetch(() => json({ ok: true, active: true }));
  await handleAuthLost();
  expect(assign.mock.calls).toEqual([["/app"]]);
  expect([lines(sent), left]).toEqual([[STATUS, SESSION], []]);
});

test("what the operator has saved before this window noticed the move is kept before the page goes", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: Date.UTC(2025, 2, 7) });
  const assign = vi.fn();
  vi.stubGlobal("location", { pathname: "/app/finance", search: "", assign });
  scriptFetch(() => json({ ok: true, active: true }));
  // The second piece of work is noted only when the first is done, so it isn't enough to wait for
  // what was running at the start.
  const [look, write] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  // A payment first looks what is owed by now.
  void noteWork(look.promise).then(() => noteWork(write.promise));
  const leaving = handleAuthLost();
  look.resolve();
  // Only `Date` is faked, so this real timer lets the pending promises run. Without it the next
  // check would pass before `leave` had got that far.
  await new Promise((resolve) => setTimeout(resolve));
  expect(assign).not.toHaveBeenCalled();
  write.resolve();
  await leaving;
  expect(assign).toHaveBeenCalledWith("/app");
});

test("a request that finds out late is given up too, and doesn't change where the sign-in leads", async () => {
  const address = (path: string) => vi.stubGlobal("location", new URL(path, "https://clinic.example"));
  address("/app/add");
  const sent = scriptFetch(() => {
    // The page reaches the sign-in while the status is being asked, so `leave` has to look at the
    // address again before it navigates.
    address("/login?next=%2Fapp%2Fadd");
    return status(401);
  });
  await handleAuthLost();
  const giveUp = vi.fn();
  const stopListening = onAuthLoss(giveUp);
  // The listeners belong to the module and would otherwise be called in later tests too.
  onTestFinished(() => void stopListening());
  await handleAuthLost();
  expect(giveUp).toHaveBeenCalled();
  expect([lines(sent), left]).toEqual([[STATUS], []]);
});

test("during a sign-out a lost session makes no request and opens no page", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: Date.UTC(2025, 2, 9) });
  const sent = scriptFetch(() => status(401));
  beginLeaving();
  await handleAuthLost();
  expect([sent, left]).toEqual([[], []]);
});

test("the operator's visit doesn't end when the page is already being loaded anew, which breaks off its requests", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: Date.UTC(2025, 2, 10) });
  const sent = scriptFetch(({ url }) => {
    if (!url.endsWith("/session")) return json({ ok: true, active: true });
    beginLeaving();
    // The seat becomes null here. Without a second look at `isLeaving`, `leave` would go on to
    // open the console.
    return Promise.reject(new TypeError("Failed to fetch"));
  });
  await handleAuthLost();
  expect([lines(sent), left]).toEqual([[STATUS, SESSION], []]);
});
