/*
 * Compares the bytes of `longJson` with `JSON.stringify`, and checks that other tasks get their
 * turn during a long list.
 */
import { expect, test } from "vitest";
import { longJson } from "./long-json.ts";

/**
 * 1001 rows make pieces of 500, 500 and 1. The undefined row must become null, as in JSON.
 */
const people = Array.from({ length: 1001 }, (_, n) =>
  n === 700 ? undefined : { id: n, name: `"علي", ${n}` },
);

test.each([
  ["a long list in a record", { gone: undefined, k: "all", v: people, lost: undefined, end: 1 }],
  ["a short one", { k: "two", v: people.slice(0, 2) }],
  ["a list by itself", people],
  ["a text", "text"],
  ["nothing", null],
])("writes %s as JSON does", async (_, value) => {
  expect(new TextDecoder().decode(await longJson(value))).toBe(JSON.stringify(value));
});

test("lets others in while it writes", async () => {
  let tasks = 0;
  const count = setInterval(() => tasks++, 0);
  await longJson({ v: Array.from({ length: 50_000 }, (_, id) => ({ id, name: "زينب الجبوري" })) });
  clearInterval(count);
  expect(tasks).toBeGreaterThan(1);
});
