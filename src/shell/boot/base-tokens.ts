// The style properties of every theme that patients' pages read too. Patients download only these: their pages have their
// clinic's own colours. All others stand in theme-tokens.ts.
import type { CSSProperties } from "react";
import type { Palette } from "../../data/records/portal.ts";

export type TokenSet = CSSProperties & Record<`--${string}`, string>;

export const SHARED_TOKENS: TokenSet = {
  "--ok": "#237a50",
  "--warn": "#8a6012",
  "--danger": "#bb3b2a",
  "--danger-soft": "rgba(187,59,42,.10)",
  "--on-accent": "#23190a",
  "--on-status": "#ffffff",

  "--space-2": "8px",
  "--space-3": "12px",
  "--space-4": "16px",
  "--space-5": "20px",
  "--space-6": "24px",

  "--text-xs": "11px",
  "--text-sm": "12.5px",
  "--text-h3": "clamp(19px,3.2vw,22px)",

  "--radius-sm": "10px",
  "--radius-md": "14px",
  "--radius-lg": "20px",
  "--radius-pill": "999px",
};

/** The accent colour of each palette. */
export const GOLD: Record<Palette, string> = {
  emerald: "#cfa44d",
  sapphire: "#d6ab55",
  plum: "#d39a86",
  graphite: "#d9a13f",
  pearl: "#d6ab55",
};
