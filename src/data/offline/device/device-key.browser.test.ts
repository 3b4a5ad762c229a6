/*
 * Tests the scope keys and the envelopes sealed with them on the browser's own IndexedDB and Web
 * Crypto. Other tabs are frames with modules of their own, so they share the key database but no
 * variables. They also read the test's clock, which moves for all at once.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { clearDevice, openTab, WEEK_MS } from "./device-fixture.ts";
import { deriveStoreKey, loadScopeKey } from "./device-key.ts";
import { cacheRecordId, openEnvelope, sealEnvelope } from "./envelope.ts";

beforeEach(async () => {
  // Only the date is faked; timers keep running.
  vi.useFakeTimers({ toFake: ["Date"] });
  await clearDevice();
});
afterEach(() => vi.useRealTimers());

test("tabs that need a key at the same time get the same one, for a week", async () => {
  const tabs = await Promise.all([openTab(), openTab()]);
  const loadAll = async () => {
    const pages = [...tabs.map(({ keys }) => keys.loadScopeKey), loadScopeKey, loadScopeKey];
    const keys = await Promise.all(pages.map((load) => load("clinic:sara")));
    expect(new Set(keys.map(({ id }) => id)).size).toBe(1);
    return keys;
  };
  const first = await loadAll();
  // Several callers may derive a key, but the record is looked up again inside the write
  // transaction, so one key is stored and the others adopt it.
  expect(first.filter(({ fresh }) => fresh)).toHaveLength(1);
  vi.setSystemTime(Date.now() + WEEK_MS - 1);
  expect((await loadAll())[0]?.id).toBe(first[0]?.id);

  // Now the time equals `expiresAt`, which no longer counts as valid.
  vi.setSystemTime(Date.now() + 1);
  const second = await loadAll();
  expect(second[0]?.id).not.toBe(first[0]?.id);
  expect(second.filter(({ fresh }) => fresh)).toHaveLength(1);
  for (const tab of tabs) tab.close();
});

test("a key can't be exported", async () => {
  const { key } = await loadScopeKey("clinic:sara");
  expect(key.usages.toSorted()).toEqual(["decrypt", "encrypt"]);
  await expect(crypto.subtle.exportKey("raw", key)).rejects.toThrow();
});

test("an envelope opens only with its own key and context, and only unchanged", async () => {
  const key = await deriveStoreKey("clinic:sara");
  const value = { name: "سارة", visits: [1, null] };
  const [one, other] = [await sealEnvelope(key, "queue", value), await sealEnvelope(key, "queue", value)];
  expect(await openEnvelope(key, "queue", one)).toEqual(value);
  expect(new Uint8Array(one.iv)).not.toEqual(new Uint8Array(other.iv));

  expect(await openEnvelope(key, "meta:queue", one)).toBeNull();
  // The same scope gives another key here, because each derivation starts from new random bytes.
  expect(await openEnvelope(await deriveStoreKey("clinic:sara"), "queue", one)).toBeNull();
  expect(await openEnvelope(key, "queue", { ...one, iv: other.iv })).toBeNull();
  expect(await openEnvelope(key, "queue", { ...one, v: 2 as 1 })).toBeNull();
  expect(await openEnvelope(key, "queue", undefined)).toBeNull();
});

test("a copy's id is a digest of its scope and key", async () => {
  // Written out in full, because copies already stored are found by this id: a changed separator
  // or order would miss them.
  expect(await cacheRecordId("clinic:sara", "getStaff")).toBe(
    "41f3fcb13235d9bc74197383bbff260c10692f47cf3b275a17c07de54839532a",
  );
});
