/*
 * Drives the writer with promises that the tests settle by hand, so they decide when each write
 * ends. `sent` lists the writes that have really started, which shows who is still waiting and who
 * was passed over.
 */
import { expect, test } from "vitest";
import { createNewestWriter } from "./newest-write.ts";

function openWriter() {
  const write = createNewestWriter();
  const sent: { text: string; end: PromiseWithResolvers<string> }[] = [];
  const type = (text: string, thing = "photo") =>
    write(thing, () => {
      const end = Promise.withResolvers<string>();
      sent.push({ text, end });
      return end.promise;
    });
  const texts = () => sent.map(({ text }) => text);
  return { type, sent, texts };
}

test("one text is written at a time, of those that wait only the newest, and only its outcome counts", async () => {
  const { type, sent, texts } = openWriter();
  const outcomes = ["a", "ab", "abc"].map((text) => type(text));
  expect(texts()).toEqual(["a"]);
  sent[0]?.end.reject(new Error("lost"));
  expect(await outcomes[0]).toBeNull();
  expect(await outcomes[1]).toBeNull();
  // "ab" never starts, because "abc" took its place in the queue. Polled, since the next write
  // begins only after the waiting promise has resolved.
  await expect.poll(texts).toEqual(["a", "abc"]);
  sent[1]?.end.resolve("saved");
  expect(await outcomes[2]).toEqual({ answer: "saved" });

  const refused = type("abcd");
  // Nothing newer waits this time, so the failure reaches the caller instead of becoming null.
  sent[2]?.end.reject(new Error("refused"));
  await expect(refused).rejects.toThrow("refused");
});

test("texts of different things don't wait for each other", () => {
  const { type, texts } = openWriter();
  void type("a", "photo");
  void type("b", "scan");
  expect(texts()).toEqual(["a", "b"]);
});
