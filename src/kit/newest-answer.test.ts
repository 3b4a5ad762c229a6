/*
 * Holds reads open with promises that the test settles by hand, so that answers arrive in another
 * order than their questions. Each case then looks at which reads give a value, null or an error.
 */
import { expect, test } from "vitest";
import { newestAnswer } from "./newest-answer.ts";

const told = (value: string) => ({ value });

test("a late answer never replaces a newer one, but is shown while there is none", async () => {
  const ask = newestAnswer();
  const reads = [1, 2, 3].map(() => Promise.withResolvers<string>());
  const answers = reads.map(({ promise }) => ask("list", () => promise));
  reads[1]?.resolve("second");
  expect(await answers[1]).toEqual(told("second"));
  // The second read has set `answered` to 2, so turn 1 comes out as null.
  reads[0]?.resolve("first");
  expect(await answers[0]).toBeNull();
  reads[2]?.resolve("third");
  expect(await answers[2]).toEqual(told("third"));
});

test("the answer to an earlier question does not count, even when the new one is still out", async () => {
  const ask = newestAnswer();
  const early = Promise.withResolvers<string>();
  const answer = ask("ab", () => early.promise);
  // The new question sets `answered` to 1 before its own read ends, which already rules out turn
  // 1.
  const next = ask("abc", async () => "those with abc");
  early.resolve("those with ab");
  expect(await answer).toBeNull();
  expect(await next).toEqual(told("those with abc"));
});

test("only the newest read may fail", async () => {
  const ask = newestAnswer();
  const first = Promise.withResolvers<string>();
  const early = ask("list", () => first.promise);
  const newest = ask("list", () => Promise.reject(new Error("refused")));
  await expect(newest).rejects.toThrow("refused");
  first.reject(new Error("too late"));
  expect(await early).toBeNull();
});
