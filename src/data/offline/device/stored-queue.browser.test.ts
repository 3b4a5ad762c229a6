/*
 * These tests follow waiting writes through the queue and the attention list, including moves
 * between the two and changes from another tab. Sequence numbers give the order, and a removed
 * number must not come back. Several tests make the device store fail halfway, to show that a move
 * or a removal happens completely or not at all. The clock stands at 5000, which makes due times
 * and the ids of attention entries predictable.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Attention } from "../queued-write.ts";
import { type OfflineScope, writeScope } from "../scope.ts";
import { clearDevice, openTab, queuedWrite } from "./device-fixture.ts";
import {
  attentionAdd,
  attentionCount,
  attentionDelete,
  attentionList,
  attentionToQueue,
} from "./stored-attention.ts";
import {
  queueBackoff,
  queueCount,
  queueDelete,
  queueList,
  queueListAll,
  queuePush,
  queueToAttention,
} from "./stored-queue.ts";
import { mayHoldUnsent } from "./unsent-note.ts";
import { wipeOfflineStore } from "./wipe.ts";

let scope: OfflineScope;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: 5000 });
  await clearDevice();
  scope = writeScope("clinic", "sara");
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const refused = (label: string): Attention => ({
  reason: "refused",
  status: 409,
  message: "no",
  write: queuedWrite(label),
});

test("waiting writes keep their order when some are sent or delayed", async () => {
  for (const label of ["one", "two", "three"]) await queuePush(scope, queuedWrite(label));
  await queueBackoff(scope, 1, 3, 9000);
  await queueDelete(scope, 2);
  // Number 2 has just been removed. Delaying it must not bring it back, and the others keep their
  // own times: "three" is still due at 5000.
  await queueBackoff(scope, 2, 1, 9000);
  expect(await queueListAll(scope)).toEqual([
    { seq: 1, attempts: 3, nextAt: 9000, write: queuedWrite("one") },
    { seq: 3, attempts: 0, nextAt: 5000, write: queuedWrite("three") },
  ]);
  expect(await queueCount(scope)).toBe(2);
});

test("each write is read and opened once, and what other tabs add and send is known", async () => {
  const labels = async () => (await queueList(scope)).map(({ write }) => write.label);
  const tab = await openTab();
  const same = tab.scope.readScope() as OfflineScope;
  await queuePush(scope, queuedWrite("one"));
  await tab.queue.queuePush(same, queuedWrite("two"));
  expect(await labels()).toEqual(["one", "two"]);
  // Set only after the first listing, so it shows that the second one is answered without reading
  // the rows again.
  const readRows = vi.spyOn(IDBObjectStore.prototype, "getAll");
  expect(await labels()).toEqual(["one", "two"]);
  expect(readRows).not.toHaveBeenCalled();

  await tab.queue.queueDelete(same, 1);
  expect(await labels()).toEqual(["two"]);
  tab.close();

  // A new database counts from 1 again.
  await wipeOfflineStore();
  scope = writeScope("clinic", "sara");
  await queuePush(scope, queuedWrite("of the next stay"));
  // This write gets number 2, which "two" had in the wiped database. If opened writes were
  // remembered by number alone, the list would show "two" here.
  await queuePush(scope, queuedWrite("and another"));
  await queueDelete(scope, 1);
  expect(await labels()).toEqual(["and another"]);
});

test("the attention list shows the newest entry first", async () => {
  await attentionAdd(scope, refused("old"));
  vi.setSystemTime(6000);
  await attentionAdd(scope, refused("new"));
  const [first, second] = await attentionList(scope);
  // The id starts with the time of the entry, followed by a random part, so entries of one moment
  // normally differ.
  expect(first).toEqual({ ...refused("new"), id: expect.stringMatching(/^6000-[0-9a-z]{1,8}$/), ts: 6000 });
  await attentionDelete(scope, first?.id ?? "");
  expect(await attentionList(scope)).toEqual([second]);
});

test("a write moves to the attention list and back", async () => {
  await queuePush(scope, queuedWrite("one"));
  await queuePush(scope, queuedWrite("two"));
  expect(await queueToAttention(scope, 1, refused("one"))).toBe(true);
  // Number 1 has already left the queue. The count of 1 below shows that the repeated move added
  // no second entry.
  expect(await queueToAttention(scope, 1, refused("one"))).toBe(false);
  const [entry] = await attentionList(scope);
  expect(await attentionCount(scope)).toBe(1);

  expect(await attentionToQueue(scope, entry?.id ?? "", queuedWrite("one again"))).toBe(true);
  expect(await attentionToQueue(scope, entry?.id ?? "", queuedWrite("one again"))).toBe(false);
  expect(await attentionCount(scope)).toBe(0);
  // The write that came back has a new number, so it stands behind "two", although it was first
  // originally.
  expect((await queueList(scope)).map(({ write }) => write.label)).toEqual(["two", "one again"]);
});

test("a write stays in the queue when its entry for the attention list can't be stored", async () => {
  // Two entries of one moment get the same id here, so the device store refuses the second.
  vi.spyOn(Math, "random").mockReturnValue(0.5);
  await attentionAdd(scope, refused("other"));
  await queuePush(scope, queuedWrite("one"));
  // The refused entry also undoes the removal from the queue. Both counts are 1: the write still
  // waits, and only "other" is on the list.
  expect(await queueToAttention(scope, 1, refused("one"))).toBe(false);
  expect([await queueCount(scope), await attentionCount(scope)]).toEqual([1, 1]);
});

test("when the removal of the last write can't be stored, the device remembers that it holds one", async () => {
  await queuePush(scope, queuedWrite("one"));
  // Collects the transactions that are begun, so that the mock below can get hold of the latest
  // one.
  const begin = vi.spyOn(IDBDatabase.prototype, "transaction");
  // Removes the note as asked, then aborts the transaction that was to delete the write. This is
  // the awkward moment when the note is gone but the write is still stored.
  vi.spyOn(Storage.prototype, "removeItem").mockImplementationOnce((key) => {
    delete localStorage[key];
    begin.mock.results.at(-1)?.value.abort();
  });
  expect(await queueDelete(scope, 1)).toBe(false);
  // The aborted transaction leaves the write in the queue, so the note must be there again.
  // Otherwise the device would seem to hold nothing unsent.
  expect([await queueCount(scope), mayHoldUnsent(scope.db)]).toEqual([1, true]);
});
