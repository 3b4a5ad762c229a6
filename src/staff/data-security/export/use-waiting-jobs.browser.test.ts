/*
 * Drives the hook with a faked clock and an `ask` whose answers the test gives by hand, so both
 * the pauses and the waiting for an answer can be measured. `pass` moves the clock and returns
 * every question so far as one string.
 */
import { expect, test, vi } from "vitest";
import { renderHook } from "vitest-browser-react";
import { useWaitingJobs } from "./use-waiting-jobs.ts";

test("waiting jobs take turns, one answer after the other, with growing pauses, until the screen is left", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const asked: string[] = [];
  // Each question replaces this, so `answer.resolve()` settles the newest one only.
  let answer = Promise.withResolvers<void>();
  const ask = (id: string) => {
    asked.push(id);
    answer = Promise.withResolvers();
    return answer.promise;
  };
  const { rerender, unmount } = await renderHook((jobs?: string[]) => useWaitingJobs(jobs ?? [], ask), {
    initialProps: ["first"],
  });
  const pass = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    return asked.join(" ");
  };
  expect(await pass(1_699)).toBe("");
  expect(await pass(1)).toBe("first");

  // Another job comes while the first one is being prepared.
  await rerender(["second", "first"]);
  // The new list's pause is long over, but its question waits for the first answer.
  expect(await pass(60_000)).toBe("first");
  answer.resolve();
  await vi.waitFor(() => expect(asked.join(" ")).toBe("first second"));
  answer.resolve();
  await rerender(["second", "first"]);
  expect(await pass(1_700)).toBe("first second first");
  answer.resolve();
  await rerender(["second", "first"]);
  // With two jobs, `times` 2 begins round 1, so the pause is 1,700 × 2 = 3,400 ms.
  expect(await pass(3_399)).toBe("first second first");
  expect(await pass(1)).toBe("first second first second");

  answer.resolve();
  await unmount();
  expect(await pass(600_000)).toBe("first second first second");
});
