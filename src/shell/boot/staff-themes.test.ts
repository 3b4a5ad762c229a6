import { expect, test } from "vitest";
import { APP_THEME_CHOICES, staffThemeTokens } from "./staff-themes.ts";
import { STAFF_THEME_IDS } from "./theme-mode.ts";

test.each([
  [
    "staff sapphire",
    staffThemeTokens(),
    {
      "--accent-deep": "#71531f",
      "--on-shell-soft": "#48607e",
    },
  ],
  ["staff navy", staffThemeTokens("navy"), { "--accent-deep": "#1c4f9e", "--on-shell-soft": "#a5bab2" }],
  [
    "onyx keeps its own card colours",
    staffThemeTokens("onyx"),
    {
      "--card-bg": "var(--paper-card)",
      "--paper-card": "#141922",
      "--card-line": "rgba(163,187,224,.20)",
      "--chip-bg": "rgba(163,187,224,.10)",
      "--card-shadow": "0 10px 30px rgba(0,0,0,.60)",
    },
  ],
])("%s", (_name, tokens, expected) => {
  expect(tokens).toMatchObject(expected);
});

test('an unknown name gives the default, also one such as "constructor"', () => {
  for (const unknown of ["pearl", "constructor", ""]) {
    expect(staffThemeTokens(unknown)).toEqual(staffThemeTokens("sapphire"));
  }
});

test("the background is two glows over a gradient that starts with the solid colour", () => {
  expect(staffThemeTokens("plum")["--shell-grad"]).toBe(
    "radial-gradient(1200px 700px at 80% -10%, #6b3358, transparent 55%), " +
      "radial-gradient(900px 600px at 4% 112%, #482c62, transparent 50%), " +
      "linear-gradient(160deg, #4a2540 0%, #3c1e34 55%, #331a2c 100%)",
  );
  for (const set of STAFF_THEME_IDS.map((theme) => staffThemeTokens(theme))) {
    expect(set["--shell-grad"]).toContain(`${set["--shell-solid"]} 0%`);
  }
});

test("the menu offers each staff theme with its own colours", () => {
  expect(APP_THEME_CHOICES.map((choice) => choice.key)).toEqual(STAFF_THEME_IDS);
  expect(APP_THEME_CHOICES[1]).toEqual({
    key: "navy",
    shell: "#0f1f3d",
    cta: "#1e56b8",
    accent: "#7db3ff",
    swatch: "linear-gradient(140deg, #0f1f3d 0%, #0f1f3d 62%, #1e56b8 100%)",
  });
});
