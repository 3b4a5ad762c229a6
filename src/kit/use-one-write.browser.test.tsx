/*
 * Each test holds a write open with a promise that it settles itself, so that a second `run`
 * surely arrives while the first is under way. The results of `run` show which write was let in,
 * and `busy` or `isBusy` show what the component sees after the render.
 */
import { expect, test, vi } from "vitest";
import { renderHook } from "vitest-browser-react";
import { useOneWrite } from "./use-one-write.ts";

test("a second press writes nothing, and after a failure the next one writes again", async () => {
  const { result, act } = await renderHook(useOneWrite);
  // This `run` serves the whole test, also after later renders: it finds the running writes in a
  // ref, not in the state of its own render.
  const { run } = result.current;
  const write = Promise.withResolvers<string>();
  const send = vi.fn(() => write.promise);
  let first: Promise<unknown> | undefined;
  await act(async () => {
    first = run(send);
    expect(await run(send)).toBeUndefined();
  });
  expect(result.current.busy).toBe(true);
  // The rejection is awaited inside `act`, so the state that `run` sets in its `finally` is
  // rendered before `busy` is read.
  await act(async () => {
    write.reject(new Error("refused"));
    await expect(first).rejects.toThrow("refused");
  });
  expect([send.mock.calls.length, result.current.busy]).toEqual([1, false]);
  await act(async () => expect(await run(async () => "saved")).toBe("saved"));
});

test("two things can be written at once, each by one write", async () => {
  const { result, act } = await renderHook(useOneWrite);
  const slow = Promise.withResolvers<void>();
  await act(async () => {
    void result.current.run(() => slow.promise, "16");
    expect(await result.current.run(async () => "again", "16")).toBeUndefined();
    expect(await result.current.run(async () => "saved", "26")).toBe("saved");
  });
  expect(["16", "26"].map(result.current.isBusy)).toEqual([true, false]);
  await act(async () => slow.resolve());
  expect(result.current.isBusy("16")).toBe(false);
});
