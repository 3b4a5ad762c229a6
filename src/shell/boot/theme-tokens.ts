// The colours, sizes and fonts of every screen: style properties that a screen sets on its root element and that
// components read by name. A set is a palette (patients' pages, web site) or a staff theme, added to the base tokens.
import type { CSSProperties } from "react";
import type { Lang } from "./language.ts";
import { STAFF_THEME_IDS, type StaffThemeId } from "./theme-mode.ts";

export type TokenSet = CSSProperties & Record<`--${string}`, string>;
export type PaletteKey = "emerald" | "sapphire" | "plum" | "graphite" | "pearl";
export type Surface = "soft" | "crisp" | "elevated";
export type FontStyle = "editorial" | "modern" | "classic";

export const BASE_TOKENS: TokenSet = {
  "--ink": "#16241f",
  "--ink-soft": "#5d6f68",
  "--surface": "#ffffff",
  "--on-shell": "#eef4ef",
  "--on-shell-soft": "#9db4ab",
  "--metric-bg": "rgba(255,255,255,.07)",
  "--rail-line": "rgba(255,255,255,.14)",

  "--ok": "#237a50",
  "--info": "#2f6f97",
  "--warn": "#8a6012",
  "--danger": "#bb3b2a",
  "--danger-soft": "rgba(187,59,42,.10)",
  "--success-soft": "rgba(35,122,80,.12)",
  "--warning-soft": "rgba(138,96,18,.12)",
  "--info-soft": "rgba(47,111,151,.12)",
  "--on-primary": "#ffffff",
  "--on-accent": "#23190a",
  "--on-status": "#ffffff",

  "--text": "var(--ink)",
  "--text-muted": "var(--ink-soft)",
  "--text-on-shell": "var(--on-shell)",
  "--text-on-shell-muted": "var(--on-shell-soft)",
  "--background": "var(--shell-solid)",
  "--surface-elevated": "var(--card-bg)",
  "--border": "var(--card-line)",
  "--border-rail": "var(--rail-line)",
  "--primary": "var(--cta)",
  "--primary-hover": "var(--cta-hover)",
  "--secondary": "var(--accent)",
  "--success": "var(--ok)",
  "--warning": "var(--warn)",

  "--space-1": "4px",
  "--space-2": "8px",
  "--space-3": "12px",
  "--space-4": "16px",
  "--space-5": "20px",
  "--space-6": "24px",
  "--space-8": "32px",
  "--space-10": "40px",
  "--space-12": "48px",

  "--text-xs": "11px",
  "--text-sm": "12.5px",
  "--text-base": "15px",
  "--text-md": "17px",
  "--text-h3": "clamp(19px,3.2vw,22px)",
  "--text-h2": "clamp(22px,4.4vw,28px)",
  "--text-h1": "clamp(28px,6.5vw,46px)",
  "--text-display": "clamp(30px,7vw,52px)",

  "--radius-sm": "10px",
  "--radius-md": "14px",
  "--radius-lg": "20px",
  "--radius-pill": "999px",
};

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

export const PALETTES: Record<PaletteKey, TokenSet> = {
  emerald: {
    "--accent": "#cfa44d",
    "--accent-deep": "#8c6626",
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
  },
  sapphire: {
    "--accent": "#d6ab55",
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
  plum: {
    "--accent": "#d39a86",
    "--accent-deep": "#965c47",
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
  graphite: {
    "--accent": "#d9a13f",
    "--accent-deep": "#90631d",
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
  },
  pearl: {
    "--accent": "#d6ab55",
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

type Derivation = {
  accentDeep: string;
  /** The small text above headings stands on a dark background, so it has the accent colour itself. */
  dark?: boolean;
  softerOnShell?: boolean;
  chipInk?: string;
};

function deriveStaffTheme(set: TokenSet, { accentDeep, dark, softerOnShell, chipInk }: Derivation): TokenSet {
  return {
    ...set,
    "--accent-deep": accentDeep,
    "--badge-ink": accentDeep,
    "--eyebrow": dark ? set["--accent"] : accentDeep,
    "--ink-soft": "#52625c",
    "--ok": "#1e6945",
    "--danger": "#aa3626",
    ...(softerOnShell && { "--on-shell-soft": "#a5bab2" }),
    "--chip-ink": chipInk ?? set["--cta"],
  } as TokenSet;
}

export const STAFF_THEMES: Record<StaffThemeId, TokenSet> = {
  sapphire: deriveStaffTheme(STAFF_SAPPHIRE, { accentDeep: "#71531f" }),
  navy: deriveStaffTheme(STAFF_NAVY, {
    accentDeep: "#1c4f9e",
    dark: true,
    softerOnShell: true,
    chipInk: "#1e55b7",
  }),
  onyx: STAFF_ONYX,
  graphite: deriveStaffTheme(PALETTES.graphite, { accentDeep: "#745017", softerOnShell: true }),
  plum: deriveStaffTheme(PALETTES.plum, { accentDeep: "#794a39", softerOnShell: true }),
  emerald: deriveStaffTheme(PALETTES.emerald, { accentDeep: "#74541f", softerOnShell: true }),
};

export const SURFACE_TOKENS: Record<Surface, TokenSet> = {
  soft: {
    "--card-bg": "var(--paper-card)",
    "--card-line": "rgba(22,36,31,.12)",
    "--chip-bg": "rgba(22,36,31,.06)",
    "--card-shadow": "0 10px 30px rgba(4,20,16,.22)",
  },
  crisp: {
    "--card-bg": "#ffffff",
    "--card-line": "rgba(22,36,31,.18)",
    "--chip-bg": "rgba(22,36,31,.05)",
    "--card-shadow": "0 1px 0 rgba(22,36,31,.06)",
  },
  elevated: {
    "--card-bg": "#ffffff",
    "--card-line": "rgba(22,36,31,.07)",
    "--chip-bg": "rgba(22,36,31,.05)",
    "--card-shadow": "0 22px 50px rgba(4,20,16,.32)",
  },
};

// The first name of each list is the font that the page itself loads (global.css).
const HANKEN = 'var(--font-hanken), "Hanken Grotesk", system-ui, sans-serif';
const NEWSREADER = 'var(--font-newsreader), "Newsreader", Georgia, serif';
const PLEX_ARABIC = 'var(--font-plex-arabic), "IBM Plex Sans Arabic", sans-serif';

export const FONT_STYLES: Record<FontStyle, TokenSet> = {
  editorial: { "--font-display": 'var(--font-spectral), "Spectral", Georgia, serif', "--font-ui": HANKEN },
  modern: {
    "--font-display": 'var(--font-space-grotesk), "Space Grotesk", system-ui, sans-serif',
    "--font-ui": HANKEN,
  },
  classic: { "--font-display": NEWSREADER, "--font-ui": NEWSREADER },
};
export const ARABIC_FONT_TOKENS: TokenSet = { "--font-display": PLEX_ARABIC, "--font-ui": PLEX_ARABIC };

/** The table's own entry with that name, not an inherited one such as "constructor". */
function pick<K extends string, V>(table: Record<K, V>, key: string, otherwise: K): V {
  return table[Object.hasOwn(table, key) ? (key as K) : otherwise];
}

export function composeThemeTokens(set: TokenSet, surface: string): TokenSet {
  const card = pick(SURFACE_TOKENS, surface, "soft");
  const tokens: TokenSet = {
    ...BASE_TOKENS,
    ...set,
    "--paper-card": card === SURFACE_TOKENS.soft ? (set["--paper"] ?? "#ffffff") : "#ffffff",
    ...card,
  };
  // a set's own card colours win over the surface's
  for (const name of Object.keys(card) as `--${string}`[]) {
    const own = set[name];
    if (own) tokens[name] = own;
  }
  return tokens;
}

export function themeTokens(palette: string = "emerald", surface: string = "soft"): TokenSet {
  return composeThemeTokens(pick(PALETTES, palette, "emerald"), surface);
}

export function staffThemeTokens(theme: string = "sapphire", surface: string = "soft"): TokenSet {
  return composeThemeTokens(pick(STAFF_THEMES, theme, "sapphire"), surface);
}

export function fontTokens(lang: Lang, style: string = "editorial"): TokenSet {
  return lang === "ar" ? ARABIC_FONT_TOKENS : pick(FONT_STYLES, style, "editorial");
}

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

/** The choices of the web site's theme editor. Their backgrounds are darker than the palettes' own. */
export const PALETTE_CHOICES: { key: PaletteKey; shell: string; cta: string; accent: string }[] = [
  { key: "emerald", shell: "#0b2a25", cta: "#0f463d", accent: "#cfa44d" },
  { key: "sapphire", shell: "#0d1f3e", cta: "#1a3c70", accent: "#d6ab55" },
  { key: "plum", shell: "#2c1428", cta: "#5d2a50", accent: "#d39a86" },
  { key: "graphite", shell: "#1a262b", cta: "#2c3b44", accent: "#d9a13f" },
];
