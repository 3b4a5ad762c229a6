/*
 * Checks on a faked clock that a second toast cancels the first one's timer: said at 2000, it
 * outlives 2600, is still there at 4599 and is gone at 4600.
 */
import { afterEach, expect, test, vi } from "vitest";
import { renderHook } from "vitest-browser-react";
import { useToast } from "./use-toast.ts";

afterEach(() => vi.useRealTimers());

test("a toast stays for its whole time, and a new one takes its place for a whole time of its own", async () => {
  vi.useFakeTimers();
  const { result, act } = await renderHook(() => useToast());
  await act(() => result.current.showToast("Saved"));
  await act(() => vi.advanceTimersByTime(2000));
  await act(() => result.current.showToast("Not saved"));
  await act(() => vi.advanceTimersByTime(2599));
  expect(result.current.toast).toBe("Not saved");
  await act(() => vi.advanceTimersByTime(1));
  expect(result.current.toast).toBeNull();
});
