/*
 * Runs real worker threads from scripts held in data URLs and watches when their answers come.
 * Such a thread sends its task back, spins on "endless", or tells its thread id. No clock is
 * faked, so the limits pass in real time.
 */
import { expect, test } from "vitest";
import { besideOthers, besideServer } from "./side-thread.ts";

/** `start` is what the thread does before its first task. */
const scriptWith = (start: string) =>
  new URL(
    `data:text/javascript,${encodeURI(`${start}
  import { parentPort, threadId } from "node:worker_threads";
  parentPort.on("message", (task) => {
    while (task === "endless");
    parentPort.postMessage(task === "which thread?" ? threadId : task);
  });`)}`,
  );
const script = scriptWith("");

test("work without an end is given up, and the next is done", async () => {
  const doBeside = besideServer<string, string>(script);
  const endless = doBeside("endless", 1500);
  // It queues behind the endless task, whose failure ends the thread, so a new thread answers it.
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
  // "another" has a thread of its own; "its next" can't begin before the 1500 ms are over.
  expect(answered).toEqual(["another", "endless", "its next"]);
});

test("twenty names at once share three threads, so that they don't fill the memory, and each gets its answer", async () => {
  const threadOf = besideOthers<string, number>(script);
  const names = Array.from({ length: 20 }, (_, place) => `clinic ${place}`);
  const threads = await Promise.all(names.map((name) => threadOf(name)("which thread?")));
  // Three tasks take the free threads, and the other 17 wait for one of them.
  expect(new Set(threads).size).toBe(3);
});

test("a thread that takes long to start leaves its first task the whole time", async () => {
  // The start takes 1500 ms, more than the task's 1000. Even an empty warm-up is sent first, and
  // it has the longer default limit.
  const slowly = scriptWith("const start = Date.now(); while (Date.now() < start + 1500);");
  const doBeside = besideServer<string, string>(slowly, { warmUp: "" });
  expect(await doBeside("a task", 1000)).toBe("a task");
});
