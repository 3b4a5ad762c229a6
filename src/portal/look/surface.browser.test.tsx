/*
 * Measures in a real browser how buttons, cards and fields respond to a mouse, a key, a touch and
 * the wish for less motion. `open` draws one of each inside `PortalGround`, the tests act on them,
 * and `rise` reads where an element has come to rest. The motion setting belongs to the browser
 * and not to what is drawn, so it is put back after each test.
 */
import { afterEach, expect, test } from "vitest";
import { cdp, page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { PortalGround } from "../provider/PortalGround.tsx";
import { ppBtnGhost, ppCard } from "./style-tokens.ts";

const preferMotion = (value: "reduce" | "no-preference") =>
  cdp().send("Emulation.setEmulatedMedia", { features: [{ name: "prefers-reduced-motion", value }] });

afterEach(() => preferMotion("no-preference"));

const open = () =>
  render(
    <PortalGround lang="en">
      <button type="button" data-btn="ghost" style={ppBtnGhost()}>
        Free
      </button>
      <button type="button" data-btn="ghost" aria-disabled="true" style={ppBtnGhost()}>
        Taken
      </button>
      <section data-clay="" aria-label="Card" style={ppCard()}>
        <input type="checkbox" /> <input type="radio" /> <input type="range" /> <input aria-label="Name" />
      </section>
    </PortalGround>,
  );

/** How many pixels an element has risen, once it rests. */
async function rise(name: string): Promise<number> {
  const element = page.getByLabelText(name).or(page.getByRole("button", { name })).element();
  // In the middle of a transition, the position would be some fraction of the full rise.
  await Promise.all(element.getAnimations().map(({ finished }) => finished));
  // `f` is the shift downwards, so a rise of 3px has -3 there. Subtracting from 0 avoids the -0
  // that a plain minus sign would give at rest, which `toBe(0)` refuses.
  return 0 - new DOMMatrix(getComputedStyle(element).transform).f;
}

test("buttons and cards rise under the mouse; a button that is pressed or can't be used rests", async () => {
  await open();
  await userEvent.hover(page.getByLabelText("Card"));
  expect(await rise("Card")).toBe(3);
  await userEvent.hover(page.getByRole("button", { name: "Taken" }));
  expect(await rise("Taken")).toBe(0);

  const free = page.getByRole("button", { name: "Free" });
  await userEvent.hover(free);
  expect(await rise("Free")).toBe(1);
  (free.element() as HTMLElement).focus();
  // Holds the space bar down, so that the button is still pressed while it is measured. The key
  // goes to whatever has the focus, hence the line before.
  await userEvent.keyboard("{ >}");
  expect(await rise("Free")).toBe(0);
  await userEvent.keyboard("{/ }");
});

/**
 * Only reports a touch to the window. The mouse stays where it is, so the element is still
 * hovered.
 */
const touch = () => dispatchEvent(new PointerEvent("pointerdown", { pointerType: "touch" }));

test.each([
  ["by touch", touch],
  ["with less motion", () => preferMotion("reduce")],
])("nothing rises under a pointer for somebody who uses the page %s", async (_, use) => {
  await open();
  for (const name of ["Card", "Free"]) {
    await userEvent.hover(page.getByLabelText(name).or(page.getByRole("button", { name })));
    await use();
    expect(await rise(name)).toBe(0);
  }
});

test("fields are as tall as a finger needs, but not the boxes to tick and the sliders", async () => {
  const { container } = await open();
  // In the order they are drawn: checkbox, radio, range, text.
  const heights = [...container.querySelectorAll("input")].map((input) => input.offsetHeight >= 44);
  expect(heights).toEqual([false, false, false, true]);
});
