/*
 * Draws one line in both directions and compares the parts by their measured place, because the
 * text content is the same whichever way they are laid out.
 */
import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { joinParts } from "./join-parts.tsx";

test.each([
  ["rtl", ["14:05", "3", "Sara Ali", "وصل"]],
  ["ltr", ["وصل", "Sara Ali", "3", "14:05"]],
])("in a line that is %s the parts keep their order, and empty ones are left out", async (dir, fromLeft) => {
  const { container } = await render(
    <p dir={dir}>{joinParts(["وصل", "", "Sara Ali", null, 3, undefined, " ", "14:05"])}</p>,
  );
  expect(container.textContent).toBe("وصل · Sara Ali · 3 · 14:05");
  const parts = [...container.querySelectorAll("bdi")].map((part) => ({
    text: part.textContent,
    left: part.getBoundingClientRect().left,
  }));
  // Sorted from the left, a line that is rtl gives its parts in reverse.
  expect(parts.sort((a, b) => a.left - b.left).map(({ text }) => text)).toEqual(fromLeft);
});
