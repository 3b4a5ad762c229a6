/*
 * Pins the colours that the lab's sliders make, and the treatment of sliders that are missing, out
 * of range or of the wrong type. There are two ways in: `deriveLabSeed` makes do with whatever it
 * gets, while `validateLabParams` refuses anything but six proper numbers. Most cases start from
 * the shared defaults and change a slider or two.
 */
import { expect, test } from "vitest";
import { THEME_LAB_DEFAULTS, validateLabParams } from "./lab-colours.ts";
import { deriveLabSeed } from "./lab-palette.ts";

test("the sliders' defaults make these colours", () => {
  // Changing a constant in the formulas shows up here. The finish factors are compared loosely
  // because they are sums of fractions, such as 0.06 + 0.52 × 0.45 = 0.294; the gradient is the
  // slider's own 0.45.
  expect(deriveLabSeed(THEME_LAB_DEFAULTS)).toEqual({
    brand: "#008480",
    brandHover: "#006f6b",
    brandDeep: "#002927",
    shine: "#00c8c1",
    shine2: "#5ed5f5",
    shineSoft: "#dcf8f5",
    goldInk: "#946a22",
    ink: "#1e3231",
    inkSoft: "#455150",
    canvas: "#f5fbfa",
    wash: "#e6faf8",
    line: "#bfe2df",
    lineStrong: "#629b97",
    focus: "#009a94",
    ramp: {
      50: "#ebfdfb",
      100: "#d7f8f5",
      200: "#b0eee9",
      300: "#80e0d9",
      400: "#38c9c2",
      500: "#00aca6",
      600: "#008480",
      700: "#00736e",
      800: "#005551",
      900: "#003634",
      950: "#002220",
    },
    finish: {
      sheen: expect.closeTo(0.294, 10),
      shadowSpread: expect.closeTo(1.111, 10),
      shadowAlpha: expect.closeTo(0.10675, 10),
      glow: expect.closeTo(0.08505, 10),
      glass: expect.closeTo(0.3475, 10),
      gradient: 0.45,
    },
  });
});

// At contrast 0 the ink needs 7:1, which it has already. Secondary text would need 0.62 × 7 =
// 4.34, so its floor of 4.6 applies.
test.each([
  [
    "little contrast leaves the ink as it is and keeps secondary text legible",
    { contrast: 0 },
    { ink: "#1e3231", inkSoft: "#647573" },
  ],
  ["full contrast darkens the ink", { contrast: 100 }, { ink: "#131f1f" }],
  [
    "a colour too rich for a screen is as rich as it can be",
    { richness: 100, hue: 150 },
    { brand: "#00893d" },
  ],
])("%s", (_, change, colours) => {
  expect(deriveLabSeed({ ...THEME_LAB_DEFAULTS, ...change })).toMatchObject(colours);
});

test("hues go round, and unusable sliders stand at their defaults or limits", () => {
  const defaults = deriveLabSeed({});
  expect(defaults).toEqual(deriveLabSeed(THEME_LAB_DEFAULTS));
  // Only "62" is read as a number, and it equals the default; the others fall back.
  expect(deriveLabSeed({ hue: "", depth: null, warmth: Number.NaN, contrast: "62" })).toEqual(defaults);
  expect(deriveLabSeed({ hue: -30 })).toEqual(deriveLabSeed({ hue: 330 }));
  expect(deriveLabSeed({ hue: "370" })).toEqual(deriveLabSeed({ hue: 10 }));
  expect(deriveLabSeed({ richness: 150 })).toEqual(deriveLabSeed({ richness: 100 }));
});

test("paper turns warm at 50, and the wash above 60", () => {
  const at = (warmth: number) => deriveLabSeed({ warmth });
  // Red above blue. Pairs of lower-case hex digits sort as text just as they do as numbers.
  const isWarm = (colour: string) => colour.slice(1, 3) > colour.slice(5);
  expect(isWarm(at(49).canvas)).toBe(false);
  expect(isWarm(at(50).canvas)).toBe(true);
  expect(at(60).wash).toBe(at(59).wash);
  // Above 60 the wash's hue turns by 12 degrees, from 190 to 202.
  expect(at(61).wash).not.toBe(at(60).wash);
});

// The range is checked before rounding: 99.6 becomes 100, but 100.4 is refused. A hue of 360 stays
// 360, and "190" fails as text, though `deriveLabSeed` would read it.
test.each([
  [{ ...THEME_LAB_DEFAULTS }, THEME_LAB_DEFAULTS],
  [
    { ...THEME_LAB_DEFAULTS, richness: 99.6, hue: 360 },
    { ...THEME_LAB_DEFAULTS, richness: 100, hue: 360 },
  ],
  [{ ...THEME_LAB_DEFAULTS, richness: 100.4 }, null],
  [{ ...THEME_LAB_DEFAULTS, depth: -0.1 }, null],
  [{ ...THEME_LAB_DEFAULTS, hue: "190" }, null],
  [{ ...THEME_LAB_DEFAULTS, hue: Number.NaN }, null],
  [{ ...THEME_LAB_DEFAULTS, finish: undefined }, null],
  [{ ...THEME_LAB_DEFAULTS, gloss: 1 }, null],
  [Object.values(THEME_LAB_DEFAULTS), null],
  [null, null],
])("of what was stored, %j counts as %j", (stored, params) => {
  expect(validateLabParams(stored)).toEqual(params);
});
