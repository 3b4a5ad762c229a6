/*
 * Renders the three tones of `Pill` in a real browser and compares the colours that the browser
 * computes.
 */
import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { Pill } from "./Pill.tsx";

test("what is live, a draft and archived can be told apart without reading", async () => {
  // The colours come from custom properties that the pills inherit. Each gets a value of its own
  // here.
  const { container } = await render(
    <div
      style={{ "--ok": "green", "--ink-soft": "gray", "--chip-bg": "silver", "--card-bg": "white" } as object}
    >
      <Pill tone="live">Live</Pill>
      <Pill tone="draft">Draft</Pill>
      <Pill tone="archived">Archived</Pill>
    </div>,
  );
  const looks = [...container.querySelectorAll("span")].map((pill) => {
    const { color, backgroundColor } = getComputedStyle(pill);
    return `${color} on ${backgroundColor}`;
  });
  // A set drops equal strings, so two pills with the same text and background colours would leave
  // fewer than three.
  expect(new Set(looks).size).toBe(3);
});
