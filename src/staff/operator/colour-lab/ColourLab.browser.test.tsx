/*
 * Opens the colour lab in a real browser and works it by role and accessible name. `openLab`
 * renders it in the staff fixture with stub callbacks, so nothing is really stored: a test that
 * needs the clinic to have new colours passes them in through `showStored`. The wheel's place is
 * read from its `aria-valuenow`, that of a slider from its input value. The tests go from what the
 * lab opens at, through characters, keys and pointers, to closing it, failed writes and Arabic.
 */
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { BrandGrade } from "../../../data/records/portal.ts";
import { THEME_LAB_DEFAULTS } from "../../../site-theme/lab-colours.ts";
import { THEME_LAB_PRESETS } from "../../../site-theme/lab-controls.ts";
import { deriveLabSeed } from "../../../site-theme/lab-palette.ts";
import { type Given, renderStaff } from "../../workspace/staff-fixture.tsx";
import { ColourLab } from "./ColourLab.tsx";

const button = (name: string | RegExp) => page.getByRole("button", { name });
const wheel = () => page.getByRole("slider", { name: "Hue wheel" });
const hue = () => Number(wheel().element().ariaValueNow);
const richness = () => page.getByRole("slider", { name: "Richness" });

/**
 * Both writes answer true unless a test decides otherwise. `showStored` renders the same lab again
 * with another `stored`, as its owner would after a write.
 */
async function openLab(stored: BrandGrade | null = null, given: Given = {}) {
  const calls = { onApply: vi.fn(async () => true), onReset: vi.fn(async () => true), onClose: vi.fn() };
  const lab = (now: BrandGrade | null) => <ColourLab palette="emerald" stored={now} {...calls} />;
  const { show } = await renderStaff(lab(stored), given);
  return { ...calls, showStored: (now: BrandGrade | null) => show(lab(now)) };
}

// Lab parameters win over the seed, and without either the defaults count. The third row changes
// only the hue of the defaults, so it opens at 12 with their richness of 55.
test.each([
  ["no colours", null, 190, 55],
  ["a colour of its own", { seed: "#0B7A52" }, 161, 39],
  ["colours from the lab", { seed: "#0b7a52", lab: { ...THEME_LAB_DEFAULTS, hue: 12 } }, 12, 55],
])("for a clinic with %s it opens at those", async (_what, stored, atHue, atRichness) => {
  await openLab(stored);
  expect(hue()).toBe(atHue);
  await expect.element(richness()).toHaveValue(`${atRichness}`);
  const isStored = stored !== null && "lab" in stored;
  // The pattern fits both labels of the button. A bare seed is not enough for "Applied", because
  // only lab parameters are compared.
  await expect.element(button(/the clinic/)).toMatchTextContent(isStored ? "Applied" : "Apply to");
});

test("a character sets all sliders, and each of them can be moved from there", async () => {
  const { onApply, showStored } = await openLab();
  const luxe = THEME_LAB_PRESETS.find(({ id }) => id === "deep-luxe");
  if (!luxe) throw new Error("no such character");
  await button(/^Deep & luxurious/).click();
  await expect.element(button(/^Deep & luxurious/)).toHaveAttribute("aria-pressed", "true");
  expect(hue()).toBe(luxe.params.hue);
  // Moving one slider takes the mark off the character, but the other axes keep its values, as the
  // grade below expects.
  await richness().fill("80");
  await expect.element(button(/^Deep & luxurious/)).toHaveAttribute("aria-pressed", "false");
  await button("Apply to the clinic").click();
  const lab = { ...luxe.params, richness: 80 };
  const grade = { seed: deriveLabSeed(lab).brand, lab };
  expect(onApply.mock.calls).toEqual([[grade]]);
  // The stub has stored nothing, so the label turns only once the grade comes back in as `stored`.
  await showStored(grade);
  await expect.element(button("Applied to the clinic")).toBeVisible();
});

test("the wheel turns by keys and around its end", async () => {
  await openLab({ lab: { ...THEME_LAB_DEFAULTS, hue: 355 } });
  wheel().element().focus();
  // Each step goes on from the one before: 355 + 10 = 365 becomes 5, 5 - 10 = -5 becomes 355, and
  // one more is 356.
  for (const [keys, at] of [
    ["{Shift>}{ArrowRight}{/Shift}", 5],
    ["{Shift>}{ArrowDown}{/Shift}", 355],
    ["{ArrowUp}", 356],
  ] as const) {
    await userEvent.keyboard(keys);
    expect(hue()).toBe(at);
  }
});

// Shares of the wheel's width and height, then the hue expected there. Heights count downwards, so
// the middle of the lower edge is 90 and that of the upper edge 270.
test.each([
  [1, 0.5, 0],
  [0.5, 1, 90],
  [0, 0.5, 180],
  [0.5, 0, 270],
])("a press on the wheel at %d, %d", async (x, y, at) => {
  await openLab();
  // The dialog moves in, and with it the place of the press.
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  const { width, height } = wheel().element().getBoundingClientRect();
  // A hair's breadth inside, so that the press is on the wheel.
  const inside = (share: number, size: number) => Math.min(size - 1, Math.max(1, share * size));
  await wheel().click({ position: { x: inside(x, width), y: inside(y, height) } });
  expect(hue()).toBe(at);
});

test("selecting text across the wheel, or opening a menu on it, leaves the hue as it was", async () => {
  await openLab();
  const { x, y } = wheel().element().getBoundingClientRect();
  // It reports a held button although no press began on the wheel, as when a selection is dragged
  // across it.
  const across = new PointerEvent("pointermove", { bubbles: true, buttons: 1, clientX: x, clientY: y });
  wheel().element().dispatchEvent(across);
  await wheel().click({ button: "right", position: { x: 120, y: 66 } });
  expect(hue()).toBe(190);
});

test("scrolling the page with a finger on a slider leaves it where it was", async () => {
  await openLab();
  const press = (type: string) =>
    richness()
      .element()
      .dispatchEvent(new PointerEvent(type, { bubbles: true }));
  press("pointerdown");
  await richness().fill("5");
  press("pointercancel");
  await expect.element(richness()).toHaveValue("55");
});

test.each(["above", "below", "beside"])("a press %s it closes it", async (where) => {
  await page.viewport(1280, 800);
  const { onClose } = await openLab();
  const ground = page.getByRole("dialog");
  // Counted from the dialog's own corner, 8 pixels from an edge of the viewport set above: 792 is
  // 800 - 8.
  const position = { above: { x: 640, y: 8 }, below: { x: 640, y: 792 }, beside: { x: 8, y: 400 } }[where];
  await ground.click({ position });
  expect(onClose).toHaveBeenCalledOnce();
});

test("a failure says so, and everything can be pressed again", async () => {
  const { onApply, onReset } = await openLab();
  // Left open at first, so that the buttons can be looked at while the write is under way.
  const answer = Promise.withResolvers<boolean>();
  onApply.mockReturnValue(answer.promise);
  await button("Apply to the clinic").click();
  await expect.element(button("Applying…")).toBeDisabled();
  await expect.element(button("Back to the base palette")).toBeDisabled();
  answer.resolve(false);
  await expect.element(page.getByText("Could not save — try again.")).toBeVisible();
  // A rejected write has to end as the answer false does: with the same message, and with the
  // buttons free for the next press.
  onApply.mockRejectedValue(new Error("no answer"));
  await button("Apply to the clinic").click();
  expect(onApply).toHaveBeenCalledTimes(2);
  await expect.element(page.getByText("Could not save — try again.")).toBeVisible();
  await button("Back to the base palette").click();
  expect(onReset).toHaveBeenCalledOnce();
  await expect.element(page.getByText("Could not save — try again.")).not.toBeInTheDocument();
});

test("in Arabic all words are Arabic, and the sliders still run from left to right", async () => {
  await openLab(null, { lang: "ar" });
  const slider = page.getByRole("slider", { name: "الغنى" });
  // The description is made of the two ends written below the slider, the lower one first.
  await expect.element(slider).toHaveAccessibleDescription("هادئ غنيّ");
  expect(getComputedStyle(slider.element()).direction).toBe("ltr");
  await expect.element(page.getByText("النص على الخلفية")).toBeVisible();
  await expect.element(button(/^عميق فاخر/)).toBeVisible();
});
