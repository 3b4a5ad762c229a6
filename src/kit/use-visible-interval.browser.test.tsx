import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { useVisibleInterval } from "./use-visible-interval.ts";

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function Screen({ run }: { run: () => void }) {
  useVisibleInterval(run, 30_000);
  return null;
}

test("it rests while the page is hidden, and catches up once", async () => {
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(false);
  const see = (isSeen: boolean) => {
    hidden.mockReturnValue(!isSeen);
    document.dispatchEvent(new Event("visibilitychange"));
    vi.advanceTimersByTime(0);
  };
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"] });
  const [first, run] = [vi.fn(), vi.fn()];
  const screen = await render(<Screen run={first} />);
  await screen.rerender(<Screen run={run} />);
  vi.advanceTimersByTime(60_000);
  expect(run).toHaveBeenCalledTimes(2);

  vi.advanceTimersByTime(20_000);
  see(false);
  see(true);
  expect(run).toHaveBeenCalledTimes(2);
  vi.advanceTimersByTime(10_000);
  expect(run).toHaveBeenCalledTimes(3);

  see(false);
  vi.advanceTimersByTime(300_000);
  expect(run).toHaveBeenCalledTimes(3);
  see(true);
  expect(run).toHaveBeenCalledTimes(4);
  await screen.unmount();
  vi.advanceTimersByTime(60_000);
  expect(run).toHaveBeenCalledTimes(4);
  expect(first).not.toHaveBeenCalled();
});
