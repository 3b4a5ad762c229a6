/*
 * Renders a list in a browser, changes its rows and checks which presses still reach a button. A
 * rerender moves rows, the watcher in the ref gives the moved ones an animation that blocks the
 * pointer, and a forced click then lands or is lost. The tests hold these animations paused, so a
 * rest gets on only where a test adds time to it or lets it go. The hold therefore has to begin
 * before the change that starts the rest.
 */
import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { restMovedRows, restOnce } from "./moved-rows.ts";
import { keepMovedRowsResting } from "./moved-rows-fixture.ts";

let pressed: string[];

/**
 * Each letter of the names is a row and its React key. A letter that is in both renders keeps its
 * element, by which the watcher knows the row again.
 */
type Shown = { names: string; notice?: boolean; hidden?: boolean };

/** Six rows are higher than the box that they scroll in. */
const Screen = ({ names, notice, hidden }: Shown) => (
  <main ref={restMovedRows} hidden={hidden}>
    {notice && <p style={{ height: 60 }}>Notice</p>}
    <ul style={{ height: 240, overflow: "auto", padding: 0 }} data-testid="list">
      {[...names].map((name) => (
        <li key={name} style={{ height: 60 }}>
          <button type="button" onClick={() => pressed.push(name)}>
            {name}
          </button>
        </li>
      ))}
    </ul>
  </main>
);

beforeEach(() => {
  pressed = [];
});

const button = (name: string) => page.getByRole("button", { name });
/** Without waiting until the button can be pressed. */
const pressNow = (name: string) => button(name).click({ force: true });

test.each<[what: string, before: Shown, after: Shown, rows: string]>([
  ["the row above has gone", { names: "ABC" }, { names: "BC" }, "B"],
  ["a row has come above", { names: "ABC" }, { names: "XABC" }, "XA"],
  ["two rows have changed places", { names: "ABC" }, { names: "BAC" }, "AB"],
  ["a notice above the list has gone", { names: "ABC", notice: true }, { names: "ABC" }, "A"],
])(
  "after %s, a row takes no press for half a second, but the keyboard still reaches it",
  async (_, before, after, rows) => {
    const screen = await render(<Screen {...before} />);
    for (const name of rows) {
      const letGo = keepMovedRowsResting();
      // Puts the old rows back, so that the change happens anew for each name.
      await screen.rerender(<Screen {...before} />);
      await screen.rerender(<Screen {...after} />);
      await pressNow(name);
      expect(pressed).toEqual([]);
      button(name).element().focus();
      await userEvent.keyboard("{Enter}");
      // The splice also empties the list for the next check.
      expect(pressed.splice(0)).toEqual([name]);
      letGo();
      // It waits until the row takes presses again.
      await button(name).click();
      expect(pressed.splice(0)).toEqual([name]);
    }
  },
);

/**
 * Moves the part's own animations on by hand, since paused ones stand still. At 500 ms a rest is
 * over.
 */
const passFor = (resting: Element | null, ms: number) => {
  for (const rest of resting?.getAnimations() ?? []) rest.currentTime = Number(rest.currentTime) + ms;
};

test("somebody who goes on tapping presses no row that has moved under their finger, until they pause", async () => {
  const screen = await render(<Screen names="ABC" />);
  keepMovedRowsResting();
  await screen.rerender(<Screen names="BC" />);
  // The rest lies on the row, not on the button in it.
  const pass = (ms: number) => passFor(button("B").element().closest("li"), ms);
  // Each tap comes at 400 of 500 ms and sets the rest back to 0, so 1600 ms in all don't end it.
  for (const _tap of [1, 2, 3, 4]) {
    pass(400);
    await pressNow("B");
  }
  expect(pressed).toEqual([]);
  // A press that reaches the row must not begin another rest, or it would be lost itself.
  pass(400);
  const { x: clientX, y: clientY } = button("B").element().getBoundingClientRect();
  // Sent straight to the button, which doesn't contain the resting row, so the rest goes on from
  // 400 ms.
  button("B")
    .element()
    .dispatchEvent(new PointerEvent("pointerdown", { bubbles: true, clientX, clientY }));
  // 400 + 100 ends the rest. Had the last press begun it anew, it would stand at 100 and the next
  // press would be lost.
  pass(100);
  await pressNow("B");
  expect(pressed).toEqual(["B"]);
});

test("a part that rests once takes presses after half a second, also from somebody who has tried before", async () => {
  await render(<Screen names="ABC" />);
  const part = page.getByRole("main").element();
  keepMovedRowsResting();
  restOnce(part);
  // The taps come at 200 and 400 ms and set nothing back, so another 100 ms are enough.
  for (const _tap of [1, 2]) {
    passFor(part, 200);
    await pressNow("B");
  }
  expect(pressed).toEqual([]);
  passFor(part, 100);
  await pressNow("B");
  expect(pressed).toEqual(["B"]);
});

const scrollBy = async (px: number) => {
  const list = page.getByTestId("list").element();
  // The watcher notes the rows' new places on the scroll event. A change before that would be
  // compared with the old ones.
  const scrolled = new Promise((done) => list.addEventListener("scroll", done, { once: true }));
  list.scrollTop += px;
  await scrolled;
};

const frame = () => new Promise(requestAnimationFrame);

test("a row that stood still takes a press at once, also after scrolling and in a list that was just chosen", async () => {
  keepMovedRowsResting();
  const screen = await render(<Screen names="ABCDEFGH" />);
  await screen.rerender(<Screen names="ABCDEFG" />);
  await pressNow("B");
  await scrollBy(130);
  await pressNow("D");
  // Comes above the view: the browser scrolls by it, so that nothing moves on the screen.
  const { top } = button("D").element().getBoundingClientRect();
  await screen.rerender(<Screen names="XABCDEFG" />);
  expect(button("D").element().getBoundingClientRect().top).toBe(top);
  await pressNow("D");
  await screen.rerender(<Screen names="1234" />);
  await pressNow("2");
  await screen.rerender(<Screen names="1234" hidden />);
  // Hiding changes only an attribute, which the watcher learns from the box's new size. Sizes are
  // reported after the frame's callbacks, so it takes a second frame to be sure of it.
  await frame();
  await frame();
  await screen.rerender(<Screen names="1234" />);
  await pressNow("3");
  expect(pressed).toEqual(["B", "D", "D", "2", "3"]);
});

test("a row to which the app has scrolled takes a press at once, also if something else comes in the same moment", async () => {
  keepMovedRowsResting();
  const { container } = await render(
    <div style={{ height: 150, overflow: "auto" }} data-testid="page">
      <Screen names="ABCD" />
    </div>,
  );
  page.getByTestId("page").element().scrollTop = 60;
  // Makes the watcher look before the scroll event has come. It finds the rows 60 pixels higher,
  // but also the page scrolled further, and lets them be.
  container.append(document.createElement("i"));
  await pressNow("C");
  expect(pressed).toEqual(["C"]);
});
