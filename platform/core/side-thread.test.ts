import { expect, test } from "vitest";
import { besideOthers, besideServer } from "./side-thread.ts";

const script = new URL(
  `data:text/javascript,${encodeURI(`
  import { parentPort } from "node:worker_threads";
  parentPort.on("message", (task) => {
    while (task === "endless");
    parentPort.postMessage(task);
  });`)}`,
);

test("work without an end is given up, and the next is done", async () => {
  const doBeside = besideServer<string, string>(script);
  const endless = doBeside("endless", 1500);
  const next = doBeside("next");
  await expect(endless).rejects.toThrow("aborted");
  expect(await next).toBe("next");
});

test("work without an end keeps only its own name's waiting", async () => {
  const threadOf = besideOthers<string, string>(script);
  const answered: string[] = [];
  const note = (task: string) => () => answered.push(task);
  await Promise.all([
    threadOf("one")("endless", 1500).catch(note("endless")),
    threadOf("one")("its next").then(note("its next")),
    threadOf("other")("another").then(note("another")),
  ]);
  expect(answered).toEqual(["another", "endless", "its next"]);
});
