/*
 * Pins the tokens that come out of the palettes, staff themes and font styles, since most are
 * composed from several parts. Chosen values are compared first, then the fallbacks for unknown
 * names, and last the rules that hold across whole sets, such as the background's first colour and
 * the order of the menu.
 */
import { expect, test } from "vitest";
import { PALETTES, themeTokens } from "./palettes.ts";
import { APP_THEME_CHOICES, fontTokens, staffThemeTokens } from "./staff-themes.ts";
import { STAFF_THEME_IDS } from "./theme-mode.ts";

// Calls without arguments pin the defaults: emerald for clinics, sapphire for staff. The two onyx
// rows differ by the surface: "elevated" gives a white `--card-bg`, and none gives one that points
// to `--paper-card`.
test.each([
  [
    "emerald palette",
    themeTokens(),
    { "--cta": "#0f463d", "--accent-deep": "#8c6626", "--on-shell": "#eef4ef", "--paper-card": "#f6f1e6" },
  ],
  [
    "pearl on a crisp surface",
    themeTokens("pearl", "crisp"),
    { "--paper-card": "#ffffff", "--card-line": "rgba(22,36,31,.18)", "--on-shell": "#16241f" },
  ],
  [
    "staff sapphire",
    staffThemeTokens(),
    {
      "--accent-deep": "#71531f",
      "--badge-ink": "#71531f",
      "--eyebrow": "#71531f",
      "--chip-ink": "#1257c6",
      "--on-shell-soft": "#48607e",
    },
  ],
  [
    "staff navy",
    staffThemeTokens("navy"),
    { "--eyebrow": "#7db3ff", "--chip-ink": "#1e55b7", "--on-shell-soft": "#a5bab2" },
  ],
  [
    "staff plum",
    staffThemeTokens("plum"),
    { "--accent-deep": "#794a39", "--ink-soft": "#52625c", "--ok": "#1e6945", "--danger": "#aa3626" },
  ],
  [
    "onyx keeps its own card colours",
    staffThemeTokens("onyx", "elevated"),
    {
      "--card-bg": "#ffffff",
      "--card-line": "rgba(163,187,224,.20)",
      "--chip-bg": "rgba(163,187,224,.10)",
      "--card-shadow": "0 10px 30px rgba(0,0,0,.60)",
    },
  ],
  [
    "onyx on its own paper",
    staffThemeTokens("onyx"),
    { "--card-bg": "var(--paper-card)", "--paper-card": "#141922", "--eyebrow": "#8ab4ff" },
  ],
])("%s", (_name, tokens, expected) => {
  // Compares only the tokens listed in the row, so a set may hold others.
  expect(tokens).toMatchObject(expected);
});

test('an unknown name gives the default, also one such as "constructor"', () => {
  // "pearl" is a clinic's palette but no staff theme. "constructor" is inherited by every plain
  // object, so a bare lookup would find a function instead of nothing.
  for (const unknown of ["pearl", "constructor", ""]) {
    expect(staffThemeTokens(unknown)).toEqual(staffThemeTokens("sapphire"));
  }
  expect(themeTokens("toString", "valueOf")).toEqual(themeTokens("emerald", "soft"));
  expect(fontTokens("en", "constructor")).toEqual(fontTokens("en", "editorial"));
});

test("English has three styles of fonts, and Arabic one", () => {
  expect(fontTokens("en", "classic")["--font-ui"]).toContain("Newsreader");
  expect(fontTokens("en", "modern")["--font-display"]).toContain("Space Grotesk");
  // In Arabic the style makes no difference: "classic" gives the same fonts as no style at all.
  expect(fontTokens("ar", "classic")).toEqual(fontTokens("ar"));
  expect(fontTokens("ar")["--font-display"]).toMatch(/^var\(--font-plex-arabic\)/);
});

test("the background is two glows over a gradient that starts with the solid colour", () => {
  // Each glow gives its size, place and colour, and fades out at 55% or 50%. The gradient's three
  // colours stand at 0%, 55% and 100%.
  expect(PALETTES.plum["--shell-grad"]).toBe(
    "radial-gradient(1200px 700px at 80% -10%, #6b3358, transparent 55%), " +
      "radial-gradient(900px 600px at 4% 112%, #482c62, transparent 50%), " +
      "linear-gradient(160deg, #4a2540 0%, #3c1e34 55%, #331a2c 100%)",
  );
  const themes = STAFF_THEME_IDS.map((theme) => staffThemeTokens(theme));
  for (const set of [...Object.values(PALETTES), ...themes]) {
    // Catches a set in which only one of the two was changed. For plum, both must be #4a2540.
    expect(set["--shell-grad"]).toContain(`${set["--shell-solid"]} 0%`);
  }
});

test("the menu offers each staff theme with its own colours", () => {
  // The order counts too, so the second choice below is navy.
  expect(APP_THEME_CHOICES.map((choice) => choice.key)).toEqual(STAFF_THEME_IDS);
  // The swatch shows the shell's colour up to 62% and then runs into the button colour, #1e56b8,
  // at 100%.
  expect(APP_THEME_CHOICES[1]).toEqual({
    key: "navy",
    shell: "#0f1f3d",
    cta: "#1e56b8",
    accent: "#7db3ff",
    swatch: "linear-gradient(140deg, #0f1f3d 0%, #0f1f3d 62%, #1e56b8 100%)",
  });
});
