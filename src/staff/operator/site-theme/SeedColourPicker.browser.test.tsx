/*
 * Tests the seed colour picker in a real browser through its three ways in: number entries, arrow
 * keys and the mouse. `Field` holds the text as a form would and feeds each pick back, so that
 * every step starts from the colour before it. The picks land in a spy, whose last call `colour`
 * reads. Much of it is about what a hex colour cannot hold: the hue of a grey, or steps finer than
 * its rounding.
 */
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { cdp, page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { SeedColourPicker } from "./SeedColourPicker.tsx";

const labels = { hint: "", square: "Square", hue: "Hue", r: "R", g: "G", b: "B", h: "H", s: "S", l: "L" };
const square = () => page.getByRole("group", { name: "Square" });
const strip = () => page.getByRole("slider", { name: "Hue" });
const entry = (name: string) => page.getByRole("spinbutton", { name, exact: true });
/**
 * In the order of the page: red, green, blue, then hue, saturation, lightness.
 */
const numbers = () => [...document.querySelectorAll("input")].map(({ value }) => Number(value));

/** The picker under a field that has this text. `colour` answers what is in it now. */
async function openPicker(first: string, disabled = false) {
  const changed = vi.fn();
  await render(<Field {...{ first, disabled, changed }} />);
  return { changed, colour: () => changed.mock.lastCall?.[0] };
}

type FieldProps = { first: string; disabled: boolean; changed: (colour: string) => void };

/**
 * Without this state the picker would be given its first colour again after each pick.
 */
function Field({ first, disabled, changed }: FieldProps) {
  const [value, setValue] = useState(first);
  const onChange = (next: string) => {
    changed(next);
    setValue(next);
  };
  return <SeedColourPicker {...{ value, onChange, disabled, labels }} fallbackHex="#0B7A52" />;
}

test("it shows the field's colour, or else the clinic's, as red, green, blue and hue, saturation, lightness", async () => {
  const { changed } = await openPicker("");
  expect(numbers()).toEqual([11, 122, 82, 158, 83, 26]);
  expect(changed).not.toHaveBeenCalled();
});

// Numbers beyond the range stop at its end, fractions are rounded (12.6 becomes 13, or 0d), and an
// empty entry counts as 0. Hue 360 is the same red as 0.
test.each([
  ["R", "300", "#ff7a52"],
  ["R", "-5", "#007a52"],
  ["G", "12.6", "#0b0d52"],
  ["B", "", "#0b7a00"],
  ["H", "360", "#7a0b0b"],
  ["S", "0", "#434343"],
  ["L", "250", "#ffffff"],
])("%s as %s", async (name, typed, expected) => {
  const { colour } = await openPicker("#0b7a52");
  await entry(name).fill(typed);
  expect(colour()).toBe(expected);
});

test("a number stays as it is being typed, although the colour reads back as its neighbour", async () => {
  await openPicker("#0b7a52");
  await entry("H").fill("");
  await entry("H").click();
  // One digit at a time, as a whole number filled in at once would not show an entry being
  // rewritten halfway.
  for (const typed of ["2", "20", "201"]) {
    await userEvent.keyboard(typed.slice(-1));
    await expect.element(entry("H")).toHaveValue(Number(typed));
  }
});

// In the square, left and right change the saturation, up and down the lightness, by 2 or with
// Shift by 10. The strip turns by 2 or 15 degrees and goes round: from 0 one step left is 358.
test.each([
  ["#f2f2f2", square, "{Shift>}{ArrowUp}{/Shift}", "#ffffff"],
  ["#808080", square, "{ArrowDown}", "#7b7b7b"],
  ["#bf4040", square, "{Shift>}{ArrowRight}{/Shift}", "#cc3333"],
  ["#ff0000", strip, "{ArrowLeft}", "#ff0008"],
  ["#ff002b", strip, "{Shift>}{ArrowRight}{/Shift}", "#ff1500"],
])("from %s by keys", async (from, track, keys, expected) => {
  const { colour } = await openPicker(from);
  track().element().focus();
  await userEvent.keyboard(keys);
  expect(colour()).toBe(expected);
});

/** Moves the real mouse along these places of the square, each a share of its width and height, with its button pressed. */
async function drag(...places: [x: number, y: number][]) {
  const { left, top, width, height } = square().element().getBoundingClientRect();
  // The mouse belongs to the page around the test's frame.
  const frame = (window.frameElement as HTMLElement).getBoundingClientRect();
  // The frame may be shown smaller than its own width, so places inside it are scaled before its
  // offset is added.
  const scale = frame.width / innerWidth;
  type Move = "mousePressed" | "mouseMoved" | "mouseReleased";
  const mouse = (type: Move, [x, y]: [number, number] = [0, 0], button: "left" | "none" = "left") =>
    cdp().send("Input.dispatchMouseEvent", {
      ...{ type, button, clickCount: 1 },
      x: frame.left + scale * (left + x * width),
      y: frame.top + scale * (top + y * height),
    });
  await mouse("mousePressed", places[0]);
  for (const place of places) await mouse("mouseMoved", place);
  await mouse("mouseReleased", places.at(-1));
  // Moves on with no button held. If the drag had not ended, this would pick a pale colour and the
  // tests would see it.
  await mouse("mouseMoved", [0.1, 0.1], "none");
}

test("a drag picks on until the button is released, also beyond the edges", async () => {
  const { colour, changed } = await openPicker("#ff0000");
  await drag([0.5, 0.5], [2, 0.5]);
  await expect.poll(colour).toBe("#ff0000");
  // The press itself already picks: the middle is half saturation and half lightness. Beyond the
  // right edge the saturation then stops at 100%.
  expect(changed.mock.calls[0]).toEqual(["#bf4040"]);
  changed.mockClear();
  // This press begins outside the square, so moving into it with the button held picks nothing.
  await drag([-0.2, 0.5], [0.5, 0.5]);
  expect(changed).not.toHaveBeenCalled();
});

test("whoever drags past a grey, or types a number anew, keeps the rest of the colour", async () => {
  const { colour } = await openPicker("#0b7a52");
  // Empty means lightness 0, which is black. The hue and saturation have to be remembered for 15
  // to give a dark green and not a grey.
  await entry("L").fill("");
  await entry("L").click();
  await userEvent.keyboard("15");
  expect(colour()).toBe("#06462f");
  // From the middle past the left edge, where all is grey, and back to full saturation: the hue of
  // about 158 has to survive.
  await drag([0.5, 0.5], [-1, 0.5], [1, 0.5]);
  await expect.poll(colour).toBe("#00ffa3");
  // The entry in which somebody was typing shows the new colour too.
  await expect.element(entry("L")).toHaveValue(50);
});

test("keys lead on through colours that are nearly grey", async () => {
  const { colour } = await openPicker("#f5f0e8");
  strip().element().focus();
  await userEvent.keyboard("{ArrowRight>20/}");
  // Twenty steps of 2 degrees lead from a hue of about 37 to 77. The channels of this colour lie
  // only 13 apart, so one level is worth over 4 degrees, and a single step read back from the hex
  // text would be lost in rounding.
  expect(colour()).toBe("#f1f5e8");
});

test("while the theme is being stored, nothing can be picked", async () => {
  await openPicker("#0b7a52", true);
  await expect.element(entry("R")).toBeDisabled();
  // The square and the strip are no inputs that could be disabled, so they leave the Tab order
  // instead.
  for (const track of [square(), strip()]) expect(track.element().tabIndex).toBe(-1);
});
