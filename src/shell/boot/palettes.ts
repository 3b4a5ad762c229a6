// The palettes of clinics, as whole sets of tokens. Patients' pages have their clinic's own colours over them, and download
// only what still shows of a palette (base-tokens.ts).
import type { Palette } from "../../data/records/portal.ts";
import { GOLD, type TokenSet } from "./base-tokens.ts";
import { EMERALD, GRAPHITE, PLUM } from "./staff-themes.ts";
import { composeThemeTokens, pick, shellGround } from "./theme-tokens.ts";

/**
 * The record's type demands a set for every `Palette`, so a new name there needs one here. Three
 * sets start from a staff theme and replace its `--accent-deep`, which must come after the spread
 * to win: plum has #965c47 here, while the staff's plum gives #794a39. In `shellGround`, two glows
 * with their places come before the three colours of the gradient. The first of those colours must
 * equal `--shell-solid`, which staff-themes.test.ts checks.
 */
export const PALETTES: Record<Palette, TokenSet> = {
  emerald: { ...EMERALD, "--accent-deep": "#8c6626" },
  sapphire: {
    "--accent": GOLD.sapphire,
    "--accent-deep": "#8b6626",
    "--accent-soft": "rgba(214,171,85,.14)",
    "--cta": "#1a3c70",
    "--cta-hover": "#234b86",
    "--icon-bg": "rgba(26,60,112,.11)",
    "--paper": "#eef1f7",
    "--pin": "#8f6315",
    "--shared": "#3a68a0",
    "--rail-bg": "rgba(24,40,68,.74)",
    "--header-bg": "rgba(24,40,68,.58)",
    ...shellGround(["80% -8%", "#2b4d8c"], ["6% 110%", "#1c4a70"], ["#20365a", "#1a2c4a", "#16243c"]),
  },
  plum: { ...PLUM, "--accent-deep": "#965c47" },
  graphite: { ...GRAPHITE, "--accent-deep": "#90631d" },
  /** The only light one. */
  pearl: {
    "--accent": GOLD.pearl,
    "--accent-deep": "#966e29",
    "--accent-soft": "rgba(214,171,85,.14)",
    "--cta": "#1f5fa8",
    "--cta-hover": "#184a84",
    "--icon-bg": "rgba(31,95,168,.11)",
    "--paper": "#ffffff",
    "--pin": "#8f6315",
    "--shared": "#3a68a0",
    "--rail-bg": "rgba(255,255,255,.72)",
    "--header-bg": "rgba(255,255,255,.62)",
    "--on-shell": "#16241f",
    "--on-shell-soft": "#4f5f59",
    "--metric-bg": "rgba(22,36,31,.035)",
    "--rail-line": "rgba(22,36,31,.10)",
    ...shellGround(
      ["78% -8%", "rgba(31,95,168,.05)"],
      ["8% 108%", "rgba(214,171,85,.07)"],
      ["#faf7f2", "#f6f2ea", "#f2ede2"],
    ),
  },
};

/**
 * Takes any string. A name that isn't a palette gives emerald, and an unknown surface gives the
 * same as "soft", even for inherited names such as "toString".
 */
export const themeTokens = (palette: string = "emerald", surface: string = "soft"): TokenSet =>
  composeThemeTokens(pick(PALETTES, palette, "emerald"), surface);
