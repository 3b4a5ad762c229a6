// The colours and sizes of every screen: style properties that a screen sets on its root element and that components read
// by name. A set is a palette or a staff theme (staff-themes.ts), added to the base tokens.
import type { Palette } from "../../data/records/portal.ts";
import { BASE_TOKENS, GOLD, type TokenSet } from "./base-tokens.ts";

type SurfaceLook = "soft" | "crisp" | "elevated";

type Glow = [centre: string, colour: string];

/** The app's background: two glows over a gradient whose first colour is the set's `--shell-solid`. */
export function shellGround(first: Glow, second: Glow, stops: [string, string, string]): TokenSet {
  const layers = [
    `radial-gradient(1200px 700px at ${first[0]}, ${first[1]}, transparent 55%)`,
    `radial-gradient(900px 600px at ${second[0]}, ${second[1]}, transparent 50%)`,
    `linear-gradient(160deg, ${stops[0]} 0%, ${stops[1]} 55%, ${stops[2]} 100%)`,
  ];
  return { "--shell-solid": stops[0], "--shell-grad": layers.join(", ") };
}

export const PALETTES: Record<Palette, TokenSet> = {
  emerald: {
    "--accent": GOLD.emerald,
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
  plum: {
    "--accent": GOLD.plum,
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
    "--accent": GOLD.graphite,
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

export const SURFACE_TOKENS: Record<SurfaceLook, TokenSet> = {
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

/** The table's own entry with that name, not an inherited one such as "constructor". */
export function pick<K extends string, V>(table: Record<K, V>, key: string, otherwise: K): V {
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
