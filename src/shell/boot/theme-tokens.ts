// The colours and sizes of every screen: style properties that a screen sets on its root element and that components read
// by name. A set is a palette or a staff theme (staff-themes.ts), added to the base tokens.
import { BASE_TOKENS, GOLD, type TokenSet } from "./base-tokens.ts";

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

/** Three staff themes are made of these. */
export const PALETTES: Record<"emerald" | "plum" | "graphite", TokenSet> = {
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
};

const CARD_TOKENS: TokenSet = {
  "--card-bg": "var(--paper-card)",
  "--card-line": "rgba(22,36,31,.12)",
  "--chip-bg": "rgba(22,36,31,.06)",
  "--card-shadow": "0 10px 30px rgba(4,20,16,.22)",
};

/** The table's own entry with that name, not an inherited one such as "constructor". */
export function pick<K extends string, V>(table: Record<K, V>, key: string, otherwise: K): V {
  return table[Object.hasOwn(table, key) ? (key as K) : otherwise];
}

export const composeThemeTokens = (set: TokenSet): TokenSet => ({
  ...BASE_TOKENS,
  "--paper-card": set["--paper"] ?? "#ffffff",
  ...CARD_TOKENS,
  ...set,
});
