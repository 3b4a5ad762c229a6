// How a clinic's own site looks, as far as patients' pages read it: they download no more than this. site-tokens.ts adds the
// rest. The colours come from the clinic's colour lab, else from the one colour that it chose, else from its palette.
import { GOLD } from "../shell/boot/base-tokens.ts";
import { darkenToLuminance, darkerBy, parseHexColour, toHexColour, WHITE_LUMINANCE } from "./colours.ts";
import { type LabColours, labColours, type ThemeLabParams, validateLabParams } from "./lab-colours.ts";

export type SiteTokens = Record<string, string>;

/** A clinic's own colouring as it was stored. Each part counts only if it can be used. */
export type StoredGrade = { seed?: unknown; lab?: unknown };

/**
 * The ten colours that each source can supply: lab, chosen colour or palette. The lab's own set
 * contains them all, so it can stand in without conversion. What only the lab has, such as inkSoft
 * and lineStrong, must be read from the lab itself.
 */
type SiteColours = Pick<
  LabColours,
  | "brand"
  | "brandHover"
  | "brandDeep"
  | "shine"
  | "shine2"
  | "shineSoft"
  | "goldInk"
  | "ink"
  | "canvas"
  | "wash"
>;

/**
 * Kept apart from the table because it is also the fallback: a lookup there may be undefined, this
 * constant can't be.
 */
const EMERALD: SiteColours = {
  brand: "#0B7A52",
  brandHover: "#096A47",
  brandDeep: "#063D2C",
  shine: "#19D68C",
  shine2: "#34E0BE",
  shineSoft: "#E4FBF1",
  goldInk: "#7C5A12",
  ink: "#08170F",
  canvas: "#FBFEFC",
  wash: "#EAF9F1",
};

/**
 * Gold is looked up by the same key in another table. A key may exist there and not here; such a
 * palette shows its gold with emerald's colours.
 */
export const SITE_SEED_PALETTES: Record<string, SiteColours> = {
  sapphire: {
    brand: "#1666DE",
    brandHover: "#1257C6",
    brandDeep: "#0B3A8F",
    shine: "#38A0FF",
    shine2: "#35D0F0",
    shineSoft: "#E8F1FF",
    goldInk: "#8A6410",
    ink: "#0B1524",
    canvas: "#FBFCFE",
    wash: "#EFF5FF",
  },
  emerald: EMERALD,
  plum: {
    brand: "#B33296",
    brandHover: "#9E2A85",
    brandDeep: "#5A1A4B",
    shine: "#EA5EC8",
    shine2: "#C86BFF",
    shineSoft: "#FBEAF6",
    goldInk: "#8A5A20",
    ink: "#1C0C18",
    canvas: "#FEFBFD",
    wash: "#FBEFF8",
  },
  graphite: {
    brand: "#3A6EA5",
    brandHover: "#32608F",
    brandDeep: "#1F3B57",
    shine: "#5AA0E0",
    shine2: "#63C6D8",
    shineSoft: "#EAF1F8",
    goldInk: "#7E6320",
    ink: "#0E1519",
    canvas: "#FBFCFD",
    wash: "#EEF3F8",
  },
};

/** The table's own entry, not an inherited one such as "constructor". */
function ownEntry<V>(table: Record<string, V>, key: string): V | undefined {
  // A plain table[key] would find the function that objects inherit as "constructor". That is not
  // undefined, so the fallback to emerald would not step in.
  return Object.hasOwn(table, key) ? table[key] : undefined;
}

/**
 * Gives CSS text that the browser mixes, not a computed colour, so the result can't go into
 * functions that parse hex colours. Without a third argument the percentage acts as opacity:
 * mix("#19D68C", 22) is that green at 22%.
 */
export function mix(colour: string, percent: number, other = "transparent"): string {
  return `color-mix(in srgb, ${colour} ${percent}%, ${other})`;
}

function seedColours(seed: string, palette: SiteColours): SiteColours {
  // Darkens the seed only as far as white text on it needs. For 4.5 the luminance may be at most
  // 1.05 / 4.5 - 0.05, about 0.183. A seed already below the limit stays as it is, so a very dark
  // one can serve as brand, hover and deep alike.
  const underWhite = (ratio: number) => darkenToLuminance(seed, darkerBy(ratio, WHITE_LUMINANCE));
  // Texts and their backgrounds get darkened versions, while the shines and washes are tints of
  // the seed itself, as it was chosen. The gold ink and the canvas don't follow the seed but stay
  // those of the palette.
  return {
    brand: underWhite(4.5),
    brandHover: underWhite(6),
    brandDeep: underWhite(9),
    ink: darkenToLuminance(seed, 0.018),
    shine: mix(seed, 78, "white"),
    shine2: mix(seed, 58, "white"),
    shineSoft: mix(seed, 12, "white"),
    wash: mix(seed, 8, "white"),
    goldInk: palette.goldInk,
    canvas: palette.canvas,
  };
}

/** What a clinic's tokens are made of. */
export type SiteLook = {
  /**
   * Taken whole from one source, never blended from several.
   */
  colours: SiteColours;
  /**
   * Follows the palette even when a lab or a chosen colour supplies everything else.
   */
  gold: string;
  /** Those of its palette, which it may not show. */
  paletteColours: SiteColours;
  /** Null without a colour lab. */
  lab: (LabColours & { params: ThemeLabParams }) | null;
};

export function siteLook(palette?: string | null, grade?: StoredGrade | null): SiteLook {
  // Stored data may hold something other than text here. An object could throw when it is turned
  // into a property key, so anything but a string counts as emerald.
  const key = typeof palette === "string" ? palette : "emerald";
  const paletteColours = ownEntry(SITE_SEED_PALETTES, key) ?? EMERALD;
  // All or nothing: one axis that is out of range, of the wrong type or unknown discards the whole
  // lab, and the next source takes over.
  const params = validateLabParams(grade?.lab);
  const lab = params && { ...labColours(params), params };
  // Parsing also tidies the text: " 063D2C " is accepted and later written as "#063d2c".
  const seed = typeof grade?.seed === "string" ? parseHexColour(grade.seed) : null;
  // The order of precedence is here: lab, then seed, then palette. The lab is also returned by
  // itself, since its presence switches on the tokens that only it can fill.
  return {
    colours: lab ?? (seed ? seedColours(toHexColour(seed), paletteColours) : paletteColours),
    gold: ownEntry(GOLD, key) ?? GOLD.emerald,
    paletteColours,
    lab,
  };
}

/**
 * Whole percentages keep the CSS short: 0.114 becomes 11.
 */
export const percent = (share: number): number => Math.round(share * 100);

/** The lab's finish decides how large and how dark shadows are. */
export function labShadow(
  lab: LabColours,
  y: number,
  blur: number,
  spread: number,
  strength: number,
): string {
  // The spread factor scales the offset and the blur, but not the spread argument, which keeps its
  // negative inset. At finish 45, the arguments 6, 16 and -4 come out as 7px, 18px and -4px.
  const { shadowSpread, shadowAlpha } = lab.finish;
  const size = `${Math.round(y * shadowSpread)}px ${Math.round(blur * shadowSpread)}px ${spread}px`;
  return `0 ${size} ${mix(lab.brandDeep, percent(shadowAlpha * strength))}`;
}

/**
 * Unlike the shadow, the glow keeps its size, and the finish changes only its opacity. At finish 0
 * that is 0%, so the glow is still declared but can't be seen.
 */
export const labGlow = (lab: LabColours, y: number, blur: number, spread: number, strength: number): string =>
  `0 ${y}px ${blur}px ${spread}px ${mix(lab.shine, percent(lab.finish.glow * strength))}`;

export function shownTokens({ colours, gold, lab }: SiteLook): SiteTokens {
  const { brand, brandHover, brandDeep, shine, shine2, ink } = colours;
  // The lab's part must stay last: it replaces defaults under the same names, such as the
  // secondary text, the lines and the shadows. Without a lab it is null, and spreading null adds
  // nothing. The default button gradient runs fully to the hover colour, while the lab's goes only
  // as far as its finish allows.
  return {
    "--site-canvas": colours.canvas,
    "--site-surface": "#ffffff",
    "--site-ink": ink,
    "--site-ink-soft": mix(ink, 62, "#6b7280"),
    "--site-line": mix(brandDeep, 12),
    "--site-line-strong": mix(brandDeep, 24),
    "--site-wash": colours.wash,
    "--site-brand": brand,
    "--site-brand-hover": brandHover,
    "--site-brand-deep": brandDeep,
    "--site-brand-soft": colours.shineSoft,
    "--site-on-brand": "#ffffff",
    "--site-gold": gold,
    "--site-gold-ink": colours.goldInk,
    "--site-gold-soft": mix(gold, 16, "white"),

    "--site-h1": "clamp(30px, 4.8vw, 44px)",
    "--site-h2": "clamp(25px, 3.6vw, 32px)",
    "--site-h3": "clamp(19px, 2.6vw, 23px)",
    "--site-lead": "clamp(16.5px, 2.2vw, 19px)",
    "--site-body": "16.5px",
    "--site-small": "13.5px",
    "--site-micro": "13px",
    "--site-eyebrow": "12px",
    "--site-leading-display": "1.12",
    "--site-leading-heading": "1.25",
    "--site-leading-body": "1.7",
    "--site-track-eyebrow": ".14em",

    "--site-grad-cta": `linear-gradient(180deg, ${brand} 0%, ${brandHover} 100%)`,
    "--site-hero-grad": [
      `radial-gradient(1150px 680px at 85% -14%, ${mix(shine, 40)} 0%, transparent 58%)`,
      `radial-gradient(880px 620px at 6% 4%, ${mix(shine2, 26)} 0%, transparent 55%)`,
      `radial-gradient(760px 560px at 62% 118%, ${mix(gold, 14)} 0%, transparent 55%)`,
    ].join(", "),
    "--site-shadow-md": `0 6px 16px -4px ${mix(brandDeep, 14)}`,
    "--site-shadow-lg": `0 14px 30px -8px ${mix(brandDeep, 18)}`,
    "--site-glow-sm": `0 2px 10px -2px ${mix(shine, 30)}`,

    ...(lab && {
      "--site-ink-soft": lab.inkSoft,
      "--site-line": lab.line,
      "--site-line-strong": lab.lineStrong,
      "--site-grad-cta": `linear-gradient(180deg, ${brand} 0%, ${mix(brandHover, percent(lab.finish.gradient), brand)} 100%)`,
      "--site-shadow-md": labShadow(lab, 6, 16, -4, 1),
      "--site-shadow-lg": labShadow(lab, 14, 30, -8, 1.3),
      "--site-glow-sm": labGlow(lab, 2, 10, -2, 0.7),
    }),
  };
}
