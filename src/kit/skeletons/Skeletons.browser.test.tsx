/*
 * Renders the shapes in a browser to check the widths of the lines, and that the label is all that
 * reaches the accessibility tree.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { SkeletonCard, SkeletonLines, SkeletonRow, SkeletonScreen, SkeletonSection } from "./Skeletons.tsx";

// The last line is the short one, whatever the number. Given widths are cut to `n`, so "30%" is
// dropped, and the number 40 becomes pixels.
test.each([
  [{}, ["100%", "88%", "62%"]],
  [{ n: 4 }, ["100%", "88%", "100%", "62%"]],
  [{ n: 2, widths: ["10%", 40, "30%"] }, ["10%", "40px"]],
])("lines with %j are as wide as text", async (props, widths) => {
  const { container } = await render(<SkeletonLines {...props} />);
  const bars = [...container.querySelectorAll<HTMLElement>("[data-skeleton-block]")];
  expect(bars.map(({ style }) => style.width)).toEqual(widths);
});

test("a screen reader hears the label and nothing else", async () => {
  await render(
    <SkeletonScreen label="Loading…">
      <SkeletonSection name="visits">
        <SkeletonCard>
          <SkeletonRow />
        </SkeletonCard>
      </SkeletonSection>
    </SkeletonScreen>,
  );
  const screen = page.getByRole("status");
  await expect.element(screen).toMatchAriaInlineSnapshot(`- status: Loading…`);
  // The label stays in the page for screen readers, but takes up only one pixel in width.
  expect(page.getByText("Loading…").element().getBoundingClientRect().width).toBe(1);
});
