/*
 * Sends values through reading, sealing and opening, with workers and without, and compares the
 * results as JSON. Further tests check that long lists stay out of the page's own `JSON` calls and
 * that errors keep their class.
 */
import { afterEach, expect, test, vi } from "vitest";
import * as here from "./long-values.ts";
import { readJson } from "./read-json.ts";

const all = { ...here, readJson };
const { openValue, sealValue } = here;

afterEach(() => vi.restoreAllMocks());

/**
 * Row 700 becomes null in JSON, and the names hold quotes, commas and letters of several bytes, so
 * careless splitting or joining of the list would show.
 */
const people = Array.from({ length: 5001 }, (_, id) =>
  id === 700 ? undefined : { id, name: `"علي", ${id}`, mobilePhone: "07701234567" },
);

const LONG: [string, unknown][] = [
  ["a long list", people],
  ["a long list in a record", { gone: undefined, k: "all", v: people, end: 1 }],
];
const SHORT: [string, unknown][] = [
  ["a short list in a record", { k: "two", v: people.slice(0, 2) }],
  ["an empty record", {}],
  ["a text", "text"],
  ["nothing", null],
];

async function makeCipher() {
  const key = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, [
    "encrypt",
    "decrypt",
  ]);
  // The `iv` is fixed, but each call makes a new key, and the tests seal once with each.
  return { key, algorithm: { name: "AES-GCM", iv: new Uint8Array(12) } };
}

/** Reads the value from an answer, seals it and opens it again. */
async function passThrough(value: unknown, { readJson, sealValue, openValue } = all): Promise<unknown[]> {
  const cipher = await makeCipher();
  const json = JSON.stringify(value);
  const read = await readJson(new Response(json));
  // Compared as text, because `undefined` comes back as null in a list and is dropped from a
  // record.
  return [read, await openValue(await sealValue(value, cipher), cipher)].map(
    (got) => JSON.stringify(got) === json,
  );
}

test.each([...LONG, ...SHORT])("%s is the same after reading and after sealing", async (_, value) => {
  expect(await passThrough(value)).toEqual([true, true]);
});

test("several long values can be handled at the same time", async () => {
  const values = LONG.map(([, value]) => value);
  expect(await Promise.all([...values, ...values].map((value) => passThrough(value)))).toEqual(
    Array(4).fill([true, true]),
  );
});

test("where no workers are allowed, the page reads and seals by itself", async () => {
  vi.stubGlobal("Worker", undefined);
  // The loaded module may hold an idle worker, which would be used despite the stub. Only a fresh
  // import starts without one.
  vi.resetModules();
  const alone = { ...(await import("./read-json.ts")), ...(await import("./long-values.ts")) };
  expect(await passThrough(people, alone)).toEqual([true, true]);
  vi.unstubAllGlobals();
});

test("the page itself never reads or writes a long list", async () => {
  const cipher = await makeCipher();
  const answer = Response.json(people);
  const [parse, stringify] = [vi.spyOn(JSON, "parse"), vi.spyOn(JSON, "stringify")];
  await readJson(answer);
  await openValue(await sealValue({ v: people }, cipher), cipher);
  // A parsed text counts with its length. A stringified list counts as its joined rows, 16
  // characters for each object with its comma, so more than 625 rows exceed the limit.
  const lengths = [...parse.mock.calls, ...stringify.mock.calls].map(([given]) => String(given).length);
  expect(lengths.filter((length) => length > 10_000)).toEqual([]);
});

test("a long answer that is not JSON gives the same error as a short one", async () => {
  for (const length of [10, 300_000]) {
    // The class matters to callers: `ask` in patient-filters.ts recognises an unreadable answer by
    // `SyntaxError`.
    await expect(readJson(new Response("<".repeat(length)))).rejects.toThrow(SyntaxError);
  }
});
