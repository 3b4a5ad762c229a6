/*
 * A thread that never answers its first task must be ended after the limit, and the task queued
 * behind it done on a new one.
 */
import { expect, test } from "vitest";
import { besideServer } from "./side-thread.ts";

const script = `
  import { parentPort } from "node:worker_threads";
  parentPort.on("message", (task) => {
    while (task === "endless");
    parentPort.postMessage(task);
  });`;

test("work without an end is given up, and the next is done", async () => {
  // The 1500 ms include the start of the thread.
  const doBeside = besideServer<string, string>(new URL(`data:text/javascript,${encodeURI(script)}`), 1500);
  const endless = doBeside("endless");
  const next = doBeside("next");
  await expect(endless).rejects.toThrow("aborted");
  expect(await next).toBe("next");
});
