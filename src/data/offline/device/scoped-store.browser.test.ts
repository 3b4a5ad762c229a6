/*
 * Tests how `inStore` behaves when the device store hangs, refuses, is blocked or is deleted under
 * an open connection. Each test brings about one such state with real databases and a faked clock,
 * then checks what the operation returns and what `state` tells: whether the store is left alone,
 * and the reason shown to the rest of the app. A failed operation gives its fallback value and
 * never throws. What ends the pause is either the page coming to the front or enough time on the
 * clock.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { forgetScope, type OfflineScope, writeScope } from "../scope.ts";
import { getSyncSnapshot } from "../sync-status.ts";
import {
  clearDevice,
  delayNext,
  holdUpStore,
  openStubbornly,
  openTab,
  queuedWrite,
} from "./device-fixture.ts";
import { closeConnection, isStoreUnavailable } from "./scoped-store.ts";
import { queueCount, queueList, queuePush } from "./stored-queue.ts";

let scope: OfflineScope;
const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
const error = vi.spyOn(console, "error").mockImplementation(() => {});

beforeEach(async () => {
  // Timers are faked as well, so that a time limit of seconds passes at once.
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout", "setInterval", "clearInterval"] });
  closeConnection();
  await clearDevice();
  scope = writeScope("clinic", "sara");
  // Forgets the calls of the test before, which matters where calls are counted. The silenced
  // console stays silent.
  vi.clearAllMocks();
});
afterEach(() => vi.useRealTimers());

const push = () => queuePush(scope, queuedWrite("x"));
const state = () => [isStoreUnavailable(), getSyncSnapshot().storeBlocked];
const comeToFront = () => document.dispatchEvent(new Event("visibilitychange"));

/** Begins a deletion that has to wait for an open connection. Every later open then waits for the deletion. */
async function stopAnswering() {
  const holder = await openStubbornly(scope.db);
  const deletion = indexedDB.deleteDatabase(scope.db);
  return () =>
    new Promise((resolve) => {
      // Set before the holder closes, so that the end of the deletion can't be missed.
      deletion.onsuccess = resolve;
      holder.close();
    });
}

test("a device store that doesn't answer is not used until the page comes to the front", async () => {
  const answerAgain = await stopAnswering();
  const pushed = push();
  await vi.advanceTimersByTimeAsync(3000);
  expect(await pushed).toBeNull();
  expect(state()).toEqual([true, "timeout"]);
  expect(error.mock.lastCall?.[0]).toContain("did not answer within 3000ms");

  await answerAgain();
  // The store would answer by now, but it is still left alone: nothing has made a new try due.
  expect(await push()).toBeNull();
  comeToFront();
  expect(await push()).toBe(1);
  expect(state()).toEqual([false, null]);
  expect(warn.mock.lastCall?.[0]).toContain("the device store answered again");
});

test("when a transaction gets no answer, the page goes on without the store, and what failed is never stored", async () => {
  await push();
  const goOn = await holdUpStore(scope.db);
  const pushed = Promise.all([push(), queueCount(scope)]);
  // Both operations must have their timers running before the clock moves, or one of them would
  // not time out.
  await expect.poll(() => vi.getTimerCount()).toBe(2);
  await vi.advanceTimersByTimeAsync(3000);
  expect(await pushed).toEqual([null, 0]);
  expect(state()).toEqual([true, "timeout"]);
  // The first timeout drops the connection. The second finds it gone and reports nothing.
  expect(error).toHaveBeenCalledOnce();
  expect(await push()).toBeNull();

  goOn();
  comeToFront();
  // Only the first push is there. The one that timed out was not stored later, when the store went
  // on.
  expect(await queueCount(scope)).toBe(1);
  expect(state()).toEqual([false, null]);
});

test("a device store that refuses is tried again after five minutes", async () => {
  // The database now has version 2, and opening it as version 1 fails with a VersionError.
  (await openStubbornly(scope.db, 2)).close();
  expect(await push()).toBeNull();
  expect(state()).toEqual([true, "refused"]);
  expect(error.mock.lastCall?.[0]).toContain("refused to open (VersionError");

  await clearDevice();
  // One millisecond short of the 300,000 of the pause. Setting the time runs no timers, so it is
  // the next push that notices when the pause is over.
  vi.setSystemTime(Date.now() + 299_999);
  expect(await push()).toBeNull();
  vi.setSystemTime(Date.now() + 1);
  expect(await push()).toBe(1);
});

test("a browser that can't open databases counts as a refusal, and setting the clock back doesn't prolong the wait", async () => {
  const opened = vi.spyOn(indexedDB, "open").mockImplementation(() => {
    throw new DOMException("", "InvalidStateError");
  });
  expect(await push()).toBeNull();
  expect(state()).toEqual([true, "refused"]);
  opened.mockRestore();
  // A day back is a distance of 86,400,000 ms, more than the pause. Without `Math.abs` the
  // difference would be negative and the store would stay unused until the clock had caught up.
  vi.setSystemTime(Date.now() - 86_400_000);
  expect(await push()).toBe(1);
});

test("when another connection blocks the store, the next write tries again", async () => {
  await push();
  closeConnection();
  const holder = await openStubbornly(scope.db);
  // Taken from the prototype, because the spy replaces `indexedDB.open` itself and would otherwise
  // call itself.
  const open = IDBFactory.prototype.open;
  // Opens a newer version, as a later release of this app would.
  const opened = vi
    .spyOn(indexedDB, "open")
    .mockImplementation((name) => open.call(indexedDB, name, name === scope.db ? 2 : 1));
  expect(await push()).toBeNull();
  expect(state()).toEqual([false, null]);
  expect(warn.mock.lastCall?.[0]).toContain("blocked by another connection");

  const pushed = push();
  holder.close();
  // The first row outlived the upgrade, so this one gets number 2. The open that was given up
  // closes its connection as soon as it succeeds, and so doesn't block this one.
  expect(await pushed).toBe(2);
  opened.mockRestore();
});

test("a connection that another tab closed is opened again", async () => {
  await push();
  const tab = await openTab();
  expect(await tab.queue.queueCount(scope)).toBe(1);
  await clearDevice();
  // The deletion closed both connections. The next transaction throws an InvalidStateError, which
  // `inStore` answers with a new connection, and numbers begin at 1 in the new database.
  expect(await push()).toBe(1);
  expect(await tab.queue.queueCount(scope)).toBe(1);
  tab.close();
});

test("a database that is deleted while it opens doesn't count as a refusal", async () => {
  const making = delayNext(window, "importKey");
  const pushed = push();
  // The database is open at this point, but its key is not ready, so the deletion falls into the
  // middle of `connect`.
  await making.reached;
  await clearDevice();
  making.goOn();
  await pushed;
  expect(state()).toEqual([false, null]);
  expect(await push()).toBe(1);
});

test("what somebody does who has signed out and in again is stored, although the store was still opening", async () => {
  const answerAgain = await stopAnswering();
  const before = push();
  forgetScope();
  // The same person, but a new stay. The new push therefore does not join the open that began
  // before the sign-out and is bound to fail.
  scope = writeScope("clinic", "sara");
  const pushed = push();
  await answerAgain();
  // Number 1 also shows that the push from before the sign-out left no row.
  expect(await Promise.all([before, pushed])).toEqual([null, 1]);
});

test("operations of two scopes don't mix, even at the same time", async () => {
  const other = writeScope("clinic", "ali");
  // All four start together, so pushes of both scopes are under way at once, and two of each share
  // one opening.
  await Promise.all([scope, other, scope, other].map((owner) => queuePush(owner, queuedWrite(owner.userId))));
  for (const owner of [scope, other]) {
    expect((await queueList(owner)).map(({ write }) => write.label)).toEqual([owner.userId, owner.userId]);
  }
  expect(await queueCount(scope)).toBe(2);
});
