// Whatever colours a clinic chooses, its patients can read every text.
import { expect, test } from "vitest";
import { contrastRatio, parseHexColour, toHexColour } from "./colours.ts";
import { THEME_LAB_AXES } from "./lab-colours.ts";
import { labContrastReport } from "./lab-controls.ts";
import { siteTokens } from "./site-tokens.ts";

/** The same numbers in every run. */
function randomNumbers(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    // A multiplicative generator: the state stays between 1 and 2147483646 as long as the seed is
    // no multiple of the modulus, and the product stays within exact integers. Seed 34 gives
    // 1641214 first, so random(361) starts with 108.
    state = (state * 48271) % 2147483647;
    return state % below;
  };
}

/**
 * "pearl" has a gold of its own but no colours, so it covers emerald's colours under another gold.
 */
const PALETTE_KEYS = ["emerald", "sapphire", "plum", "graphite", "pearl"];
const TEXTS = ["ink", "ink-soft", "brand-deep", "gold-ink"];

/** The colour that a token shows, also if it is a mix of two opaque ones. */
function shown(value = ""): string {
  // Only whole percentages of opaque colours match. Anything else, such as a plain hex colour, is
  // returned as it is.
  const mixed = /^color-mix\(in srgb, (#\w{6}) (\d+)%, (#\w{6}|white)\)$/.exec(value);
  if (!mixed) return value;
  const first = parseHexColour(mixed[1] ?? "");
  const second = parseHexColour(mixed[3] === "white" ? "#ffffff" : (mixed[3] ?? ""));
  if (!first || !second) return value;
  const share = Number(mixed[2]) / 100;
  // Channel by channel, as the browser mixes in srgb: 62% of red 8 with red 107 gives 4.96 + 40.66
  // = 45.62.
  const [red, green, blue] = first.map((channel, i) => channel * share + (second[i] ?? 0) * (1 - share));
  return toHexColour([red ?? 0, green ?? 0, blue ?? 0]);
}

test("every text stands out from what is behind it, for any colour lab, chosen colour and palette", () => {
  const random = randomNumbers(34);
  const tooFaint: unknown[] = [];
  for (let i = 0; i < 600; i++) {
    const lab = Object.fromEntries(THEME_LAB_AXES.map((axis) => [axis, random(axis === "hue" ? 361 : 101)]));
    const seed = toHexColour([random(256), random(256), random(256)]);
    tooFaint.push(
      ...labContrastReport(lab)
        .filter((row) => !row.pass)
        .map((row) => [lab, row]),
    );

    const palette = PALETTE_KEYS[i % PALETTE_KEYS.length];
    // The lab alone, the chosen colour alone, then the bare palette, so that each source of
    // colours is tested without another hiding it.
    for (const grade of [{ lab }, { seed }, null]) {
      for (const mode of ["light", "dark"] as const) {
        const tokens = siteTokens(palette, grade, mode);
        const check = (text: string, background: string) => {
          const ratio = contrastRatio(shown(tokens[`--site-${text}`]), shown(tokens[`--site-${background}`]));
          // Written as a negation so that NaN, from a token that is missing or unreadable, counts
          // as too faint as well.
          if (!(ratio >= 4.5)) tooFaint.push([palette, grade, mode, text, background, ratio]);
        };
        for (const text of TEXTS) {
          check(text, "canvas");
          check(text, "surface");
        }
        // The dark band is tested as wash-deep, because brand-deep turns into a light text colour
        // in dark mode.
        for (const background of ["brand", "brand-hover", "wash-deep"]) check("on-brand", background);
      }
    }
  }
  // Failures are collected with their inputs, so one run shows all of them.
  expect(tooFaint).toEqual([]);
});
