/*
 * Checks in a real browser that tasks outlive a lost message.
 */
import { expect, test, vi } from "vitest";
import { nextTask } from "./next-task.ts";

test("what waited when somebody left the page goes on when they come back, in its order, though a message was lost", async () => {
  const done: string[] = [];
  // Swallows the first message only. Messages name no task, so the second one runs `first`, and
  // `second` is left without any.
  const lose = vi.spyOn(MessagePort.prototype, "postMessage").mockReturnValueOnce();
  const tasks = ["first", "second"].map((name) => nextTask().then(() => done.push(name)));
  await tasks[0];
  expect(done).toEqual(["first"]);
  dispatchEvent(new PageTransitionEvent("pageshow", { persisted: true }));
  await tasks[1];
  expect(done).toEqual(["first", "second"]);
  lose.mockRestore();
});
