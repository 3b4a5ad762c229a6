/*
 * Lets other code compete with `ViewportLock` for the viewport tag. A single change has to be
 * corrected, but an opponent that answers every correction must not keep the page busy.
 */
import { afterEach, expect, it, vi } from "vitest";
import { render } from "vitest-browser-react";
import { ViewportLock } from "./ViewportLock.tsx";

/**
 * Looked up anew at each call, because a removed tag may come back as another element.
 */
const viewport = () => document.head.querySelector<HTMLMetaElement>('meta[name="viewport"]');
const LOCKED = /maximum-scale=1, user-scalable=no$/;

afterEach(() => vi.useRealTimers());

it("restores the page's first viewport when other code changes or removes the tag", async () => {
  const first = viewport()?.content;
  await render(<ViewportLock />);
  const locked = viewport()?.content;
  expect(locked).toMatch(LOCKED);
  expect(locked).toContain(first);

  (viewport() as HTMLMetaElement).content = "width=500";
  await vi.waitFor(() => expect(viewport()?.content).toBe(locked));
  viewport()?.remove();
  await vi.waitFor(() => expect(viewport()?.content).toBe(locked));
});

it("gives up for a second when other code undoes every correction", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  await render(<ViewportLock />);
  const tag = viewport() as HTMLMetaElement;
  let answers = 0;
  // Answers each correction with a new change, so the two would go on without end if neither gave
  // up.
  const writer = new MutationObserver(() => {
    // The limit only keeps a failing test from hanging.
    if (tag.content !== "width=500" && answers++ < 500) tag.content = "width=500";
  });
  writer.observe(tag, { attributes: true });
  tag.content = "width=500";
  // Mutation observers run as microtasks, so the exchange is over by the next frame.
  await new Promise((resolve) => requestAnimationFrame(resolve));
  writer.disconnect();
  expect(answers).toBeLessThan(50);

  vi.advanceTimersByTime(1000);
  // The writer is disconnected by now, so nothing undoes this correction.
  tag.content = "width=600";
  await new Promise((resolve) => requestAnimationFrame(resolve));
  expect(tag.content).toMatch(LOCKED);
});
