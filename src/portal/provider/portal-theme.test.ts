/*
 * Guards the shortened theme against drifting from the full one: for five pairs of palette and
 * grade, each variable that `portalTheme` returns must have the same value in the complete set.
 */
import { expect, test } from "vitest";
import { themeTokens } from "../../shell/boot/palettes.ts";
import { THEME_LAB_DEFAULTS } from "../../site-theme/lab-colours.ts";
import { siteTokens } from "../../site-theme/site-tokens.ts";
import { BRIDGE, FONTS, portalTheme } from "./portal-theme.ts";

test.each([
  ["emerald", null],
  ["pearl", null],
  ["plum", { seed: "#ff8800" }],
  ["sapphire", { seed: "#008480", lab: THEME_LAB_DEFAULTS }],
  ["graphite", { lab: { ...THEME_LAB_DEFAULTS, hue: 20, warmth: 90, finish: 100 } }],
])("what patients download of the look of %s with %j is the same as in the whole look", (palette, grade) => {
  const whole = {
    ...themeTokens(palette, "soft"),
    ...siteTokens(palette, grade, "light"),
    ...BRIDGE,
    ...FONTS,
  };
  // The direction matters: `whole` may hold more variables, but one that is missing from it or
  // differs fails.
  expect(whole).toMatchObject(portalTheme(palette, grade));
});
