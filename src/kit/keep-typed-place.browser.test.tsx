/*
 * Changes what stands above a focused field and compares the field's place on the screen before
 * and after. It runs at the top of the page and further down, because browsers hold the place by
 * themselves only in some of these cases.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { keepTypedPlace } from "./keep-typed-place.ts";

const Screen = ({ news }: { news: string[] }) => (
  <main ref={keepTypedPlace}>
    <h1 style={{ height: 100 }}>Chart</h1>
    {news.map((text) => (
      <p key={text} style={{ height: 80 }}>
        {text}
      </p>
    ))}
    <input aria-label="Notes" />
    <p style={{ height: 700 }}>More</p>
  </main>
);

test.each([
  ["at the top of the page", 0],
  ["further down", 60],
])(
  "the field that somebody types in stays where it is when something comes above it, %s",
  async (_, scrolled) => {
    await page.viewport(390, 844);
    const { rerender } = await render(<Screen news={["first"]} />);
    scrollTo(0, scrolled);
    const field = page.getByRole("textbox").element() as HTMLElement;
    const top = () => Math.round(field.getBoundingClientRect().top);
    // The second frame begins when the first has been laid out and its observers have run.
    const drawn = () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));
    await drawn();
    field.focus({ preventScroll: true });
    const before = top();
    await rerender(<Screen news={["newest", "newer", "first"]} />);
    await drawn();
    expect(top()).toBe(before);
    await rerender(<Screen news={["first"]} />);
    await drawn();
    // The scroll position must return too, or each arrival and removal would leave the page a
    // little further down.
    expect([top(), scrollY]).toEqual([before, scrolled]);

    // Nobody looks for a field that they have left.
    field.blur();
    await drawn();
    // At the very top the browser doesn't hold the place itself, so a scroll could only come from
    // the code under test.
    scrollTo(0, 0);
    await drawn();
    await rerender(<Screen news={["newest", "first"]} />);
    await drawn();
    expect(scrollY).toBe(0);
  },
);
