/*
 * These tests run cache and queue calls against the browser's real IndexedDB while the page is
 * left, comes back, sleeps or is held up by another connection. Each test starts with no open
 * connection, a cleared device and a signed-in person. The helpers either leave the page at a
 * chosen database call or block the store with a foreign transaction, then let the work go on.
 * What counts is the end result: each write is stored once, in order, and nothing old replaces
 * something newer.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { type OfflineScope, writeScope } from "../scope.ts";
import {
  clearDevice,
  comeBack,
  holdUpStore,
  leavePage,
  openTab,
  queuedWrite,
  signIn,
} from "./device-fixture.ts";
import { closeConnection } from "./scoped-store.ts";
import { cacheGet, cachePatch, cachePut } from "./stored-cache.ts";
import { queueList, queuePush } from "./stored-queue.ts";

let scope: OfflineScope;

beforeEach(async () => {
  closeConnection();
  await clearDevice();
  signIn("sara");
  scope = writeScope("clinic", "sara");
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const push = (label: string) => queuePush(scope, queuedWrite(label));
const labels = async () => (await queueList(scope)).map(({ write }) => write.label);

/**
 * The calls that count as steps. Reads such as `getAll` aren't listed themselves, but the
 * `transaction` call that has to come before them is.
 */
const CALLS: [object, string][] = [
  [IDBFactory.prototype, "open"],
  [IDBDatabase.prototype, "createObjectStore"],
  [IDBDatabase.prototype, "transaction"],
  [IDBObjectStore.prototype, "add"],
  [IDBObjectStore.prototype, "put"],
  [IDBObjectStore.prototype, "clear"],
];
type Host = Record<string, (...args: unknown[]) => unknown>;

/** Leaves the page at the call of a database that has this number from now on, before it is answered. */
async function leaveAt(step: number): Promise<void> {
  const reached = Promise.withResolvers<void>();
  let count = 0;
  for (const [host, method] of CALLS) {
    // Taken before the spy is set, because the spy has to pass the call on to the real method.
    const original = (host as Host)[method];
    // A `function`, not an arrow: the real method must run with the database object it was called
    // on as `this`.
    vi.spyOn(host as Host, method).mockImplementation(function (this: unknown, ...args) {
      count += 1;
      // This only settles a promise. The call itself still goes through to the database, and the
      // page is left shortly after it.
      if (count === step) reached.resolve();
      return original?.apply(this, args);
    });
  }
  await reached.promise;
  await beforeAnswers();
  leavePage();
}

/** When everything has run that waits for no database. */
async function beforeAnswers(): Promise<void> {
  // Each `await null` gives way to microtasks only. IndexedDB answers come as separate events, so
  // none can arrive during these turns.
  for (let turn = 0; turn < 20; turn += 1) await null;
}

test("a page that was left does nothing in its databases, and goes on when somebody comes back", async () => {
  const tab = await openTab();
  await push("first");
  // Not awaited yet: the spies are set synchronously, so they are in place before the late write
  // begins.
  const left = leaveAt(1);
  const late = push("late");
  await left;
  const later = push("later");
  // "first" has 1, so 2 shows that the late write left neither a row nor a lock behind. It gets 3
  // only when it runs again.
  expect(await tab.queue.queuePush(scope, queuedWrite("elsewhere"))).toBe(2);
  comeBack();
  expect([await late, await later]).toEqual([3, 4]);
  expect(await labels()).toEqual(["first", "elsewhere", "late", "later"]);
  tab.close();
});

test("at whatever step a page is left, everything is done once when somebody comes back", async () => {
  for (let step = 1, isLeft = true; isLeft; step += 1) {
    // A scope of its own gives each round an empty store, so the expected numbers are the same in
    // every round.
    scope = writeScope("clinic", `step-${step}`);
    const left = leaveAt(step);
    const work = (async () => {
      await cachePut(scope, "getTeeth", "getTeeth", 1);
      const changed = await cachePatch(scope, "getTeeth", "getTeeth", (value) => Number(value) + 1);
      const seq = await push("write");
      return {
        changed,
        seq,
        value: (await cacheGet(scope, "getTeeth", "getTeeth"))?.value,
        waiting: await labels(),
      };
    })();
    // `left` never settles once `step` is greater than the number of calls the work makes. Then
    // the work wins the race, and the loop ends after this round.
    isLeft = await Promise.race([left.then(() => true), work.then(() => false)]);
    comeBack();
    // The copy starts at 1 and is changed once, to 2. A change applied twice would give 3, and a
    // write stored twice would show up in `waiting`.
    expect(await work, `left at step ${step}`).toEqual({ changed: 1, seq: 1, value: 2, waiting: ["write"] });
    vi.restoreAllMocks();
    // Keeps the loop from passing by ending early: at least 15 different steps must have been
    // interrupted.
    if (!isLeft) expect(step).toBeGreaterThan(15);
  }
});

test("a page that is shown again after minutes doesn't put its old answer over a newer one", async () => {
  const now = vi.spyOn(Date, "now");
  const put = cachePut(scope, "getTeeth", "getTeeth", "old");
  leavePage();
  const tab = await openTab();
  await tab.cache.cachePut(scope, "getTeeth", "getTeeth", "new");
  // The argument is worked out before the mock takes effect, so this is the real time plus two
  // minutes. That is far above the 3000 ms after which `cachePut` drops its answer.
  now.mockReturnValue(Date.now() + 120_000);
  comeBack();
  await put;
  expect((await cacheGet(scope, "getTeeth", "getTeeth"))?.value).toBe("new");
  tab.close();
});

test("a page that stays after all has its store again", async () => {
  await push("first");
  leavePage();
  // Nobody calls `comeBack` here. The write waits until the timer set on leaving, one second,
  // gives the store back.
  expect(await push("second")).toBe(2);
});

/** Begins a write that has to wait for another connection's transaction, and lets this many of the page's timers run. */
async function pushHeldUp(timers: number) {
  await push("first");
  // Only intervals are faked, since `runTask` counts its time limit with one. Timeouts stay real,
  // so that polling still works.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  const goOn = await holdUpStore(scope.db);
  const pushed = push("second");
  await expect.poll(() => vi.getTimerCount()).toBe(1);
  for (let timer = 0; timer < timers; timer += 1) vi.advanceTimersToNextTimer();
  // The promise is wrapped in an object, because an async function that returned it directly would
  // wait for the write, which can't finish before `goOn`.
  return { pushed, goOn };
}

test("a device that sleeps in the middle of a write doesn't make it fail", async () => {
  // However long it slept, each timer runs once.
  const { pushed, goOn } = await pushHeldUp(1);
  goOn();
  expect(await pushed).toBe(2);
});

test("a write that the browser may still store isn't said to have failed", async () => {
  // A transaction that is already being committed refuses `abort` in this way.
  vi.spyOn(IDBTransaction.prototype, "abort").mockImplementation(() => {
    throw new DOMException("it is being stored", "InvalidStateError");
  });
  // Twenty steps are twice the ten after which `runTask` tries to break a task off, so the refused
  // `abort` is really reached.
  const { pushed, goOn } = await pushHeldUp(20);
  goOn();
  expect(await pushed).toBe(2);
});
