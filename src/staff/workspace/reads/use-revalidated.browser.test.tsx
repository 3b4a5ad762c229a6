/*
 * Mounts a component that does nothing but call the hook, then feeds it results through
 * `announceRevalidated` and looks at which callbacks heard of them. A rerender swaps the matcher
 * and the callbacks halfway, so stale arguments would show up as calls on `first`.
 */
import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { NO_READ_SIGNALS } from "../../../data/offline/reads/read-signals.ts";
import { announceRevalidated, currentRepainter } from "../../../data/offline/reads/revalidation.ts";
import { useRevalidated } from "./use-revalidated.ts";

type Arguments = Parameters<typeof useRevalidated>;
/**
 * A set, so that a returned function whose identity changed between renders would raise its size
 * above 1.
 */
const readers = new Set<ReturnType<typeof useRevalidated>>();

function Screen({ args }: { args: Arguments }) {
  readers.add(useRevalidated(...args));
  return null;
}

test("a screen's latest functions are told of the keys that it shows now, until it is closed", async () => {
  const [first, latest, signals, failed] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()];
  const screen = await render(<Screen args={["getStaff", first]} />);
  announceRevalidated("getStaff", { ok: true, value: 1 });
  announceRevalidated("getComms", { ok: true, value: 2 });
  await screen.rerender(<Screen args={[(key) => key.startsWith("getMx|"), latest, signals, failed]} />);
  announceRevalidated("getStaff", { ok: true, value: 3 });
  announceRevalidated("getMx|p1", { ok: true, value: 4 });
  announceRevalidated("getMx|p1", { ok: false, error: "refused" });
  // The values 2 and 3 are missing from these lists: `getComms` was not accepted at first, and
  // `getStaff` no longer after the rerender.
  expect(first.mock.calls).toEqual([["getStaff", 1]]);
  expect(latest.mock.calls).toEqual([["getMx|p1", 4]]);
  expect(signals.mock.calls).toEqual([[NO_READ_SIGNALS]]);
  expect(failed.mock.calls).toEqual([["getMx|p1", "refused"]]);

  const [read] = readers;
  expect(readers.size).toBe(1);
  // `currentRepainter` gives the matcher while the reader runs it, and null outside, as the next
  // line checks.
  const matcher = read?.(currentRepainter) as (key: string) => boolean;
  expect([matcher("getMx|p2"), matcher("getStaff"), currentRepainter()]).toEqual([true, false, null]);

  await screen.unmount();
  announceRevalidated("getMx|p1", { ok: true, value: 5 });
  expect(latest).toHaveBeenCalledOnce();
});
