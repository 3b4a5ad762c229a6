/*
 * Runs sign-outs and ended sessions against the browser's IndexedDB and localStorage, and checks
 * what stays on the device. A typical test enters as somebody, stores copies with cachePut and
 * waiting writes with queuePush or attentionAdd, runs a wipe, and then looks again as the
 * returning person or through a connection of its own. The race tests hold an operation halfway
 * with delayNext, a spy or an open connection, let the wipe run into it, and release it
 * afterwards. The tests share one device, so it is cleared before each of them.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { StaffSession } from "../../records/session.ts";
import { documentCookies } from "../../requests/cookie-store.ts";
import { dropHeldSession } from "../../requests/held-session.ts";
import { currentScope, markScope, nameScope, type OfflineScope, readScope } from "../scope.ts";
import {
  clearDevice,
  comeBack,
  databaseNames,
  delayNext,
  leavePage,
  openStubbornly,
  openTab,
  queuedWrite,
  rowsOf,
  signIn,
} from "./device-fixture.ts";
import { closeConnection } from "./scoped-store.ts";
import { attentionAdd } from "./stored-attention.ts";
import { cacheGet, cachePut } from "./stored-cache.ts";
import { metaGet, metaPut } from "./stored-meta.ts";
import { queueCount, queueList, queuePush } from "./stored-queue.ts";
import { finishWipe, wipeEndedSession, wipeOfflineStore } from "./wipe.ts";

beforeEach(async () => {
  // A database can't be deleted while a connection to it is open, so this page's own connection
  // goes first.
  closeConnection();
  await clearDevice();
});
// Restored here and not in the test that fakes the timers, so that a failure halfway there doesn't
// leave later tests without a running clock.
afterEach(() => vi.useRealTimers());

/** Signs somebody in and names their scope, as an answer of the server does. */
function enter(person: string): OfflineScope {
  signIn(`account-${person}`);
  const session = { clinic: { id: "clinic" }, clinician: { id: person } } as StaffSession;
  // The mark is taken right before the naming, so no sign-out can lie between the two. A mark from
  // before a sign-out names nothing, which a later test checks.
  const scope = nameScope(session, markScope());
  if (!scope) throw new Error("the scope was not named");
  return scope;
}
const putSession = (scope: OfflineScope) => cachePut(scope, "getSession", "getSession", "session");
const getSession = (scope: OfflineScope) => cacheGet(scope, "getSession", "getSession");
const keyOwners = async () => {
  const keys = await openStubbornly("tvr-keys");
  const rows = await rowsOf(keys);
  // Left open, this connection would hold up a later deletion of the key database.
  keys.close();
  return rows.map(({ scope }) => scope);
};
const expectCleanDevice = async () => {
  expect(await databaseNames()).toEqual([]);
  expect(localStorage).toHaveLength(0);
};

test("a sign-out deletes the person's data, and databases that no record names", async () => {
  const scope = enter("sara");
  await putSession(scope);
  await queuePush(scope, queuedWrite("not sent"));
  // No record names this database, so the wipe can find it only in the browser's own list, by the
  // prefix "tvr-". In the report it comes after the recorded names.
  (await openStubbornly("tvr-forgotten")).close();
  expect(await wipeOfflineStore()).toEqual({
    keys: "deleted",
    databases: [
      { name: "tvr-clinic-sara", result: "deleted" },
      { name: "tvr-forgotten", result: "deleted" },
    ],
  });
  await expectCleanDevice();
});

test("a sign-out keeps other people's waiting writes, but not their copies", async () => {
  const ali = enter("ali");
  await putSession(ali);
  await queuePush(ali, queuedWrite("not sent"));
  await metaPut(ali, "u1.idmap", "ids");
  const noor = enter("noor");
  // Noor's queue is empty, but one row on the attention list is enough: emptyDatabase counts both
  // stores and keeps the database if either count is above 0.
  await attentionAdd(noor, { reason: "refused", status: 409, message: "", write: queuedWrite("refused") });
  await putSession(enter("omar"));
  await putSession(enter("sara"));

  expect(await wipeOfflineStore()).toEqual({
    keys: "kept",
    databases: [
      { name: "tvr-clinic-ali", result: "kept" },
      { name: "tvr-clinic-noor", result: "kept" },
      { name: "tvr-clinic-omar", result: "deleted" },
      { name: "tvr-clinic-sara", result: "deleted" },
    ],
  });
  // The keys of those whose databases stay must stay too, or nobody could open the sealed writes
  // again.
  expect(await keyOwners()).toEqual(["clinic:ali", "clinic:noor"]);

  const back = enter("ali");
  expect((await queueList(back)).map(({ write }) => write.label)).toEqual(["not sent"]);
  // In a database that stays, only the "cache" store is cleared. The ids in "meta" remain beside
  // the queue, while the copy of the session is gone.
  expect(await metaGet(back, "u1.idmap")).toBe("ids");
  expect(await getSession(back)).toBeNull();
});

test("a sign-out doesn't delete the waiting writes of the person who was here before", async () => {
  await queuePush(enter("ali"), queuedWrite("not sent"));
  // No scope is named for Sara before she signs out. If Ali's database were taken for that of the
  // person who leaves, its queue would be cleared although one write waits in it.
  signIn("account-sara");
  await wipeOfflineStore();
  expect(await queueCount(enter("ali"))).toBe(1);
});

test("when the device's store doesn't open, unsent writes stay for the person's return, and their copies are deleted later", async () => {
  const sara = enter("sara");
  await putSession(sara);
  await queuePush(sara, queuedWrite("not sent"));
  // With the connection still open, the wipe would not depend on opening alone.
  closeConnection();
  const open = vi.spyOn(IDBFactory.prototype, "open").mockImplementation(() => {
    throw new DOMException("blocked", "SecurityError");
  });
  // With true, no database counts as that of the person who leaves. One that doesn't open then
  // gives "error" and is noted for later; otherwise it would give "emptied" and be deleted with
  // the unsent write.
  await wipeOfflineStore(true);
  open.mockRestore();
  expect(readScope()).toBeNull();

  // finishWipe passes over the database of the person who is present, so somebody else has to be
  // here for Sara's copies to go. Her queue holds one write, so the rest of her database stays.
  await finishWipe(enter("ali").db);
  const back = enter("sara");
  expect(await getSession(back)).toBeNull();
  expect((await queueList(back)).map(({ write }) => write.label)).toEqual(["not sent"]);
  await wipeOfflineStore();
  await expectCleanDevice();
});

test.each([0, 1, 2])(
  "a sign-out whose page was left at its %s. step deletes nothing that the person has made since",
  async (step) => {
    await queuePush(enter("sara"), queuedWrite("before"));
    const reached = Promise.withResolvers<void>();
    let steps = 0;
    const original = IDBDatabase.prototype.transaction;
    // Counts the transactions that this page starts, from 0, and reports the one whose number is
    // the step. It has to be a function with its own "this", because the original must run on the
    // same database.
    const transaction = vi.spyOn(IDBDatabase.prototype, "transaction").mockImplementation(function (
      this: IDBDatabase,
      ...args
    ) {
      const tx = original.apply(this, args);
      if (steps === step) reached.resolve();
      steps += 1;
      return tx;
    });
    const tab = await openTab();
    const wipe = wipeOfflineStore();
    // If the wipe ends before it reaches that step, the race still goes on instead of waiting
    // forever.
    await Promise.race([reached.promise, wipe]);
    leavePage();
    signIn("account-sara");
    // The other tab records Sara as present again. The wipe reads that record inside its emptying
    // transaction and once more before it deletes the database, so it can notice her return at
    // either point.
    const back = tab.scope.writeScope("clinic", "sara");
    const seq = await tab.queue.queuePush(back, queuedWrite("since"));
    transaction.mockRestore();
    expect(seq).not.toBeNull();
    comeBack();
    await wipe;
    tab.close();
    // Whether "before" is still there depends on how far the wipe had come, so only "since" is
    // required.
    expect((await queueList(enter("sara"))).map(({ write }) => write.label)).toContain("since");
  },
);

test("what a page was doing when it was left brings nothing back after a sign-out elsewhere", async () => {
  const sara = enter("sara");
  leavePage();
  // Both operations start while the page is left and are awaited only after the return, when the
  // device has been cleared and Ali is the one who is here.
  const work = [putSession(sara), queuePush(sara, queuedWrite("not sent"))];
  await clearDevice();
  enter("ali");
  comeBack();
  await Promise.all(work);
  expect(await databaseNames()).toEqual([]);
});

test("when another page blocks the deletion, the databases are emptied", async () => {
  // Only the timeouts are faked; the database requests must go on running for real.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  await putSession(enter("sara"));
  const held = await Promise.all(["tvr-clinic-sara", "tvr-keys"].map((name) => openStubbornly(name)));
  const deletions = vi.spyOn(indexedDB, "deleteDatabase");
  const report = wipeOfflineStore();
  // Reading rows gives the wipe real time to move on, as a faked timeout can't be used for
  // waiting.
  while (deletions.mock.calls.length < 1) await Promise.all(held.map(rowsOf));
  await vi.advanceTimersByTimeAsync(4000);
  while (deletions.mock.calls.length < 2) await Promise.all(held.map(rowsOf));
  // The deletions come one after the other: first the key database, then Sara's. The second one's
  // time limit starts only when the first has been given up, so the clock is moved twice.
  await vi.advanceTimersByTimeAsync(4000);
  expect(await report).toEqual({
    keys: "blocked",
    databases: [{ name: "tvr-clinic-sara", result: "blocked" }],
  });
  // The deletions are blocked, yet no rows are left, because the wipe clears the stores before it
  // tries to delete the databases.
  expect(await Promise.all(held.map(rowsOf))).toEqual([[], []]);
  for (const db of held) db.close();
});

test("operations that were running during a sign-out don't bring the data back", async () => {
  const scope = enter("sara");
  await putSession(scope);
  const mark = markScope();
  const sealing = delayNext(window, "encrypt");
  const sealed = queuePush(scope, queuedWrite("being sealed"));
  await sealing.reached;
  // One write is now stopped while it is sealed. Closing the connection makes the next one open
  // the store anew, so the wipe meets an operation at each of these two stages.
  closeConnection();
  const opening = queuePush(scope, queuedWrite("while the store opens"));

  const wipe = wipeOfflineStore();
  const during = putSession(scope);
  await wipe;
  sealing.goOn();
  await Promise.all([sealed, opening, during]);
  // The scope object from before the sign-out is still in hand, but it must not bring a database
  // back.
  await putSession(scope);
  nameScope({ clinic: { id: "clinic" }, clinician: { id: "sara" } } as StaffSession, mark);
  // Even a fresh mark names no scope here, because nobody has signed in since the sign-out.
  nameScope({ clinic: { id: "clinic" }, clinician: { id: "sara" } } as StaffSession, markScope());
  expect(currentScope()).toBeNull();
  await expectCleanDevice();

  const back = enter("sara");
  await putSession(back);
  expect(await getSession(back)).toMatchObject({ value: "session" });
});

test("a key that was being made during a sign-out doesn't come back", async () => {
  // Ali's waiting write keeps the key database alive, so that the test can look in it for a key of
  // Sara's.
  await queuePush(enter("ali"), queuedWrite("not sent"));
  const making = delayNext(window, "importKey");
  const put = putSession(enter("sara"));
  await making.reached;
  // Not awaited yet: the wipe waits for the key, and the key is finished only after goOn.
  const wipe = wipeOfflineStore();
  // Long enough for a whole wipe, if it did not wait for the key.
  for (let turn = 0; turn < 50; turn += 1) await databaseNames();
  making.goOn();
  await Promise.all([put, wipe]);
  expect(await keyOwners()).toEqual(["clinic:ali"]);
});

test("another tab doesn't bring the data back after a sign-out", async () => {
  await putSession(enter("sara"));
  const tab = await openTab();
  const scope = tab.scope.workingScope();
  if (!scope) throw new Error("the tab knows no scope");
  const sealing = delayNext(tab.window, "encrypt");
  const put = tab.cache.cachePut(scope, "getStaff", "getStaff", []);
  await sealing.reached;
  await wipeOfflineStore();
  sealing.goOn();
  await put;
  // The first copy was caught while it was sealed. This one starts after the sign-out, with the
  // scope that the tab still holds.
  await tab.cache.cachePut(scope, "getStaff", "getStaff", []);
  await expectCleanDevice();
  tab.close();
});

/** What the device holds of the clinic's records, and the ids of the keys. */
async function lookAround() {
  const all = (await databaseNames()).map(async (name) => {
    const db = await openStubbornly(name);
    const rows = await rowsOf(db);
    db.close();
    return rows;
  });
  const rows = (await Promise.all(all)).flat();
  // Rows with a "g" count as copies. A key's former ids are listed beside its present one, so an
  // old key that is still held shows up too.
  return {
    copies: rows.filter((row) => "g" in row),
    keys: rows.flatMap((row) => ("former" in row ? [row.id, ...(row.former as unknown[])] : [])),
  };
}

test("once a session has ended, its copies and their key are gone, and an answer still on its way leaves none", async () => {
  const sara = enter("sara");
  await putSession(sara);
  await wipeEndedSession();
  expect(await getSession(sara)).not.toBeNull(); // she is still signed in
  const { keys } = await lookAround();

  const sealing = delayNext(window, "encrypt");
  const late = cachePut(sara, "getStaff", "getStaff", []);
  await sealing.reached;
  dropHeldSession(documentCookies);
  await wipeEndedSession();
  sealing.goOn();
  await late;
  const left = await lookAround();
  // Exactly one id means that no former key is left beside the new one, and the next line checks
  // that it is not the old key under the same id.
  expect(left).toEqual({ copies: [], keys: [expect.any(String)] });
  expect(left.keys).not.toEqual(keys);
});

test("unsent and refused writes outlive a session that has ended, and the person finds them again", async () => {
  const ali = enter("ali");
  await attentionAdd(ali, { reason: "refused", status: 409, message: "", write: queuedWrite("refused") });
  const sara = enter("sara");
  await putSession(sara);
  await queuePush(sara, queuedWrite("not sent"));
  dropHeldSession(documentCookies);
  closeConnection();
  await wipeEndedSession();
  // Ali has no copies, so the wipe leaves that key as it is. Sara's copies are cleared and her key
  // is replaced, but her queue has to open under the new one.
  expect(await keyOwners()).toEqual(["clinic:ali", "clinic:sara"]);

  const back = enter("sara");
  expect(await getSession(back)).toBeNull();
  expect((await queueList(back)).map(({ write }) => write.label)).toEqual(["not sent"]);
});

test("a change that somebody still makes while the copies of an ended session go isn't lost", async () => {
  const ali = enter("ali");
  await putSession(ali);
  const sara = enter("sara");
  await putSession(sara);
  dropHeldSession(documentCookies);
  closeConnection();
  // Another page is busy with Ali's database, so that the wipe lasts.
  const held = await openStubbornly(ali.db);
  // The deletion can't finish while the held connection is open, and the wipe's own opening of
  // Ali's database has to queue behind it.
  indexedDB.deleteDatabase(ali.db);
  const wipe = wipeEndedSession();
  const db = await openStubbornly(sara.db);
  // Once Sara's copies are gone, her key has already been marked as expired, while the wipe as a
  // whole still waits for Ali's database. The next write falls into that time.
  await expect.poll(() => rowsOf(db).then((rows) => rows.some((row) => "g" in row))).toBe(false);
  db.close();
  await queuePush(sara, queuedWrite("just typed"));
  held.close();
  await wipe;
  // A new connection makes the list come from what the device really holds, with the key that is
  // stored there now.
  closeConnection();
  expect((await queueList(enter("sara"))).map(({ write }) => write.label)).toEqual(["just typed"]);
});

test("a sign-out in the moment when its session ends leaves nothing", async () => {
  await putSession(enter("sara"));
  dropHeldSession(documentCookies);
  const sealing = delayNext(window, "importKey");
  const ended = wipeEndedSession();
  // The end of the session is now stopped at a key import, so the sign-out that follows has to
  // wait for its turn. Only after goOn can both finish, and the sign-out then deletes what the
  // first wipe left.
  await sealing.reached;
  const signedOut = wipeOfflineStore();
  // Long enough for a sign-out that doesn't wait.
  for (let round = 0; round < 50; round++) await databaseNames();
  sealing.goOn();
  await Promise.all([ended, signedOut]);
  await expectCleanDevice();
});
