/*
 * Checks the queue behind `writeNewest` with writes that the tests settle by hand, so they decide
 * when each one succeeds, fails or stays unanswered. The queue outlives a single test, so each
 * test uses thing names of its own.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { ANSWER_LIMIT_MS } from "../../../../../data/offline/writes/answer-limit.ts";
import { writeNewest } from "./newest-write.ts";

/**
 * `sent` grows only when a write really starts, so `texts` shows which texts were sent and in what
 * order, not which were asked for.
 */
function typeInto(thing: string) {
  const sent: { text: string; end: PromiseWithResolvers<string> }[] = [];
  const type = (text: string) =>
    writeNewest(thing, () => {
      const end = Promise.withResolvers<string>();
      sent.push({ text, end });
      return end.promise;
    });
  const texts = () => sent.map(({ text }) => text);
  return { type, sent, texts };
}

test("one text is written at a time, of those that wait only the newest, and only its outcome counts", async () => {
  const { type, sent, texts } = typeInto("photo");
  const first = type("a");
  await expect.poll(texts).toEqual(["a"]);
  const [second, third] = [type("ab"), type("abc")];
  sent[0]?.end.reject(new Error("lost"));
  expect(await first).toBe(false);
  expect(await second).toBe(false);
  await expect.poll(texts).toEqual(["a", "abc"]);
  sent[1]?.end.resolve("saved");
  expect(await third).toBe(true);

  // With nothing newer waiting, the failure reaches the caller. The lost "a" above only gave
  // false.
  const refused = type("abcd");
  await expect.poll(texts).toHaveLength(3);
  sent[2]?.end.reject(new Error("refused"));
  await expect(refused).rejects.toThrow("refused");
});

test("texts of different things don't wait for each other", async () => {
  const [photo, scan] = [typeInto("photo 2"), typeInto("scan 2")];
  void photo.type("a");
  void scan.type("b");
  await expect.poll(() => [...photo.texts(), ...scan.texts()]).toEqual(["a", "b"]);
});

test("a write that is never answered, as after the loss of a session, doesn't hold up the next for ever", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { type, texts } = typeInto("photo 3");
  void type("a");
  // Lets "a" start, and with it its time limit, before "ab" is asked for.
  await vi.advanceTimersByTimeAsync(0);
  void type("ab");
  await vi.advanceTimersByTimeAsync(ANSWER_LIMIT_MS);
  expect(texts()).toEqual(["a", "ab"]);
});
