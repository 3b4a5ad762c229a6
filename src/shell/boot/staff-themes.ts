// The colours and fonts of the staff screens.
import { GOLD, type TokenSet } from "./base-tokens.ts";
import type { Lang } from "./language.ts";
import { DEFAULT_STAFF_THEME, STAFF_THEME_IDS, type StaffThemeId } from "./theme-mode.ts";
import { composeThemeTokens, pick, shellGround } from "./theme-tokens.ts";

/** Clinics can have these colours too: palettes.ts. */
export const EMERALD: TokenSet = {
  "--accent": GOLD.emerald,
  "--accent-soft": "rgba(207,164,77,.14)",
  "--cta": "#0f463d",
  "--cta-hover": "#13564b",
  "--icon-bg": "rgba(15,70,61,.10)",
  "--paper": "#f6f1e6",
  "--pin": "#8f6315",
  "--shared": "#3a68a0",
  "--rail-bg": "rgba(17,48,42,.72)",
  "--header-bg": "rgba(17,48,42,.55)",
  ...shellGround(["78% -8%", "#1c534a"], ["8% 108%", "#14485a"], ["#16403a", "#12352f", "#0f2b2b"]),
};
/**
 * Like EMERALD this set leaves out `--accent-deep`, which `deriveStaffTheme` adds, and the text
 * colours on the shell, which stay those of `BASE_TOKENS`. `--icon-bg` repeats `--cta` as a faint
 * tint: #5d2a50 is 93,42,80. Change both together.
 */
export const PLUM: TokenSet = {
  "--accent": GOLD.plum,
  "--accent-soft": "rgba(211,154,134,.16)",
  "--cta": "#5d2a50",
  "--cta-hover": "#723763",
  "--icon-bg": "rgba(93,42,80,.12)",
  "--paper": "#f4ecef",
  "--pin": "#ac496d",
  "--shared": "#74569e",
  "--rail-bg": "rgba(58,30,50,.74)",
  "--header-bg": "rgba(58,30,50,.56)",
  ...shellGround(["80% -10%", "#6b3358"], ["4% 112%", "#482c62"], ["#4a2540", "#3c1e34", "#331a2c"]),
};
/**
 * `shellGround` also sets `--shell-solid` to the first gradient colour, here #293742. The swatch
 * in `APP_THEME_CHOICES` is made from it.
 */
export const GRAPHITE: TokenSet = {
  "--accent": GOLD.graphite,
  "--accent-soft": "rgba(217,161,63,.15)",
  "--cta": "#2c3b44",
  "--cta-hover": "#384a55",
  "--icon-bg": "rgba(44,59,68,.12)",
  "--paper": "#eef0f1",
  "--pin": "#8f6315",
  "--shared": "#3a68a0",
  "--rail-bg": "rgba(33,45,52,.76)",
  "--header-bg": "rgba(33,45,52,.58)",
  ...shellGround(["80% -8%", "#365660"], ["6% 110%", "#2b4049"], ["#293742", "#222e34", "#1b252a"]),
};

/**
 * The shell is pale here, so the texts, lines and metric tint on it have to be dark: they replace
 * the near-white ones of `BASE_TOKENS`. `LIGHT_STAFF_THEMES` in theme-mode.ts has to agree with
 * this, since it gives the page its light mode.
 */
const SAPPHIRE: TokenSet = {
  "--on-shell": "#0f2440",
  "--on-shell-soft": "#48607e",
  "--metric-bg": "rgba(15,36,64,.04)",
  "--rail-line": "rgba(15,36,64,.12)",
  "--accent": "#d6ab55",
  "--accent-deep": "#836022",
  "--accent-soft": "rgba(214,171,85,.14)",
  "--cta": "#1257c6",
  "--cta-hover": "#0e46a1",
  "--icon-bg": "rgba(18,87,198,.10)",
  "--paper": "#ffffff",
  "--pin": "#8f6315",
  "--shared": "#3a68a0",
  "--rail-bg": "rgba(255,255,255,.74)",
  "--header-bg": "rgba(255,255,255,.64)",
  ...shellGround(
    ["78% -8%", "rgba(18,87,198,.10)"],
    ["8% 108%", "rgba(53,160,255,.10)"],
    ["#eaf2fc", "#e3edfa", "#dde9f7"],
  ),
};

/**
 * Only the shell is dark. `--paper` is pale, and the dark `--ink` of `BASE_TOKENS` stays in force
 * on the cards.
 */
const NAVY: TokenSet = {
  "--accent": "#7db3ff",
  "--accent-deep": "#1c4f9e",
  "--accent-soft": "rgba(125,179,255,.16)",
  "--cta": "#1e56b8",
  "--cta-hover": "#2a66cf",
  "--icon-bg": "rgba(30,86,184,.14)",
  "--paper": "#eef2fa",
  "--pin": "#8f6315",
  "--shared": "#3a68a0",
  "--rail-bg": "rgba(11,24,46,.78)",
  "--header-bg": "rgba(11,24,46,.62)",
  ...shellGround(["80% -8%", "#1d3d75"], ["6% 110%", "#143a63"], ["#0f1f3d", "#0c1a34", "#091428"]),
};

/** The one theme whose cards are dark too. */
const ONYX: TokenSet = {
  "--ink": "#e9eef7",
  "--ink-soft": "#a3b0c4",
  "--surface": "#1b222d",
  "--paper": "#141922",
  "--card-line": "rgba(163,187,224,.20)",
  "--chip-bg": "rgba(163,187,224,.10)",
  "--card-shadow": "0 10px 30px rgba(0,0,0,.60)",
  "--on-shell": "#eff3fa",
  "--on-shell-soft": "#a8b6cc",
  "--on-primary": "#06101f",
  "--on-accent": "#06101f",
  "--on-status": "#06101f",
  "--accent": "#8ab4ff",
  "--accent-deep": "#6f9df0",
  "--accent-soft": "rgba(138,180,255,.16)",
  "--eyebrow": "#8ab4ff",
  "--cta": "#74a5f9",
  "--cta-hover": "#8fbaff",
  "--icon-bg": "rgba(116,165,249,.13)",
  "--ok": "#5fd39b",
  "--info": "#6fb6ea",
  "--warn": "#e3b25c",
  "--danger": "#f4796a",
  "--danger-soft": "rgba(244,121,106,.14)",
  "--success-soft": "rgba(95,211,155,.14)",
  "--warning-soft": "rgba(227,178,92,.14)",
  "--info-soft": "rgba(111,182,234,.14)",
  "--pin": "#e0a94f",
  "--shared": "#7fa9e0",
  "--rail-bg": "rgba(6,9,14,.82)",
  "--header-bg": "rgba(6,9,14,.66)",
  ...shellGround(["80% -8%", "#16294d"], ["6% 110%", "#12314a"], ["#080b11", "#0a0e16", "#0c111b"]),
};

/**
 * What differs between the derived themes. With no switches, small titles take the deep accent,
 * chip texts take `--cta`, and the soft text on the shell stays as the set or `BASE_TOKENS` has
 * it.
 */
type Switches = {
  /** Small titles have the accent colour itself. */
  dark?: boolean;
  /**
   * Replaces the soft text colour on the shell by a slightly lighter one than the #9db4ab of
   * `BASE_TOKENS`. It suits dark shells; Sapphire goes without it and keeps its own #48607e.
   */
  softerOnShell?: boolean;
  /** Of texts on chips. Otherwise they have the colour of filled buttons. */
  chipInk?: string;
};

/** Texts on the light cards become dark enough to be read. */
function deriveStaffTheme(colours: TokenSet, accentDeep: string, switches: Switches = {}): TokenSet {
  const { dark, softerOnShell, chipInk } = switches;
  // The set is spread first, so the values below win over it. The last spread adds no key at all
  // when the switch is off: a key holding undefined would hide the value of `BASE_TOKENS` once
  // `composeThemeTokens` merges them.
  return {
    ...colours,
    "--accent-deep": accentDeep,
    "--badge-ink": accentDeep,
    "--eyebrow": dark ? colours["--accent"] : accentDeep,
    "--chip-ink": chipInk ?? colours["--cta"],
    "--ink-soft": "#52625c",
    "--ok": "#1e6945",
    "--danger": "#aa3626",
    ...(softerOnShell && { "--on-shell-soft": "#a5bab2" }),
  } as TokenSet;
}

/**
 * The type demands an entry for each id in `STAFF_THEME_IDS`. Onyx isn't derived, because the dark
 * inks that `deriveStaffTheme` sets are meant for light cards and would be hard to read on its
 * #1b222d.
 */
export const STAFF_THEMES: Record<StaffThemeId, TokenSet> = {
  sapphire: deriveStaffTheme(SAPPHIRE, "#71531f"),
  navy: deriveStaffTheme(NAVY, "#1c4f9e", { dark: true, softerOnShell: true, chipInk: "#1e55b7" }),
  onyx: ONYX,
  graphite: deriveStaffTheme(GRAPHITE, "#745017", { softerOnShell: true }),
  plum: deriveStaffTheme(PLUM, "#794a39", { softerOnShell: true }),
  emerald: deriveStaffTheme(EMERALD, "#74541f", { softerOnShell: true }),
};

/**
 * Unknown names don't throw: a stored "pearl" gives Sapphire, and an unknown surface gives "soft".
 * With "soft" the cards take the theme's `--paper`, with the other surfaces `--paper-card` is
 * white.
 */
export const staffThemeTokens = (theme: string = DEFAULT_STAFF_THEME, surface: string = "soft"): TokenSet =>
  composeThemeTokens(pick(STAFF_THEMES, theme, DEFAULT_STAFF_THEME), surface);

// The fonts that the page itself loads. English text may have Arabic names in it, and those of a device's own fonts wouldn't
// match it, so these come last.
const PLEX_ARABIC = 'var(--font-plex-arabic), "IBM Plex Sans Arabic"';
/**
 * Browsers choose a font for each character, so Latin letters come from the first family and
 * Arabic ones from Plex, before the device's fonts are tried. The variables have no fallback: if
 * one isn't defined, the whole list is invalid, not just that name.
 */
const HANKEN = `var(--font-hanken), "Hanken Grotesk", ${PLEX_ARABIC}, system-ui, sans-serif`;
const NEWSREADER = `var(--font-newsreader), "Newsreader", ${PLEX_ARABIC}, Georgia, serif`;

/** Headings and all other texts. */
const fonts = (display: string, ui: string): TokenSet => ({ "--font-display": display, "--font-ui": ui });

/**
 * The keys are the names that `fontTokens` accepts. "editorial" has to stay, as it is the fallback
 * there.
 */
export const FONT_STYLES = {
  editorial: fonts(`var(--font-spectral), "Spectral", ${PLEX_ARABIC}, Georgia, serif`, HANKEN),
  modern: fonts(`var(--font-space-grotesk), "Space Grotesk", ${PLEX_ARABIC}, system-ui, sans-serif`, HANKEN),
  classic: fonts(NEWSREADER, NEWSREADER),
};
/**
 * Plex comes first here, so Latin letters within Arabic text use it too, as far as it has them.
 */
export const ARABIC_FONT_TOKENS = fonts(`${PLEX_ARABIC}, sans-serif`, `${PLEX_ARABIC}, sans-serif`);

/**
 * In Arabic the style has no effect. In other languages an unknown style counts as "editorial".
 */
export const fontTokens = (lang: Lang, style: string = "editorial"): TokenSet =>
  lang === "ar" ? ARABIC_FONT_TOKENS : pick(FONT_STYLES, style, "editorial");

type ThemeChoice = { key: StaffThemeId; shell: string; cta: string; accent: string; swatch: string };

/** The staff themes that people can choose from. */
export const APP_THEME_CHOICES: ThemeChoice[] = STAFF_THEME_IDS.map((key) => {
  // The property names have dashes, so they are renamed here. A missing one becomes an empty
  // string, which keeps the fields of `ThemeChoice` strings.
  const { "--shell-solid": shell = "", "--cta": cta = "", "--accent": accent = "" } = STAFF_THEMES[key];
  // The swatch is plain shell colour up to 62% and then blends into the button colour. For Navy
  // that is #0f1f3d turning into #1e56b8.
  return {
    key,
    shell,
    cta,
    accent,
    swatch: `linear-gradient(140deg, ${shell} 0%, ${shell} 62%, ${cta} 100%)`,
  };
});
