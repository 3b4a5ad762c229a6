// The colours and fonts of the staff screens. Each theme is a set of tokens (theme-tokens.ts).
import type { TokenSet } from "./base-tokens.ts";
import type { Lang } from "./language.ts";
import { STAFF_THEME_IDS, type StaffThemeId } from "./theme-mode.ts";
import { composeThemeTokens, PALETTES, pick, shellGround } from "./theme-tokens.ts";

const STAFF_SAPPHIRE: TokenSet = {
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

const STAFF_NAVY: TokenSet = {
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
const STAFF_ONYX: TokenSet = {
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

type Derivation = { accentDeep: string; softerOnShell?: boolean };

const deriveStaffTheme = (set: TokenSet, { accentDeep, softerOnShell }: Derivation): TokenSet => ({
  ...set,
  "--accent-deep": accentDeep,
  "--ink-soft": "#52625c",
  "--ok": "#1e6945",
  "--danger": "#aa3626",
  ...(softerOnShell && { "--on-shell-soft": "#a5bab2" }),
});

export const STAFF_THEMES: Record<StaffThemeId, TokenSet> = {
  sapphire: deriveStaffTheme(STAFF_SAPPHIRE, { accentDeep: "#71531f" }),
  navy: deriveStaffTheme(STAFF_NAVY, { accentDeep: "#1c4f9e", softerOnShell: true }),
  onyx: STAFF_ONYX,
  graphite: deriveStaffTheme(PALETTES.graphite, { accentDeep: "#745017", softerOnShell: true }),
  plum: deriveStaffTheme(PALETTES.plum, { accentDeep: "#794a39", softerOnShell: true }),
  emerald: deriveStaffTheme(PALETTES.emerald, { accentDeep: "#74541f", softerOnShell: true }),
};

// The fonts that the page itself loads (global.css). English text may have Arabic names in it.
const PLEX_ARABIC = 'var(--font-plex-arabic), "IBM Plex Sans Arabic", sans-serif';
const ENGLISH_FONT_TOKENS: TokenSet = {
  "--font-display": `var(--font-spectral), "Spectral", ${PLEX_ARABIC}`,
  "--font-ui": `var(--font-hanken), "Hanken Grotesk", ${PLEX_ARABIC}`,
};
const ARABIC_FONT_TOKENS: TokenSet = { "--font-display": PLEX_ARABIC, "--font-ui": PLEX_ARABIC };

export const staffThemeTokens = (theme: string = "sapphire"): TokenSet =>
  composeThemeTokens(pick(STAFF_THEMES, theme, "sapphire"));

export const fontTokens = (lang: Lang): TokenSet =>
  lang === "ar" ? ARABIC_FONT_TOKENS : ENGLISH_FONT_TOKENS;

export type ThemeChoice = { key: StaffThemeId; shell: string; cta: string; accent: string; swatch: string };

/** The staff themes that people can choose from. */
export const APP_THEME_CHOICES: ThemeChoice[] = STAFF_THEME_IDS.map((key) => {
  const { "--shell-solid": shell = "", "--cta": cta = "", "--accent": accent = "" } = STAFF_THEMES[key];
  return {
    key,
    shell,
    cta,
    accent,
    swatch: `linear-gradient(140deg, ${shell} 0%, ${shell} 62%, ${cta} 100%)`,
  };
});
