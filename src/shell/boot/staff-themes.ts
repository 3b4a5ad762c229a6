// The colours and fonts of the staff screens: style properties that a screen sets on its root element and that components
// read by name. A theme adds its own to the base tokens.
import { BASE_TOKENS, GOLD, type TokenSet } from "./base-tokens.ts";
import type { Lang } from "./language.ts";
import { DEFAULT_STAFF_THEME, isStaffThemeId, STAFF_THEME_IDS, type StaffThemeId } from "./theme-mode.ts";

type Glow = [centre: string, colour: string];

/** The app's background: two glows over a gradient whose first colour is the set's `--shell-solid`. */
function shellGround(first: Glow, second: Glow, stops: [string, string, string]): TokenSet {
  const layers = [
    `radial-gradient(1200px 700px at ${first[0]}, ${first[1]}, transparent 55%)`,
    `radial-gradient(900px 600px at ${second[0]}, ${second[1]}, transparent 50%)`,
    `linear-gradient(160deg, ${stops[0]} 0%, ${stops[1]} 55%, ${stops[2]} 100%)`,
  ];
  return { "--shell-solid": stops[0], "--shell-grad": layers.join(", ") };
}

/** What the themes with light cards have in common. */
const LIGHT_CARDS: TokenSet = {
  "--card-line": "rgba(22,36,31,.12)",
  "--chip-bg": "rgba(22,36,31,.06)",
  "--card-shadow": "0 10px 30px rgba(4,20,16,.22)",
  "--ink-soft": "#52625c",
  "--on-shell-soft": "#a5bab2",
  "--ok": "#1e6945",
  "--danger": "#aa3626",
  "--pin": "#8f6315",
  "--shared": "#3a68a0",
};

const STAFF_THEMES: Record<StaffThemeId, TokenSet> = {
  sapphire: {
    ...LIGHT_CARDS,
    "--on-shell": "#0f2440",
    "--on-shell-soft": "#48607e",
    "--metric-bg": "rgba(15,36,64,.04)",
    "--rail-line": "rgba(15,36,64,.12)",
    "--accent": "#d6ab55",
    "--accent-deep": "#71531f",
    "--accent-soft": "rgba(214,171,85,.14)",
    "--cta": "#1257c6",
    "--cta-hover": "#0e46a1",
    "--icon-bg": "rgba(18,87,198,.10)",
    "--paper": "#ffffff",
    "--rail-bg": "rgba(255,255,255,.74)",
    "--header-bg": "rgba(255,255,255,.64)",
    ...shellGround(
      ["78% -8%", "rgba(18,87,198,.10)"],
      ["8% 108%", "rgba(53,160,255,.10)"],
      ["#eaf2fc", "#e3edfa", "#dde9f7"],
    ),
  },
  navy: {
    ...LIGHT_CARDS,
    "--accent": "#7db3ff",
    "--accent-deep": "#1c4f9e",
    "--accent-soft": "rgba(125,179,255,.16)",
    "--cta": "#1e56b8",
    "--cta-hover": "#2a66cf",
    "--icon-bg": "rgba(30,86,184,.14)",
    "--paper": "#eef2fa",
    "--rail-bg": "rgba(11,24,46,.78)",
    "--header-bg": "rgba(11,24,46,.62)",
    ...shellGround(["80% -8%", "#1d3d75"], ["6% 110%", "#143a63"], ["#0f1f3d", "#0c1a34", "#091428"]),
  },
  /** The one theme whose cards are dark too. */
  onyx: {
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
  },
  graphite: {
    ...LIGHT_CARDS,
    "--accent": GOLD.graphite,
    "--accent-deep": "#745017",
    "--accent-soft": "rgba(217,161,63,.15)",
    "--cta": "#2c3b44",
    "--cta-hover": "#384a55",
    "--icon-bg": "rgba(44,59,68,.12)",
    "--paper": "#eef0f1",
    "--rail-bg": "rgba(33,45,52,.76)",
    "--header-bg": "rgba(33,45,52,.58)",
    ...shellGround(["80% -8%", "#365660"], ["6% 110%", "#2b4049"], ["#293742", "#222e34", "#1b252a"]),
  },
  plum: {
    ...LIGHT_CARDS,
    "--accent": GOLD.plum,
    "--accent-deep": "#794a39",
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
  },
  emerald: {
    ...LIGHT_CARDS,
    "--accent": GOLD.emerald,
    "--accent-deep": "#74541f",
    "--accent-soft": "rgba(207,164,77,.14)",
    "--cta": "#0f463d",
    "--cta-hover": "#13564b",
    "--icon-bg": "rgba(15,70,61,.10)",
    "--paper": "#f6f1e6",
    "--rail-bg": "rgba(17,48,42,.72)",
    "--header-bg": "rgba(17,48,42,.55)",
    ...shellGround(["78% -8%", "#1c534a"], ["8% 108%", "#14485a"], ["#16403a", "#12352f", "#0f2b2b"]),
  },
};

// The fonts that the page itself loads (global.css). English text may have Arabic names in it.
const PLEX_ARABIC = 'var(--font-plex-arabic), "IBM Plex Sans Arabic", sans-serif';
const ENGLISH_FONT_TOKENS: TokenSet = {
  "--font-display": `var(--font-spectral), "Spectral", ${PLEX_ARABIC}`,
  "--font-ui": `var(--font-hanken), "Hanken Grotesk", ${PLEX_ARABIC}`,
};
const ARABIC_FONT_TOKENS: TokenSet = { "--font-display": PLEX_ARABIC, "--font-ui": PLEX_ARABIC };

/** Of a name that is no theme, the default one. */
export function staffThemeTokens(theme: string = DEFAULT_STAFF_THEME): TokenSet {
  const colours = STAFF_THEMES[isStaffThemeId(theme) ? theme : DEFAULT_STAFF_THEME];
  const { "--paper": paper = "" } = colours;
  return { ...BASE_TOKENS, ...colours, "--paper-card": paper, "--card-bg": "var(--paper-card)" };
}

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
