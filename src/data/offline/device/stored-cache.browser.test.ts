/*
 * These tests cover the stored copies of server answers: how they are found, sealed, replaced,
 * changed and evicted. They go through `cachePut`, `cacheGet` and `cachePatch`, and open the
 * database directly where the stored row itself matters. The clock stands still at 5000 unless a
 * test moves it, because ages decide which answer wins. Somebody must be signed in, or `cachePut`
 * stores nothing.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { noteOrigin } from "../../requests/held-answers.ts";
import { type OfflineScope, writeScope } from "../scope.ts";
import { clearDevice, delayNext, openStubbornly, rowsOf, signIn } from "./device-fixture.ts";
import { cacheGet, cachePatch, cachePut } from "./stored-cache.ts";

let scope: OfflineScope;

beforeEach(async () => {
  // Only `Date` is faked. IndexedDB, encryption and timers go on as usual.
  vi.useFakeTimers({ toFake: ["Date"], now: 5000 });
  await clearDevice();
  signIn("sara");
  scope = writeScope("clinic", "sara");
});
afterEach(() => vi.useRealTimers());

/**
 * The group is the part of the key before the bar: "getPatient|p1" is in "getPatient". Tests that
 * need a group that doesn't match call the cache functions directly.
 */
const read = async (key: string) => (await cacheGet(scope, key.split("|")[0] ?? "", key))?.value;
const put = (key: string, value: unknown, ts?: number) =>
  cachePut(scope, key.split("|")[0] ?? "", key, value, ts);

test("a copy is found by its key, in its group and scope", async () => {
  await put("getPatient|p1", { name: "سارة" });
  expect(await cacheGet(scope, "getPatient", "getPatient|p1")).toEqual({ value: { name: "سارة" }, ts: 5000 });
  expect(await cacheGet(scope, "getStaff", "getPatient|p1")).toBeNull();
  expect(await cacheGet(writeScope("clinic", "ali"), "getPatient", "getPatient|p1")).toBeNull();

  // The id of a row is made from scope and key, without the group. So this replaces the row under
  // its new group, and the old group no longer finds it.
  await cachePut(scope, "getStaff", "getPatient|p1", "moved", 7);
  expect(await cacheGet(scope, "getPatient", "getPatient|p1")).toBeNull();
  expect(await cacheGet(scope, "getStaff", "getPatient|p1")).toEqual({ value: "moved", ts: 7 });
});

test("an answer replaces the copy, unless a write was answered since it was asked for", async () => {
  await put("getMx|p1", "old", 1);
  // The time of the change, 5000, is fixed at this call, before the clock moves on to 6000.
  const isChanged = cachePatch(scope, "getMx", "getMx|p1", () => "changed");
  // Screens ask again while the copy is still being changed.
  vi.setSystemTime(6000);
  await isChanged;
  // Asked for at 4999, before the change at 5000, so it is dropped. The next one, from 5000
  // exactly, is not older than the change and is stored.
  await put("getMx|p1", "from before", 4999);
  expect(await read("getMx|p1")).toBe("changed");
  await put("getMx|p1", "new", 5000);
  expect(await read("getMx|p1")).toBe("new");
});

test("a copy that an earlier version changed for a write that waited is read as the clinic has it", async () => {
  await put("getTeeth|p1", "the clinic's");
  const db = await openStubbornly(scope.db);
  const [clinics] = await rowsOf(db);
  await put("getTeeth|p1", "changed here");
  const [changed] = await rowsOf(db);
  const tx = db.transaction("cache", "readwrite");
  // Rebuilds the older form of a row: `env` holds the changed value and `before` the clinic's.
  // Both were sealed for the same row id, so both can be opened.
  tx.objectStore("cache").put({ ...changed, before: clinics?.env });
  await new Promise((done) => tx.addEventListener("complete", done));
  db.close();
  expect(await read("getTeeth|p1")).toBe("the clinic's");
  // The change starts from `before` and stores the row without it. Otherwise the next read would
  // still find the old value there.
  expect(await cachePatch(scope, "getTeeth", "getTeeth|p1", (value) => `${value}, taken`)).toBe(1);
  expect(await read("getTeeth|p1")).toBe("the clinic's, taken");
});

test("neither key nor value is stored as plain text", async () => {
  await put("getPatient|pending:77", { name: "Sara Ahmed" });
  const db = await openStubbornly(scope.db);
  const [row] = await rowsOf(db);
  db.close();
  // Group and age stay readable, since rows are looked up by group and compared by age without
  // being opened. `kept` is set because of the pending patient in the key.
  expect(row).toEqual({
    id: expect.stringMatching(/^[0-9a-f]{64}$/),
    g: "getPatient",
    ts: 5000,
    kept: 1,
    env: { v: 1, iv: expect.any(ArrayBuffer), ct: expect.any(ArrayBuffer) },
  });
  const env = row?.env as { ct: ArrayBuffer } | undefined;
  expect(new TextDecoder().decode(env?.ct)).not.toMatch(/Sara|pending/);
});

test("a long list is stored sealed in a file", async () => {
  const people = Array.from({ length: 2000 }, (_, id) => ({ id, name: "Sara Ahmed" }));
  await put("listPatients|", people);
  expect(await read("listPatients|")).toEqual(people);
  const db = await openStubbornly(scope.db);
  const [row] = await rowsOf(db);
  db.close();
  // The ciphertext of a short value is an `ArrayBuffer`, as in the test above, but here it is a
  // `Blob`.
  const env = row?.env as { ct: Blob } | undefined;
  expect(env?.ct.size).toBeGreaterThan(10_000);
  expect(await env?.ct.text()).not.toContain("Sara");
});

test("the oldest copies above 400 are deleted, but never the session or a patient made on this device", async () => {
  await put("getSession", "session", 1);
  await put("getTeeth|pending:1", "teeth", 2);
  // The ages run from 11 to 411. These 401 copies are one too many, so only "p1" goes. If the two
  // kept rows counted towards the 400, "p2" would be gone too.
  for (let patient = 1; patient <= 401; patient += 1)
    await put(`getTeeth|p${patient}`, patient, 10 + patient);
  expect(await Promise.all(["getSession", "getTeeth|pending:1"].map(read))).toEqual(["session", "teeth"]);
  expect(await Promise.all(["p1", "p2", "p401"].map((id) => read(`getTeeth|${id}`)))).toEqual([
    undefined,
    2,
    401,
  ]);

  // With age 3 it is older than "p2" with 12, so the copy just stored is itself the one to go.
  await put("getTeeth|late", "older than all others", 3);
  expect(await read("getTeeth|late")).toBeUndefined();

  // The clock was set back: a new copy still counts as the newest.
  vi.setSystemTime(100);
  // It gets age 100, while "p91" to "p401" have 101 to 411. By the bare numbers it would be older
  // than those.
  await put("getTeeth|now", "new");
  expect(await read("getTeeth|now")).toBe("new");
});

test("a change affects only the matching copies, and they keep their age", async () => {
  for (const key of ["getTeeth|p1", "getTeeth|p2", "getVisits|p1"]) await put(key, [key], 1);
  const add = (list: unknown) => [...(list as string[]), "added"];

  // A function as matcher reads the whole group and opens each copy to see its key. A key given as
  // text, as two lines below, fetches just that row.
  expect(await cachePatch(scope, "getTeeth", (key) => key === "getTeeth|p1", add)).toBe(1);
  expect(await cachePatch(scope, "getTeeth", () => false, add)).toBe(0);
  expect(await cachePatch(scope, "getVisits", "getVisits|p1", add)).toBe(1);
  expect(await cacheGet(scope, "getTeeth", "getTeeth|p1")).toEqual({
    value: ["getTeeth|p1", "added"],
    ts: 1,
  });
  expect(await read("getTeeth|p2")).toEqual(["getTeeth|p2"]);
  expect(await read("getVisits|p1")).toEqual(["getVisits|p1", "added"]);
});

test("when a change fails on one copy, the other copies stay changed", async () => {
  await put("getTeeth|p1", 1);
  await put("getTeeth|p2", 2);
  let calls = 0;
  const failSecond = () => {
    calls += 1;
    if (calls === 2) throw new Error("not a list");
    return "changed";
  };
  expect(await cachePatch(scope, "getTeeth", () => true, failSecond)).toBe(1);
  // The rows come in the order of their hashed ids, so which of the two is changed first isn't
  // known here.
  expect([await read("getTeeth|p1"), await read("getTeeth|p2")]).toContain("changed");
});

test("fresh data that arrives during a change is changed too, not lost", async () => {
  await put("getTeeth|p1", "old");
  // Holds up the sealing of the changed value, so that the next `put` gets in between the read and
  // the write of the change.
  const sealing = delayNext(window, "encrypt");
  const patch = cachePatch(
    scope,
    "getTeeth",
    () => true,
    (value) => `${value}, changed`,
  );
  await sealing.reached;
  await put("getTeeth|p1", "fresh", 6000);
  sealing.goOn();
  // The first round finds another row than it had read and counts 0. The second changes "fresh"
  // and counts 1, so the copy isn't counted twice.
  expect(await patch).toBe(1);
  expect(await cacheGet(scope, "getTeeth", "getTeeth|p1")).toEqual({ value: "fresh, changed", ts: 6000 });
});

test("a copy that the clinic calls unchanged during a change counts as read then", async () => {
  const list = ["as it was again"];
  // Only a value with a noted origin is remembered after sealing. That lets the second `put` of
  // the same object renew the age without sealing it again.
  noteOrigin(list, { path: "/teeth", tag: "1" });
  await put("getTeeth|p1", list, 1);
  const sealing = delayNext(window, "encrypt");
  // The first run sees age 1 and answers "changed". The renewal to 6 makes that result void
  // although the envelope is the same, and the second run sees 6 and leaves the copy alone.
  const patch = cachePatch(scope, "getTeeth", "getTeeth|p1", (value, _key, ts) =>
    ts < 5 ? "changed" : value,
  );
  await sealing.reached;
  await put("getTeeth|p1", list, 6);
  sealing.goOn();
  await patch;
  expect(await cacheGet(scope, "getTeeth", "getTeeth|p1")).toEqual({ value: list, ts: 6 });
});
