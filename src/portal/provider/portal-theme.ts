// The clinic's colours as CSS variables: those that a page of the portal reads, because patients download no others. What the
// portal takes from kit and shell reads the staff app's variables, which point at the clinic's here.
import type { BrandGrade } from "../../data/records/portal.ts";
import { SHARED_TOKENS, type TokenSet } from "../../shell/boot/base-tokens.ts";
import { shownTokens, siteLook } from "../../site-theme/shown-tokens.ts";
import { PP_CLAY_SHADOW } from "../look/style-tokens.ts";

export const BRIDGE: TokenSet = {
  "--ink": "var(--site-ink)",
  "--ink-soft": "var(--site-ink-soft)",
  "--surface": "var(--site-surface)",
  "--paper-card": "var(--site-surface)",
  "--card-bg": "var(--site-surface)",
  "--paper": "var(--site-canvas)",
  "--shell-solid": "var(--site-canvas)",
  "--card-line": "var(--site-line)",
  "--rail-line": "var(--site-line)",
  "--card-shadow": PP_CLAY_SHADOW,
  "--chip-bg": "var(--site-brand-soft)",
  "--icon-bg": "var(--site-brand-soft)",
  "--shell-grad": "var(--site-hero-grad)",
  "--on-shell": "var(--site-ink)",
  "--on-shell-soft": "var(--site-ink-soft)",
  "--rail-bg": "color-mix(in srgb, var(--site-surface) 82%, transparent)",
  "--header-bg": "color-mix(in srgb, var(--site-surface) 82%, transparent)",
  "--metric-bg": "color-mix(in srgb, var(--site-ink) 4%, transparent)",
  "--cta": "var(--site-brand)",
  "--cta-hover": "var(--site-brand-hover)",
  "--on-primary": "var(--site-on-brand)",
  "--accent": "var(--site-gold)",
  "--accent-deep": "var(--site-gold-ink)",
  "--accent-soft": "var(--site-gold-soft)",
};

// Spectral and Georgia have no Arabic letters, and those of a device's own serif font don't match the running text.
export const FONTS: TokenSet = {
  "--font-display":
    'var(--font-spectral), "Spectral", Georgia, var(--font-plex-arabic), "IBM Plex Sans Arabic", serif',
  "--font-body":
    'var(--font-hanken), "Hanken Grotesk", var(--font-plex-arabic), "IBM Plex Sans Arabic", sans-serif',
};

/** Later entries win. */
export const portalTheme = (palette: string, grade: BrandGrade | null): TokenSet => ({
  ...SHARED_TOKENS,
  ...shownTokens(siteLook(palette, grade)),
  ...BRIDGE,
  ...FONTS,
});
