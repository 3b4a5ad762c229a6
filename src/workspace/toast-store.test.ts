import { afterEach, expect, test, vi } from "vitest";
import { toastStore } from "./toast-store.ts";

afterEach(() => vi.useRealTimers());

test("a toast stays for its whole time, and a new one takes its place for a whole time of its own", () => {
  vi.useFakeTimers();
  const { shown, showToast } = toastStore();
  showToast("Saved");
  vi.advanceTimersByTime(2000);
  showToast("Sent");
  vi.advanceTimersByTime(2599);
  expect(shown.read()).toBe("Sent");
  vi.advanceTimersByTime(1);
  expect(shown.read()).toBeNull();
});
