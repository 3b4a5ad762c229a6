/*
 * Tries the hook and its button together at different window widths, with a cap of 5. `List`
 * prints the row count and the `expanded` flag, so each test can read the hook's result as text.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { ShowMore } from "./ShowMore.tsx";
import { useCappedList } from "./use-capped-list.ts";

function List({ length, isAr = false }: { length: number; isAr?: boolean }) {
  const { rows, hidden, expand, expanded } = useCappedList([...Array(length).keys()], 5);
  return (
    <>
      <output>{`${rows.length} rows, all: ${expanded}`}</output>
      <ShowMore hidden={hidden} onClick={expand} isAr={isAr} />
    </>
  );
}

/**
 * An `output` element has the role "status" by itself.
 */
const list = () => page.getByRole("status");
const button = () => page.getByRole("button");

test("a narrow window shows the first rows until somebody asks for the rest", async () => {
  // One pixel below the 768 at which a window counts as wide, so 7 rows become 5 and 2 are hidden.
  await page.viewport(767, 700);
  await render(<List length={7} />);
  await expect.element(list()).toMatchTextContent("5 rows, all: false");
  await expect.element(button()).toMatchTextContent("Show the rest (2)");
  expect(button().element().getBoundingClientRect().height).toBeGreaterThanOrEqual(44);
  await button().click();
  await expect.element(list()).toMatchTextContent("7 rows, all: true");
  await expect.element(button()).not.toBeInTheDocument();
});

test("a wide window shows them all, and a list follows the window", async () => {
  await page.viewport(768, 700);
  await render(<List length={7} isAr />);
  await expect.element(list()).toMatchTextContent("7 rows, all: true");
  await expect.element(button()).not.toBeInTheDocument();
  // Nobody has pressed the button here, so the narrower window shortens the list again.
  await page.viewport(700, 700);
  await expect.element(button()).toMatchTextContent("عرض الباقي (2)");
});

test("a list within its cap has no button", async () => {
  await page.viewport(400, 700);
  await render(<List length={5} />);
  // The cap applies only to more than 5 rows, so exactly 5 count as all, even in a narrow window.
  await expect.element(list()).toMatchTextContent("5 rows, all: true");
  await expect.element(button()).not.toBeInTheDocument();
});
