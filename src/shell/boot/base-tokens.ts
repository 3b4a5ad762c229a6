// What all sets of tokens have in common (staff-themes.ts). Patients download only this: their pages have their clinic's own
// colours.
import type { CSSProperties } from "react";
import type { Palette } from "../../data/records/portal.ts";

export type TokenSet = CSSProperties & Record<`--${string}`, string>;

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

  "--warning": "var(--warn)",

  "--space-1": "4px",
  "--space-2": "8px",
  "--space-3": "12px",
  "--space-4": "16px",
  "--space-5": "20px",
  "--space-6": "24px",
  "--space-8": "32px",
  "--space-10": "40px",

  "--text-xs": "11px",
  "--text-sm": "12.5px",
  "--text-base": "15px",
  "--text-md": "17px",
  "--text-h3": "clamp(19px,3.2vw,22px)",
  "--text-h2": "clamp(22px,4.4vw,28px)",

  "--radius-sm": "10px",
  "--radius-md": "14px",
  "--radius-lg": "20px",
  "--radius-pill": "999px",
};

/** Of each palette. It shows on patients' pages too. */
export const GOLD: Record<Palette, string> = {
  emerald: "#cfa44d",
  sapphire: "#d6ab55",
  plum: "#d39a86",
  graphite: "#d9a13f",
  pearl: "#d6ab55",
};
