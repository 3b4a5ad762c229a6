/*
 * Measures the real field in a browser, since its height comes from layout. `Area` fixes font,
 * width and borders, so a height can be worked out: 20px for each line and 4px for the two
 * borders. Cases with one row and with more cover both ways of fitting, by the browser where it
 * can and by script.
 */
import { type ComponentProps, createRef } from "react";
import { afterEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { AutoGrowTextarea } from "./AutoGrowTextarea.tsx";

// The size of the window outlasts a test, and `40vh` depends on it.
afterEach(() => page.viewport(800, 600));

const STYLE = {
  boxSizing: "border-box",
  width: 100,
  border: "2px solid",
  // The letters of every font fit into a line of twice their size, so each line adds exactly 20px.
  font: "10px/20px monospace",
} as const;
const lines = (count: number) => Array(count).fill("line").join("\n");

const Area = (props: Partial<ComponentProps<typeof AutoGrowTextarea>>) => (
  <AutoGrowTextarea aria-label="note" readOnly {...props} style={{ ...STYLE, padding: 0, ...props.style }} />
);
const area = () => page.getByLabelText("note").element() as HTMLTextAreaElement;
/**
 * Both halves are needed: a field fitted by the browser has `overflow-y: auto` even when all its
 * text is visible.
 */
const scrolls = () =>
  getComputedStyle(area()).overflowY === "auto" && area().scrollHeight > area().clientHeight;

// 15 lines would need 304px. In a window 600px high `40vh` is 240px, also the default, and 6rem is
// 96px at the usual 16px. Borders count towards the maximum because of `border-box`.
test.each([
  [undefined, 240],
  ["40vh", 240],
  [120, 120],
  ["6rem", 96],
])("with a maximum height of %s it grows no further and scrolls", async (maxHeight, height) => {
  // The reset above runs only after a test, so the first one has to set the size itself.
  await page.viewport(800, 600);
  await render(<Area value={lines(15)} maxHeight={maxHeight} />);
  expect([area().offsetHeight, scrolls()]).toEqual([height, true]);
});

test("it is as high as its text, and never lower than its rows", async () => {
  const screen = await render(<Area value={lines(15)} maxHeight="none" />);
  expect([area().offsetHeight, scrolls()]).toEqual([304, false]);
  await screen.rerender(<Area value="" maxHeight="none" minRows={2} />);
  // Two empty rows: 2 × 20 + 4 = 44.
  expect([area().offsetHeight, scrolls()]).toEqual([44, false]);
});

test("its least number of rows can change", async () => {
  const screen = await render(<Area value="line" minRows={3} />);
  expect(area().offsetHeight).toBe(64);
  // Without `minRows` it is 1, where a browser that can fit the field takes over from the script;
  // the next step goes back. A height left over from either would show here.
  await screen.rerender(<Area value="line" />);
  expect(area().offsetHeight).toBe(24);
  await screen.rerender(<Area value="line" minRows={3} />);
  expect(area().offsetHeight).toBe(64);
});

// Fields of one row are fitted by the browser, others by script.
// The words are long enough for a line of their own, whatever font the machine has.
test.each([
  [1, "wonderful sentences", 44, 24],
  [2, "wonderful sentences everywhere", 64, 44],
])(
  "with %i rows it follows its width, also when it was hidden at first",
  async (minRows, value, narrow, wide) => {
    const hidden = (isHidden: boolean, width = 100) => (
      <div hidden={isHidden}>
        <Area value={value} minRows={minRows} style={{ width }} />
      </div>
    );
    const screen = await render(hidden(true));
    // Neither the text nor the rows change, so only the watch on the width can make the script
    // measure again. It does so in a later frame, hence the polling.
    await screen.rerender(hidden(false));
    await expect.poll(() => area().offsetHeight).toBe(narrow);
    // At 600px the words share one line. The second case still keeps its two rows, 44px.
    await screen.rerender(hidden(false, 600));
    await expect.poll(() => area().offsetHeight).toBe(wide);
  },
);

test.each([1, 2])("typing at the end of a long page does not move it (%i rows)", async (minRows) => {
  const long = (count: number) => (
    <div style={{ paddingTop: 3000 }}>
      <Area value={lines(count)} minRows={minRows} maxHeight="none" />
    </div>
  );
  const screen = await render(long(20));
  // At the very bottom, a page that got shorter for a moment while the field is measured would be
  // scrolled up.
  window.scrollTo(0, document.documentElement.scrollHeight);
  const before = window.scrollY;
  await screen.rerender(long(21));
  expect(window.scrollY).toBe(before);
});

test("a ref gives its caller the field", async () => {
  const field = createRef<HTMLTextAreaElement>();
  await render(<Area value="" ref={field} />);
  expect(field.current).toBe(area());
});
