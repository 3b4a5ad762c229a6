// What a screen's look is made of: style properties that it sets on its root element and that components read by name. A
// set of colours is a staff theme (staff-themes.ts) or a clinic's palette (palettes.ts), added to these.
import { SHARED_TOKENS, type TokenSet } from "./base-tokens.ts";

type SurfaceLook = "soft" | "crisp" | "elevated";

export const BASE_TOKENS: TokenSet = {
  ...SHARED_TOKENS,

  "--ink": "#16241f",
  "--ink-soft": "#5d6f68",
  "--surface": "#ffffff",
  "--on-shell": "#eef4ef",
  "--on-shell-soft": "#9db4ab",
  "--metric-bg": "rgba(255,255,255,.07)",
  "--rail-line": "rgba(255,255,255,.14)",

  "--info": "#2f6f97",
  "--success-soft": "rgba(35,122,80,.12)",
  "--warning-soft": "rgba(138,96,18,.12)",
  "--info-soft": "rgba(47,111,151,.12)",
  "--on-primary": "#ffffff",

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
  "--space-8": "32px",
  "--space-10": "40px",
  "--space-12": "48px",

  "--text-base": "15px",
  "--text-md": "17px",
  "--text-h2": "clamp(22px,4.4vw,28px)",
  "--text-h1": "clamp(28px,6.5vw,46px)",
  "--text-display": "clamp(30px,7vw,52px)",
};

/** How cards look. */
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

/** The table's own entry with that name, not an inherited one such as "constructor". */
export function pick<K extends string, V>(table: Record<K, V>, key: string, otherwise: K): V {
  return table[Object.hasOwn(table, key) ? (key as K) : otherwise];
}

/** A set's own card colours win over the surface's. */
export function composeThemeTokens(set: TokenSet, surface: string): TokenSet {
  const card = pick(SURFACE_TOKENS, surface, "soft");
  const paper = card === SURFACE_TOKENS.soft ? set["--paper"] : "#ffffff";
  return { ...BASE_TOKENS, ...card, ...set, "--paper-card": paper } as TokenSet;
}
