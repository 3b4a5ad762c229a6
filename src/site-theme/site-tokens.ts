// The whole look of a clinic's own site: the `--site-…` style properties that it sets on its root element, for light and dark
// pages. The colour lab and the plain public pages show more of them than patients' pages do (shown-tokens.ts).
import { darkenToLuminance, lightenToLuminance } from "./colours.ts";
import { brandRamp, RAMP_STEPS } from "./lab-palette.ts";
import {
  labGlow,
  labShadow,
  mix,
  percent,
  type SiteLook,
  type SiteTokens,
  type StoredGrade,
  shownTokens,
  siteLook,
} from "./shown-tokens.ts";

export type { SiteTokens };

/** What is the same for every clinic: sizes of text, space, corners and movement. */
const SIZES: SiteTokens = {
  "--site-display": "clamp(40px, 6.2vw, 64px)",
  "--site-space-xs": "4px",
  "--site-space-sm": "8px",
  "--site-space-md": "16px",
  "--site-space-lg": "24px",
  "--site-space-xl": "32px",
  "--site-space-2xl": "clamp(36px, 8vw, 48px)",
  "--site-space-3xl": "64px",
  "--site-section": "clamp(48px, 10vw, 112px)",
  "--site-gutter": "clamp(16px, 4vw, 32px)",
  "--site-measure": "68ch",
  "--site-headbar": "clamp(60px, 13vw, 68px)",
  "--site-radius-sm": "10px",
  "--site-radius-md": "14px",
  "--site-radius-lg": "20px",
  "--site-radius-xl": "28px",
  "--site-radius-pill": "999px",
  "--site-tap-min": "44px",

  "--site-ease": "cubic-bezier(.22,.61,.36,1)",
  "--site-ease-spring": "cubic-bezier(.34,1.4,.64,1)",
  "--site-t-fast": "170ms",
  "--site-t-med": "260ms",
  "--site-t-reveal": "420ms",
  "--site-sheen-t": "620ms",
  "--site-reveal-y": "16px",
  "--site-zoom-scale": "1.06",
  "--site-zoom-t": "640ms",
};

function sheen(strength: number): string {
  // A slanted band of white that fades out on both sides. The strength is its opacity in percent
  // at the middle.
  return `linear-gradient(100deg, transparent 22%, ${mix("#fff", strength)} 50%, transparent 78%)`;
}

function focusRing(colour: string, strength: number, gap = "var(--site-surface)"): string {
  // The first shadow is painted on top, so the 3px in the gap colour cover the inner half of the
  // 6px ring and leave 3px of it visible. In the other order the gap would vanish. The default gap
  // is a variable, so it follows the surface into dark mode by itself.
  return `0 0 0 3px ${gap}, 0 0 0 6px ${mix(colour, strength)}`;
}

/**
 * Depends on the colours and gold alone, so it works the same for all three sources. What the lab
 * does differently is laid over it afterwards.
 */
function otherTokens({ colours, gold }: SiteLook): SiteTokens {
  const { brand, brandHover, brandDeep, shine, shine2, shineSoft } = colours;
  // "--site-wash-deep" repeats the deep brand colour under a name that the dark set leaves alone.
  // Bands that carry white text need it, since "--site-brand-deep" becomes light there.
  return {
    ...SIZES,
    "--site-wash-deep": brandDeep,
    "--site-on-deep": mix("#ffffff", 95, shine),
    "--site-on-deep-soft": mix("#ffffff", 74, `${shine} 8%`),
    "--site-shine": shine,
    "--site-shine-2": shine2,
    "--site-shine-soft": shineSoft,
    "--site-grad-cta-hover": `linear-gradient(180deg, ${brandHover} 0%, ${brandDeep} 100%)`,
    "--site-grad-text": `linear-gradient(96deg, ${brandDeep}, ${brand})`,
    "--site-grad-deep": [
      `radial-gradient(1000px 620px at 82% -18%, ${mix(shine, 26)} 0%, transparent 60%)`,
      `radial-gradient(760px 520px at 4% 120%, ${mix(shine2, 18)} 0%, transparent 55%)`,
      `linear-gradient(158deg, ${brandDeep} 0%, ${mix(brandDeep, 64, "#05070f")} 100%)`,
    ].join(", "),
    "--site-grad-card-edge": `linear-gradient(90deg, transparent, ${shine} 50%, transparent)`,
    "--site-sheen": sheen(55),
    "--site-shadow-sm": `0 1px 2px ${mix(brandDeep, 8)}`,
    "--site-shadow-xl": `0 26px 52px -12px ${mix(brandDeep, 24)}`,
    "--site-glow-md": `0 10px 26px -6px ${mix(shine, 40)}`,
    "--site-glow-lg": `0 18px 46px -10px ${mix(shine, 46)}`,
    "--site-glow-gold": `0 10px 26px -6px ${mix(gold, 40)}`,
    "--site-duotone": `linear-gradient(180deg, ${mix(brandDeep, 12)} 0%, ${mix(brandDeep, 68)} 100%)`,
    "--site-scrim-side": `linear-gradient(90deg, ${mix(brandDeep, 84)} 0%, ${mix(brandDeep, 32)} 55%, transparent 100%)`,
    "--site-media-ring": `0 0 0 1px ${mix(brandDeep, 12)}`,
    "--site-focus-ring": focusRing(shine, 60),
    "--site-focus-ring-deep": focusRing(shine, 70, brandDeep),
  };
}

/** What the colour lab adds: the brand in eleven shades, and how glossy surfaces are. */
function labTokens(lab: NonNullable<SiteLook["lab"]>): SiteTokens {
  const { brandHover, brandDeep, finish } = lab;
  // The shades follow the lab's hue and richness, but step 600 is the brand colour passed in here,
  // so "--site-brand-600" equals "--site-brand".
  const ramp = brandRamp(lab.params, lab.brand);
  // The shades and the glass are new names, twelve in all. The rest replace tokens that
  // otherTokens has set, so this has to be spread after it. As with the normal button, a finish of
  // 0 makes the hover gradient flat, with the hover colour at both ends.
  return {
    ...Object.fromEntries(RAMP_STEPS.map((step) => [`--site-brand-${step}`, ramp[step]])),
    "--site-grad-cta-hover": `linear-gradient(180deg, ${brandHover} 0%, ${mix(brandDeep, percent(finish.gradient), brandHover)} 100%)`,
    "--site-sheen": sheen(percent(finish.sheen)),
    "--site-shadow-sm": labShadow(lab, 1, 2, 0, 0.5),
    "--site-shadow-xl": labShadow(lab, 26, 52, -12, 1.7),
    "--site-glow-md": labGlow(lab, 10, 26, -6, 0.95),
    "--site-glow-lg": labGlow(lab, 18, 46, -10, 1.1),
    "--site-glass": mix(lab.shineSoft, percent(finish.glass)),
    "--site-focus-ring": focusRing(lab.focus, 72),
  };
}

/** What is different in the dark. Texts are light enough for the dark surface: their luminances follow from its own. */
function darkTokens({ colours: { brand, shine }, gold, paletteColours }: SiteLook): SiteTokens {
  // Shared by two tokens, which are equal in the light set too.
  const brandSoft = mix(shine, 20);
  // Backgrounds come from the palette even if a lab or a chosen colour is in use, while the texts
  // are tints of the brand and of the gold. Contrast is (lighter + 0.05) / (darker + 0.05), so on
  // a surface of 0.032 the ink has 0.984 / 0.082 = 12, the brand as text 9, gold 8 and secondary
  // text 5.5. The canvas is darker, so contrast there is higher. Whoever raises the surface's
  // luminance must raise those of the texts with it.
  return {
    "--site-canvas": darkenToLuminance(paletteColours.brandDeep, 0.016),
    "--site-surface": darkenToLuminance(paletteColours.brandDeep, 0.032),
    "--site-ink": lightenToLuminance(brand, 0.934),
    "--site-ink-soft": lightenToLuminance(brand, 0.401),
    "--site-line": mix(shine, 22),
    "--site-line-strong": mix(shine, 36),
    "--site-wash": mix(shine, 8),
    "--site-brand-deep": lightenToLuminance(brand, 0.688),
    "--site-brand-soft": brandSoft,
    "--site-shine-soft": brandSoft,
    "--site-gold-ink": lightenToLuminance(gold, 0.606),
    "--site-gold-soft": mix(gold, 18),
  };
}

export function siteTokens(
  palette?: string | null,
  grade?: StoredGrade | null,
  mode: "light" | "dark" = "light",
): SiteTokens {
  // Worked out once, so that all parts below agree on the same source of colours.
  const look = siteLook(palette, grade);
  // Later parts win, so the order matters. The lab comes after the general tokens that it refines.
  // The dark set comes last, because the lab's lines and secondary text are meant for white paper
  // and must give way to it. A part that doesn't apply is null or false and adds nothing.
  return {
    ...shownTokens(look),
    ...otherTokens(look),
    ...(look.lab && labTokens(look.lab)),
    ...(mode === "dark" && darkTokens(look)),
  };
}
