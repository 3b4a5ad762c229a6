/*
 * Tests what becomes of stored rows when a scope's key expires after a week. A test stores rows,
 * moves the clock and drops the connection, so that the next operation connects anew and passes
 * through `settleKey`. A second tab plays the rival: it is stopped in the middle of sealing or
 * opening an envelope, or closed at a chosen transaction, while this page goes on. Both share the
 * databases, so what this page reads at the end shows whether the renewal kept its promises.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { type OfflineScope, writeScope } from "../scope.ts";
import {
  clearDevice,
  delayNext,
  openStubbornly,
  openTab,
  queuedWrite,
  rowsOf,
  signIn,
  type Tab,
  WEEK_MS,
} from "./device-fixture.ts";
import { closeConnection } from "./scoped-store.ts";
import { attentionAdd, attentionList } from "./stored-attention.ts";
import { cacheGet, cachePut } from "./stored-cache.ts";
import { metaGet, metaPut } from "./stored-meta.ts";
import { queueCount, queueDelete, queueList, queuePush } from "./stored-queue.ts";

const START = Date.parse("2025-03-09T08:00:00Z");
let scope: OfflineScope;

beforeEach(async () => {
  // Only `Date` is faked, so the clock stands still until a test moves it, and exact times such as
  // `createdAt` can be compared. Timers stay real.
  vi.useFakeTimers({ toFake: ["Date"], now: START });
  await clearDevice();
  signIn("sara");
  scope = writeScope("clinic", "sara");
});
afterEach(() => vi.useRealTimers());

const push = (label: string) => queuePush(scope, queuedWrite(label));
const labels = async (queue = { queueList }) =>
  (await queue.queueList(scope)).map(({ write }) => write.label);
/** Ends as if the page were opened anew. */
function letAWeekPass(): void {
  vi.setSystemTime(Date.now() + WEEK_MS);
  // An open connection goes on with the key it has. Only a new one runs `settleKey`, so without
  // this line no renewal would begin.
  closeConnection();
}

test("when a key expires, waiting writes and records made on this device stay, and other copies are deleted", async () => {
  const refused = { reason: "refused", status: 409, message: "no", write: queuedWrite("refused") } as const;
  await push("first");
  await push("second");
  await attentionAdd(scope, refused);
  await metaPut(scope, "u1.idmap", [["pending:1", "p1", 0]]);
  // `nameKey` evicts instead of clearing the cache, because writes are waiting. The two copies
  // show the difference: the one with a pending id stays, the one from the server goes.
  await cachePut(scope, "getPatient", "getPatient|pending:2", "made here");
  await cachePut(scope, "getPatient", "getPatient|p1", "from the server");
  const [before] = await keyRecords();

  letAWeekPass();
  expect(await labels()).toEqual(["first", "second"]);
  expect(await attentionList(scope)).toEqual([expect.objectContaining(refused)]);
  expect(await metaGet(scope, "u1.idmap")).toEqual([["pending:1", "p1", 0]]);
  expect((await cacheGet(scope, "getPatient", "getPatient|pending:2"))?.value).toBe("made here");
  expect(await cacheGet(scope, "getPatient", "getPatient|p1")).toBeNull();

  const [after] = await keyRecords();
  // The new key is made after one week and so expires after two. An empty `former` shows that the
  // renewal came to its end, since former keys are dropped only after the rows are sealed anew.
  expect(after).toMatchObject({ createdAt: START + WEEK_MS, expiresAt: START + 2 * WEEK_MS, former: [] });
  expect(after?.id).not.toBe(before?.id);
});

test("a page that is open keeps its copies when the key expires", async () => {
  await cachePut(scope, "getStaff", "getStaff", "from the server");
  // The connection is left open here, so `settleKey` does not run and the old key stays in use.
  vi.setSystemTime(Date.now() + WEEK_MS);
  expect((await cacheGet(scope, "getStaff", "getStaff"))?.value).toBe("from the server");
});

test("no write is lost when the page closes at any step of a key's renewal", async () => {
  for (let step = 1, isDone = false; !isDone; step += 1) {
    // Each step gets a user of its own, and so a database that no earlier step has touched.
    scope = writeScope("clinic", `step-${step}`);
    await push("first");
    await push("second");
    letAWeekPass();

    const tab = await openTab();
    const death = dieAt(tab, step);
    // The count gives 2 when the renewal got through, and the death gives undefined. So the loop
    // ends at the first step that the tab no longer reaches.
    isDone = Boolean(await Promise.race([tab.queue.queueCount(scope), death]));
    tab.close();

    expect(await labels(), `after step ${step}`).toEqual(["first", "second"]);
    // Guards against a test that proves nothing: the tab must have died at each of the steps 1 to
    // 5.
    if (isDone) expect(step).toBeGreaterThan(5);
  }
});

test("a write that a tab was sealing with the old key is sealed again with the new one", async () => {
  const tab = await openTab();
  await tab.queue.queuePush(scope, queuedWrite("first"));
  const sealing = delayNext(tab.window, "encrypt");
  const late = tab.queue.queuePush(scope, queuedWrite("late"));
  await sealing.reached;

  letAWeekPass();
  await push("second");
  sealing.goOn();
  // The tab's transaction finds another key named, stores nothing and is tried again over a new
  // connection. By then "first" and "second" have the numbers 1 and 2.
  expect(await late).toBe(3);
  expect(await labels()).toEqual(["first", "second", "late"]);
  tab.close();
});

test("when two tabs renew a key, the slower one doesn't undo what the faster one did meanwhile", async () => {
  await push("sent");
  await metaPut(scope, "u1.idmap", "old");
  const tab = await openTab();
  letAWeekPass();
  const renewal = delayNext(tab.window, "decrypt");
  const list = labels(tab.queue);
  // The tab has read the old rows by now but not yet written them back.
  await renewal.reached;

  await metaPut(scope, "u1.idmap", "new");
  await queueDelete(scope, 1);
  renewal.goOn();
  // `sealAnew` compares each row with what is stored now. The deleted write is missing and the id
  // map has another envelope, so the tab skips both.
  expect(await list).toEqual([]);
  expect(await metaGet(scope, "u1.idmap")).toBe("new");
  tab.close();
});

test("a tab that continues an old renewal during the next one damages nothing", async () => {
  await push("first");
  const tab = await openTab();
  letAWeekPass();
  const former = delayNext(tab.window, "decrypt");
  void tab.queue.queueCount(scope);
  await former.reached;

  letAWeekPass();
  const next = delayNext(window, "decrypt");
  const second = push("second");
  await next.reached;

  // Counted from here, the tab's first transaction is the end of its old `sealAnew`, which finds a
  // newer key named and changes nothing. It dies at the second, when `settleKey` starts over.
  const death = dieAt(tab, 2);
  former.goOn();
  await death;
  next.goOn();
  expect(await second).toBe(2);
  expect(await labels()).toEqual(["first", "second"]);
});

test("when the key is lost, the data that only it could open is deleted", async () => {
  await push("unreadable");
  await cachePut(scope, "getSession", "getSession", {});
  // Needs no waiting: requests for one database are handled in order, so the next open comes after
  // the deletion.
  indexedDB.deleteDatabase("tvr-keys");
  letAWeekPass();
  await push("new");
  expect(await queueCount(scope)).toBe(1);
  expect(await cacheGet(scope, "getSession", "getSession")).toBeNull();
});

/** Closes the tab when it begins its transaction number `step`, counted from now. */
function dieAt(tab: Tab, step: number): Promise<void> {
  // The tab's own window has its own prototype, so transactions of this page are not counted.
  const database = tab.window.IDBDatabase.prototype;
  const { transaction } = database;
  let count = 0;
  return new Promise((resolve) => {
    database.transaction = function (...args) {
      count += 1;
      if (count === step) {
        tab.close();
        resolve();
      }
      return transaction.apply(this, args);
    };
  });
}

async function keyRecords() {
  const db = await openStubbornly("tvr-keys");
  const rows = await rowsOf(db);
  // Left open, this connection could hold up a later deletion of the key database.
  db.close();
  return rows;
}
