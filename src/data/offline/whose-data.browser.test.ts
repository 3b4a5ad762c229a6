// A scope belongs to one person at one clinic, one tab at a time sends, and a sign-out leaves nothing behind.
import { beforeEach, expect, test, vi } from "vitest";
import { getClinicData } from "../clinic-data/clinic-data.ts";
import { approveRequestDurable, patchRegimenDurable } from "../clinic-data/durable-writes.ts";
import { deleteInvoicePayment } from "../clinic-data/invoices.ts";
import { untilSignOut } from "../clinic-data/until-sign-out.ts";
import { onAuthLoss } from "../requests/auth-lost.ts";
import { documentCookies } from "../requests/cookie-store.ts";
import { dropHeldSession } from "../requests/held-session.ts";
import { setShellNavigate, setShellSessionRecovery } from "../requests/session-hooks.ts";
import {
  answer,
  cutNetwork,
  joinNetwork,
  openPageAt,
  pathOf,
  refuse,
  restoreNetwork,
  server,
  sessionOf,
  writes,
} from "./clinic-fixture.ts";
import { databaseNames, openTab, signIn } from "./device/device-fixture.ts";
import { queueCount } from "./device/stored-queue.ts";
import { deviceStore } from "./device-store.ts";
import { currentScope, type OfflineScope, readScope } from "./scope.ts";
import { getSyncSnapshot, setQueueDepth } from "./sync-status.ts";
import { drain, scheduleDrain } from "./writes/drain.ts";
import { refreshDepth } from "./writes/queue-depth.ts";
import { listAttention, retryAttention } from "./writes/write-queue.ts";

const db = getClinicData();
/**
 * A function, because the body of a `Response` can be read only once.
 */
const ok = () => Response.json({ teeth: [{ tooth: "11" }] });
let scope: OfflineScope;

beforeEach(async () => {
  scope = await openPageAt();
  server.answers["GET /patients/p1/teeth"] = ok;
});

/**
 * Changes whom the server names, while `signIn` changes the session that the browser holds. A real
 * change of person needs both, and the tests that do only one show the time in between.
 */
const turnTo = (personId: string, clinicId = "c1") => Object.assign(server, { personId, clinicId });

test("nobody reads the copies or sends the writes of another person", async () => {
  await db.getTeeth("p1");
  cutNetwork();
  await approveRequestDurable("r1");

  // The named and the stored scope both belong to sara's account, so `workingScope` is null for
  // ali. There is neither a copy to read nor a queue to fill.
  signIn("ali");
  await expect(db.getTeeth("p1")).rejects.toThrow("unknown, not empty");
  await expect(approveRequestDurable("r2")).rejects.toThrow();
  turnTo("ali");
  await restoreNetwork();
  await db.getSession();
  // The drain succeeds because ali's own queue is empty. Sara's write stays in her database, which
  // has another name.
  expect(await drain()).toBe(true);
  expect(writes()).toEqual([]);
  expect(getSyncSnapshot().queued).toBe(0);

  signIn("sara");
  turnTo("sara");
  await db.getSession();
  expect(await drain()).toBe(true);
  expect(writes().map(pathOf)).toEqual(["POST /reservations/r1/approve"]);
});

// In the second row no session is held when the write is made. `workingScope` is then null, but
// `leavingScope` still gives the scope that was named to this page.
test.each([
  ["what waited for somebody", () => {}],
  ["what somebody did right after their session had ended", () => dropHeldSession(documentCookies)],
])("%s who comes back to the clinic is shown to them, and sent when they say so", async (_, before) => {
  cutNetwork();
  before();
  await approveRequestDurable("r1");
  // The account is new, but the server names the same clinic and staff member. That gives the same
  // database name, so r1 turns up in the queue of somebody with another account.
  signIn("the new account of sara");
  joinNetwork();
  await db.getSession();
  await approveRequestDurable("r2");
  expect(await drain()).toBe(true);
  // Only r2 was written under the present account. r1 is held back with the reason "earlier" until
  // `retryAttention` releases it.
  expect(writes().map(pathOf)).toEqual(["POST /reservations/r2/approve"]);
  const [entry] = await listAttention();
  expect(entry).toMatchObject({ reason: "earlier", write: { args: ["r1"] } });
  expect(await retryAttention(entry?.id ?? "")).toBe(true);
  await expect.poll(() => writes().map(pathOf)).toContain("POST /reservations/r1/approve");
});

test("what a screen still saves for somebody who has left doesn't wait for the next person", async () => {
  // Taken while sara is signed in, as a screen would that she opened. It must refuse once she has
  // left, or her change would land in ali's queue.
  const ofSara = untilSignOut(db);
  signIn("ali");
  turnTo("ali");
  await db.getSession();
  await expect(patchRegimenDurable(ofSara, "r1", { strength: "250 mg" })).rejects.toThrow();
  expect(await drain()).toBe(true);
  expect(writes()).toEqual([]);
});

test("a deletion that waits for older writes is not sent once somebody else has signed in", async () => {
  cutNetwork();
  await approveRequestDurable("r1");
  // Keeps the approval on its way, so the deletion has something older to wait for.
  const slow = Promise.withResolvers<Response>();
  server.answers["POST /reservations/r1/approve"] = () => slow.promise;
  // Not awaited here, since it can't finish before `slow` is resolved.
  const end = restoreNetwork();
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  const deletion = deleteInvoicePayment("p1", "v1", "pay 1");
  // The person changes after the deletion was asked for and before it could be sent. That is the
  // moment in which it could go out under ali's session.
  signIn("ali");
  slow.resolve(Response.json({ id: "r1" }));
  await expect(deletion).rejects.toThrow();
  await end;
  expect(writes().map(pathOf)).toEqual(["POST /reservations/r1/approve"]);
});

test("writes for one clinic are not sent while the same person is signed in at another", async () => {
  cutNetwork();
  await approveRequestDurable("r1");
  // The held account stays the same, so only the clinic that the server names can stop these
  // writes.
  turnTo("sara", "c2");
  expect(await restoreNetwork()).toBe(false);
  expect(currentScope()).toMatchObject({ clinicId: "c2" });
  expect(writes()).toEqual([]);
  // Each clinic has its own database, so r1 is still found under the old scope, ready for the
  // return to c1.
  expect(await queueCount(scope)).toBe(1);

  turnTo("sara", "c1");
  await db.getSession();
  expect(await drain()).toBe(true);
  expect(writes()).toHaveLength(1);
});

test("when another tab switches to another clinic, the remaining writes wait", async () => {
  cutNetwork();
  await approveRequestDurable("r1");
  await approveRequestDurable("r2");
  const tab = await openTab();
  // The switch happens inside the answer to r1, between the two writes. The stored scope then no
  // longer matches the named one, `currentScope` becomes null, and r2 has to stay.
  server.answers["POST /reservations/r1/approve"] = () => {
    tab.scope.writeScope("c2", "sara");
    return Response.json({ id: "r1" });
  };
  expect(await restoreNetwork()).toBe(false);
  tab.close();
  expect(writes()).toHaveLength(1);
  expect(await queueCount(scope)).toBe(1);
});

test("a page keeps working with its own clinic when another tab switches to another one", async () => {
  await db.getTeeth("p1");
  const tab = await openTab();
  const other = tab.scope.writeScope("c2", "sara");
  // The same key with an empty list in the other clinic's scope. If this page read the wrong
  // database, it would get 0 teeth and not 1.
  await tab.cache.cachePut(other, "getTeeth", "getTeeth|p1", []);
  tab.close();
  cutNetwork();
  expect(await db.getTeeth("p1")).toHaveLength(1);
  await approveRequestDurable("r1");
  // `workingScope` prefers the scope named to this page over the stored one, so the write joins
  // the first clinic's queue.
  expect([await queueCount(scope), await queueCount(other)]).toEqual([1, 0]);
});

test("waiting writes don't lead a person away from an unfinished sign-in", async () => {
  cutNetwork();
  await approveRequestDurable("r1");
  const lead = vi.fn();
  setShellNavigate(lead);
  // The browser holds a session, but the server doesn't accept it yet.
  server.answers["GET /session"] = () => Response.json({}, { status: 401 });
  expect(await restoreNetwork()).toBe(false);
  expect(lead).not.toHaveBeenCalled();

  // From here on a recovery succeeds and the 401 is gone, so the same queue can be sent.
  setShellSessionRecovery(async () => {
    server.answers = {};
    return "refreshed";
  });
  expect(await drain()).toBe(true);
  // The hook belongs to the module and would otherwise reach into the next test.
  setShellSessionRecovery(null);
});

test("an idle page with waiting writes leads to the sign-in once the session is over", async () => {
  cutNetwork();
  await approveRequestDurable("r1");
  const lead = vi.fn();
  setShellNavigate(lead);
  // The session can't be renewed, so the only way on is the sign-in page.
  setShellSessionRecovery(async () => "dead");
  joinNetwork();
  server.answers["GET /session"] = refuse(401);
  scheduleDrain(scope, 0);
  await vi.waitFor(() => expect(lead).toHaveBeenCalledWith(expect.stringMatching(/^\/login/)));
  // Being led away must not cost the person their unsent write.
  expect(await queueCount(scope)).toBe(1);

  // Somebody has signed in again, and works without a network now.
  lead.mockClear();
  cutNetwork();
  const asked = vi.fn();
  const stopListening = onAuthLoss(asked);
  // A drain that fails for want of a network says nothing about the session. Neither the scheduled
  // one nor the two after it may report it as lost.
  scheduleDrain(scope, 0);
  await vi.advanceTimersByTimeAsync(1);
  await drain(scope);
  await drain(scope);
  expect(asked).not.toHaveBeenCalled();
  stopListening();
  setShellSessionRecovery(null);
});

/** Another page with the same server. It has asked nothing yet. */
async function openPageBeside() {
  const tab = await openTab();
  tab.window.fetch = async (url, init) => {
    const sent = { method: init?.method ?? "GET", url: String(url), headers: new Headers(), init, before: 0 };
    server.log.push(sent);
    return answer(sent);
  };
  // Loaded inside the tab, so the module has its own state there and knows no named scope.
  const { getClinicData: getData }: typeof import("../clinic-data/clinic-data.ts") = await tab.load(
    "data/clinic-data/clinic-data.ts",
  );
  return { ...tab, db: getData() };
}

test("waiting writes show in the server's answers also before it has named the person to this page", async () => {
  server.answers["GET /patients/p1/teeth"] = ok;
  await db.getTeeth("p1");
  cutNetwork();
  await db.putTooth("p1", "12", { status: "problem" });
  // With the session read failing, the server names nobody to the new page. It has to rely on the
  // stored scope, whose account is that of the held session.
  server.answers["GET /session"] = refuse(503);
  const beside = await openPageBeside();
  expect(await beside.db.getTeeth("p1")).toMatchObject([{ tooth: "11" }, { tooth: "12" }]);

  // What waits for one clinic is no part of another one's records.
  server.answers["GET /session"] = () => Response.json(sessionOf("c2", "sara"));
  await beside.db.getSession();
  // Run inside the tab, so that the error is made with the tab's own `TypeError`. One from this
  // page would fail an `instanceof` check there.
  beside.window.eval('fetch = () => Promise.reject(new TypeError("Failed to fetch"))');
  // Tooth 12 waits in the first clinic's queue, so it must be missing here.
  await expect.poll(() => beside.db.getTeeth("p1")).toEqual([{ tooth: "11" }]);
  beside.close();
});

test("while one tab sends the waiting writes, another one doesn't", async () => {
  const tab = await openPageBeside();
  await tab.db.getSession();
  const other: typeof import("./writes/drain.ts") = await tab.load("data/offline/writes/drain.ts");
  await other.drainNow(); // a new page drains by itself, and again after its first answer

  cutNetwork();
  await approveRequestDurable("r1");
  await approveRequestDurable("r2");
  // The first approval stays unanswered, which keeps this page in the middle of its drain.
  const slow = Promise.withResolvers<Response>();
  server.answers["POST /reservations/r1/approve"] = () => slow.promise;
  const end = restoreNetwork();
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  const { setTimeout: later } = tab.window;
  // Timers in the other tab run ten times as fast, so a wait of 1000 ms there takes 100 and the
  // test needn't sit it out.
  const soon = (run: () => void, ms = 0) => later(run, ms / 10);
  Object.assign(tab.window, { setTimeout: soon });
  expect(await other.drain()).toBe(false);
  Object.assign(tab.window, { setTimeout: later });
  slow.resolve(Response.json({ id: "r1" }));
  expect(await end).toBe(true);
  // The other tab may drain now, but finds nothing left. Two writes in the shared log mean that
  // each approval was sent once.
  expect(await other.drain()).toBe(true);
  tab.close();
  expect(writes()).toHaveLength(2);
});

test("copies made before the server has named the person are stored for that person only", async () => {
  // Removes the stored scope but not the session, which is in the cookies. Without it both
  // `currentScope` and `workingScope` are null, so the copy that is read next has no scope to go
  // to yet.
  localStorage.clear();
  await db.getTeeth("p1");
  await db.getSession();
  cutNetwork();
  expect(await db.getTeeth("p1")).toHaveLength(1);

  joinNetwork();
  localStorage.clear();
  server.answers["GET /patients/p2/teeth"] = ok;
  await db.getTeeth("p2");
  // This time the person changes before the server names anybody. The copy of p2 was read under
  // sara's session and must not be stored as ali's.
  signIn("ali");
  turnTo("ali");
  await db.getSession();
  cutNetwork();
  await expect(db.getTeeth("p2")).rejects.toThrow("unknown, not empty");
  expect(await db.getSession()).toMatchObject({ clinician: { id: "ali" } });
});

test("requests that were running during a sign-out store nothing afterwards", async () => {
  const read = Promise.withResolvers<Response>();
  const write = Promise.withResolvers<Response>();
  const session = Promise.withResolvers<Response>();
  server.answers["GET /patients/p1/teeth"] = () => read.promise;
  server.answers["POST /reservations/r1/approve"] = () => write.promise;
  server.answers["GET /session"] = () => session.promise;
  const underWay = [db.getTeeth("p1"), db.getSession(), approveRequestDurable("r1")];
  // All three requests must have reached the server before the sign-out, or the test would only
  // cover requests that never began.
  await vi.waitFor(() => expect(server.log).toHaveLength(3));

  // The approval counts as waiting although it is on its way, because nobody knows yet whether it
  // arrived.
  expect(await deviceStore.waiting()).toBe(1);
  await deviceStore.wipe();
  deviceStore.forgetPage();
  // The answers come after the wipe. The session even names sara again, which must not bring back
  // her scope or her database.
  read.resolve(ok());
  session.resolve(Response.json({ clinic: { id: "c1" }, clinician: { id: "sara" } }));
  write.reject(new TypeError("Failed to fetch"));
  const outcomes = await Promise.allSettled(underWay);
  // The reads still answer their callers, though nothing is kept. The approval fails, since it can
  // no longer be put in a queue.
  expect(outcomes.map(({ status }) => status)).toEqual(["fulfilled", "fulfilled", "rejected"]);
  expect([await databaseNames(), readScope(), localStorage.length]).toEqual([[], null, 0]);
});

test("a sign-out sends the waiting writes at once, and counts those that were refused", async () => {
  // A 429 is no final refusal, so the write stays in the queue to be tried again.
  server.answers["POST /reservations/r1/approve"] = () => Response.json({}, { status: 429 });
  await approveRequestDurable("r1");
  await drain();
  server.answers["POST /reservations/r1/approve"] = () => Response.json({ reason: "gone" }, { status: 410 });
  expect(await deviceStore.waiting()).toBe(1);
  await deviceStore.drain();
  // The third try goes out without a wait, and meets the 410.
  expect(writes()).toHaveLength(3);
  // The server has refused it for good, yet it still counts, so the person can be told before the
  // wipe removes it.
  expect(await deviceStore.waiting()).toBe(1);
});

test("what waits shows, although something from before a sign-out still counts when the same person is back", async () => {
  await deviceStore.wipe();
  signIn("sara");
  await db.getSession();
  cutNetwork();
  await approveRequestDurable("r1");
  // Sets the shown number to a wrong 0, so the 1 below can only come from a fresh count.
  setQueueDepth(0, 0);
  // `scope` was taken before the wipe but has the same database name as the new one. Its count
  // runs beside the valid one and must not replace that result.
  await Promise.all([refreshDepth(), refreshDepth(scope)]);
  expect(getSyncSnapshot().queued).toBe(1);
});

test("a sign-out after the session has ended still counts unsent writes, and leaves nothing on the device", async () => {
  cutNetwork();
  await approveRequestDurable("r1");
  // The recovery itself drops the held session, so the second count has no account to go by and
  // must still find the queue of the person who is leaving.
  setShellSessionRecovery(async () => {
    dropHeldSession(documentCookies);
    return "dead";
  });
  server.answers["GET /session"] = refuse(401);
  expect(await deviceStore.waiting()).toBe(1);
  expect(await restoreNetwork()).toBe(false);
  expect(await deviceStore.waiting()).toBe(1);
  await deviceStore.wipe();
  setShellSessionRecovery(null);
  expect(await databaseNames()).toEqual([]);
});
