// The colours of a clinic from the six sliders of the colour lab. Whatever they are set to, every text and every
// background of one is moved until it can be read, so that no choice makes an illegible site. lab-palette.ts adds the shades
// of the brand colour, which patients' pages don't read.
import {
  darkenToLuminance,
  darkerBy,
  lightenToLuminance,
  oklchToHex,
  parseHexColour,
  relativeLuminance,
  WHITE_LUMINANCE,
} from "./colours.ts";

export const THEME_LAB_AXES = ["hue", "richness", "depth", "warmth", "contrast", "finish"] as const;
export type ThemeLabAxis = (typeof THEME_LAB_AXES)[number];
/** Whole numbers: the hue in degrees, 0 to 360, the others from 0 to 100. */
export type ThemeLabParams = Record<ThemeLabAxis, number>;

export const THEME_LAB_DEFAULTS: ThemeLabParams = {
  hue: 190,
  richness: 55,
  depth: 55,
  warmth: 35,
  contrast: 62,
  finish: 45,
};

export type LabColours = {
  /** Behind white text, as are the next two. */
  brand: string;
  brandHover: string;
  brandDeep: string;
  shine: string;
  shine2: string;
  shineSoft: string;
  goldInk: string;
  ink: string;
  inkSoft: string;
  /** The paper behind the content. */
  canvas: string;
  wash: string;
  line: string;
  /** Borders of controls. */
  lineStrong: string;
  focus: string;
  /** How glossy surfaces are: factors for shadows, glows and gradients. */
  finish: {
    sheen: number;
    shadowSpread: number;
    shadowAlpha: number;
    glow: number;
    glass: number;
    gradient: number;
  };
};

const axisMaximum = (axis: ThemeLabAxis) => (axis === "hue" ? 360 : 100);

/** What was stored or sent, if it is exactly the six sliders within their ranges. */
export function validateLabParams(value: unknown): ThemeLabParams | null {
  if (typeof value !== "object" || value === null || Array.isArray(value)) return null;
  const given = value as Record<string, unknown>;
  const params = { ...THEME_LAB_DEFAULTS };
  for (const axis of THEME_LAB_AXES) {
    const at = given[axis];
    // NaN is in no range either
    if (typeof at !== "number" || !(at >= 0 && at <= axisMaximum(axis))) return null;
    params[axis] = Math.round(at);
  }
  return Object.keys(given).every((key) => Object.hasOwn(params, key)) ? params : null;
}

/** As they come: some may be missing or unusable. */
export type GivenParams = Partial<Record<ThemeLabAxis, unknown>>;

export function readAxis(params: GivenParams, axis: ThemeLabAxis): number {
  const given = params[axis];
  const value = typeof given === "string" && given.trim() ? Number(given) : given;
  if (typeof value !== "number" || !Number.isFinite(value)) return THEME_LAB_DEFAULTS[axis];
  return axis === "hue" ? ((value % 360) + 360) % 360 : Math.min(100, Math.max(0, value));
}

/** In OKLCH. */
export const brandChroma = (params: GivenParams): number =>
  0.055 + 0.145 * (readAxis(params, "richness") / 100);

/** Sliders that are missing or unusable stand at their defaults. */
export function labColours(params: GivenParams): LabColours {
  const hue = readAxis(params, "hue");
  const [richness, depth, warmth, contrast, finish] = THEME_LAB_AXES.slice(1).map(
    (axis) => readAxis(params, axis) / 100,
  ) as [number, number, number, number, number];

  const chroma = brandChroma(params);
  const lightness = 0.62 - 0.1 * depth;
  const inkChroma = 0.02 + 0.012 * richness;
  const inkContrast = 7 + 9 * contrast;

  const canvas = oklchToHex(
    0.985 - 0.006 * warmth,
    0.003 + 0.011 * Math.abs(2 * warmth - 1),
    warmth < 0.5 ? hue : 68,
  );
  const canvasLuminance = relativeLuminance(parseHexColour(canvas) ?? [255, 255, 255]);
  const onCanvas = (ratio: number, colour: string) =>
    darkenToLuminance(colour, darkerBy(ratio, canvasLuminance));
  const underWhite = (ratio: number, colour: string) =>
    darkenToLuminance(colour, darkerBy(ratio, WHITE_LUMINANCE));

  const brand = underWhite(4.5, oklchToHex(lightness, chroma, hue));
  return {
    brand,
    brandHover: underWhite(6, oklchToHex(lightness - 0.06, 0.96 * chroma, hue)),
    brandDeep: underWhite(9, oklchToHex(0.34 - 0.16 * depth, 0.6 * chroma, hue)),
    shine: oklchToHex(0.78 - 0.05 * depth, Math.min(1.05 * chroma, 0.19), hue),
    shine2: oklchToHex(0.84 - 0.04 * depth, Math.min(0.85 * chroma, 0.16), (hue + 28) % 360),
    shineSoft: oklchToHex(0.958, Math.min(0.22 * chroma, 0.035), hue),
    goldInk: onCanvas(4.6, oklchToHex(0.6, 0.11, 74 + 8 * warmth)),
    // black on white would be 21:1, which is hard on the eyes
    ink: lightenToLuminance(
      onCanvas(inkContrast, oklchToHex(0.3, inkChroma, hue)),
      darkerBy(17, canvasLuminance),
    ),
    inkSoft: onCanvas(Math.max(4.6, 0.62 * inkContrast), oklchToHex(0.55, 0.75 * inkChroma, hue)),
    canvas,
    wash: oklchToHex(
      0.972 - 0.004 * warmth,
      Math.min(0.16 * chroma, 0.028),
      warmth > 0.6 ? (hue + 12) % 360 : hue,
    ),
    line: oklchToHex(0.9 - 0.02 * contrast, Math.min(0.28 * chroma, 0.04), hue),
    lineStrong: onCanvas(3, oklchToHex(0.72, Math.min(0.5 * chroma, 0.07), hue)),
    focus: onCanvas(3, oklchToHex(0.62, Math.min(1.1 * chroma, 0.2), hue)),
    finish: {
      sheen: 0.06 + 0.52 * finish,
      shadowSpread: 1.3 - 0.42 * finish,
      shadowAlpha: 0.055 + 0.115 * finish,
      glow: 0.42 * finish ** 2,
      glass: 0.1 + 0.55 * finish,
      gradient: finish,
    },
  };
}
