/*
 * Pins the exact style properties that siteTokens gives for known inputs, so that a change to a
 * colour formula shows up as a changed value. The tests go through the sources of colour in turn,
 * from palette to chosen colour to lab, and check that unusable input falls through to the next
 * source. The light emerald set is computed once and serves as the yardstick for the fallbacks and
 * for the dark set. The last test moves a single slider of the lab and watches gradients, shadows
 * and glows follow.
 */
import { expect, test } from "vitest";
import { THEME_LAB_DEFAULTS } from "./lab-colours.ts";
import { siteTokens } from "./site-tokens.ts";

const emerald = siteTokens("emerald");

test("a palette has its own colours and gold, and unknown ones those of emerald", () => {
  expect(emerald).toMatchObject({
    "--site-brand": "#0B7A52",
    "--site-canvas": "#FBFEFC",
    "--site-gold": "#cfa44d",
  });
  // The shares add up to 82%, not 100%, so the browser makes this colour 82% opaque.
  expect(emerald["--site-on-deep-soft"]).toBe("color-mix(in srgb, #ffffff 74%, #19D68C 8%)");
  // Catches a token that is lost or added by accident; adjust it when the set changes on purpose.
  expect(Object.keys(emerald)).toHaveLength(80);
  expect(siteTokens("plum")).toMatchObject({ "--site-brand": "#B33296", "--site-gold": "#d39a86" });
  expect(siteTokens("pearl")).toMatchObject({ "--site-brand": "#0B7A52", "--site-gold": "#d6ab55" });
  // "constructor" is a name that every plain object inherits, so it must not be taken for a
  // palette.
  for (const unknown of ["navy", "constructor", "", null, undefined])
    expect(siteTokens(unknown)).toEqual(emerald);
  // Using this object as a property key would throw, as its toString is no function.
  expect(siteTokens({ toString: "no palette" } as never)).toEqual(emerald);
});

// Expected are brand, hover, deep band and ink. White has to be darkened for all four. The second
// colour is already dark enough to be the brand, and the third, given without "#" and with spaces,
// is changed only for the ink.
test.each([
  ["#ffffff", ["#767676", "#636363", "#494949", "#242424"]],
  ["#0b7a52", ["#0b7a52", "#0a714c", "#075338", "#032a1c"]],
  [" 063D2C ", ["#063d2c", "#063d2c", "#063d2c", "#042a1e"]],
])("from the one colour %s follow those that texts need", (seed, [brand, hover, deep, ink]) => {
  expect(siteTokens("plum", { seed })).toMatchObject({
    "--site-brand": brand,
    "--site-brand-hover": hover,
    "--site-brand-deep": deep,
    "--site-ink": ink,
    "--site-gold-ink": "#8A5A20",
    "--site-canvas": "#FEFBFD",
  });
});

test("the colour lab comes before the one colour, and that before the palette; what can't be used doesn't count", () => {
  const lab = THEME_LAB_DEFAULTS;
  const fromLab = siteTokens("emerald", { lab });
  expect(fromLab["--site-brand"]).toBe("#008480");
  // the glass and eleven shades of the brand
  expect(Object.keys(fromLab)).toHaveLength(92);
  // The lab wins completely: a seed beside it leaves no trace in the result.
  expect(siteTokens("emerald", { lab, seed: "#ff0000" })).toEqual(fromLab);

  const fromSeed = siteTokens("emerald", { seed: "#ff0000" });
  // An extra axis, a number given as text, a value above 100, and something that is no object.
  // Each discards the whole lab, not just the faulty axis.
  for (const broken of [{ ...lab, gloss: 1 }, { ...lab, hue: "190" }, { ...lab, depth: 101 }, "lab"]) {
    expect(siteTokens("emerald", { lab: broken, seed: "#ff0000" })).toEqual(fromSeed);
  }
  for (const seed of ["#12", "", 7, null]) expect(siteTokens("emerald", { seed })).toEqual(emerald);
});

test("the dark set turns texts light and keeps the brand and its dark bands", () => {
  // Spreading the light set first makes this a complete list of the twelve tokens that differ. All
  // others, the dark band "--site-wash-deep" among them, must stay equal.
  expect(siteTokens("emerald", null, "dark")).toEqual({
    ...emerald,
    "--site-canvas": "#03271c",
    "--site-surface": "#053929",
    "--site-ink": "#f4f9f7",
    "--site-ink-soft": "#7ab7a1",
    "--site-line": "color-mix(in srgb, #19D68C 22%, transparent)",
    "--site-line-strong": "color-mix(in srgb, #19D68C 36%, transparent)",
    "--site-wash": "color-mix(in srgb, #19D68C 8%, transparent)",
    "--site-brand-deep": "#c4dfd5",
    "--site-brand-soft": "color-mix(in srgb, #19D68C 20%, transparent)",
    "--site-shine-soft": "color-mix(in srgb, #19D68C 20%, transparent)",
    "--site-gold-ink": "#e3ca97",
    "--site-gold-soft": "color-mix(in srgb, #cfa44d 18%, transparent)",
  });
  // the lab's own lines and secondary text are made for white paper
  expect(siteTokens("emerald", { lab: THEME_LAB_DEFAULTS }, "dark")["--site-line"]).toBe(
    "color-mix(in srgb, #00c8c1 22%, transparent)",
  );
});

test("the lab's finish goes from flat to glossy", () => {
  const finish = (value: number) => siteTokens("emerald", { lab: { ...THEME_LAB_DEFAULTS, finish: value } });
  expect(finish(45)).toMatchObject({
    "--site-shadow-md": "0 7px 18px -4px color-mix(in srgb, #002927 11%, transparent)",
    "--site-glow-md": "0 10px 26px -6px color-mix(in srgb, #00c8c1 8%, transparent)",
    "--site-grad-cta": "linear-gradient(180deg, #008480 0%, color-mix(in srgb, #006f6b 45%, #008480) 100%)",
    "--site-sheen":
      "linear-gradient(100deg, transparent 22%, color-mix(in srgb, #fff 29%, transparent) 50%, transparent 78%)",
    "--site-glass": "color-mix(in srgb, #dcf8f5 35%, transparent)",
    "--site-brand-600": "#008480",
    "--site-brand-950": "#002220",
  });
  // At 0 none of the hover colour is mixed in, so both ends of the gradient are the brand. At 100
  // the lower end is the hover colour itself.
  expect(finish(0)["--site-grad-cta"]).toContain("#006f6b 0%, #008480");
  expect(finish(0)["--site-glow-lg"]).toContain("#00c8c1 0%");
  expect(finish(100)["--site-grad-cta"]).toContain("#006f6b 100%, #008480");
});
