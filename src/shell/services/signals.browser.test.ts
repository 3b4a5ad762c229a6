/*
 * Runs the page-wide signals in a browser: one test drives the count of waiting requests through a
 * table of reports, the other counts how often listeners hear a broadcast. The count lives in its
 * module and carries over from row to row, so the order of the table matters.
 */
import { expect, test, vi } from "vitest";
import { renderHook } from "vitest-browser-react";
import { broadcastPasswordRequestsChanged, onPasswordRequestsChanged } from "./password-requests-signal.ts";
import { countWaitingRequests, reportWaitingRequests, useWaitingRequests } from "./waiting-requests.ts";

test("badges show the number of waiting requests, and draw anew only when it changes", async () => {
  const list = (["requested", "booked", "requested", "canceled"] as const).map((status) => ({ status }));
  expect(countWaitingRequests(list)).toBe(2);

  const draw = vi.fn(useWaitingRequests);
  const { act, result } = await renderHook(draw);
  expect(result.current).toBe(0);
  // Each row holds the report, the number then shown and the redraws. Null turns the initial 0
  // into null, but after 3 it keeps 3.
  for (const [reported, shown, draws] of [
    [null, null, 1],
    [3, 3, 1],
    [3, 3, 0],
    [null, 3, 0],
    [3.9, 3, 0],
    [-4, 0, 1],
    [Number.NaN, 0, 0],
    [2.9, 2, 1],
    ["many" as unknown as number, 0, 1],
  ] as const) {
    draw.mockClear();
    await act(() => reportWaitingRequests(reported));
    expect([reported, result.current, draw.mock.calls.length]).toEqual([reported, shown, draws]);
  }
});

test("each listener hears of decided password requests until it stops listening", () => {
  const listener = vi.fn();
  // Both registrations count, since each wraps the listener in a new function. Stopping the first
  // twice removes it once, so the calls go from 2 to 3.
  const stops = [onPasswordRequestsChanged(listener), onPasswordRequestsChanged(listener)];
  broadcastPasswordRequestsChanged();
  expect(listener.mock.calls).toEqual([[], []]);
  stops[0]?.();
  stops[0]?.();
  broadcastPasswordRequestsChanged();
  expect(listener).toHaveBeenCalledTimes(3);
  stops[1]?.();
  broadcastPasswordRequestsChanged();
  expect(listener).toHaveBeenCalledTimes(3);
});
