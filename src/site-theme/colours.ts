// Colours as texts ("#0b7a52"), and what it takes to keep them legible: luminance and contrast as WCAG 2 measures them,
// and OKLCH, in which a colour keeps its hue while it gets lighter or richer.

/** Red, green and blue. */
export type Channels = [number, number, number];

export const WHITE_LUMINANCE = 1;

/** "#0b7a52": how a clinic's own colour is stored. */
export const isHexColour = (text: string): boolean => /^#[0-9a-f]{6}$/i.test(text);

export function parseHexColour(text: string): Channels | null {
  const digits = /^#?([0-9a-f]{6})$/i.exec(text.trim())?.[1];
  if (!digits) return null;
  const value = Number.parseInt(digits, 16);
  return [value >> 16, (value >> 8) & 255, value & 255];
}

export function toHexColour(channels: Channels): string {
  const pairs = channels.map((channel) =>
    Math.min(255, Math.max(0, Math.round(channel)))
      .toString(16)
      .padStart(2, "0"),
  );
  return `#${pairs.join("")}`;
}

/** The light of one channel from 0 to 255, between 0 and 1. */
export function toLinear(channel: number): number {
  const value = channel / 255;
  return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
}

function fromLinear(light: number): number {
  const value = light <= 0.0031308 ? 12.92 * light : 1.055 * light ** (1 / 2.4) - 0.055;
  return Math.min(1, Math.max(0, value)) * 255;
}

export function relativeLuminance([red, green, blue]: Channels): number {
  return 0.2126 * toLinear(red) + 0.7152 * toLinear(green) + 0.0722 * toLinear(blue);
}

/** From 1 to 21, or 0 if one of the two is no colour. */
export function contrastRatio(one: string, other: string): number {
  const first = parseHexColour(one);
  const second = parseHexColour(other);
  if (!first || !second) return 0;
  const [dark, light] = [relativeLuminance(first), relativeLuminance(second)].sort((a, b) => a - b) as [
    number,
    number,
  ];
  return (light + 0.05) / (dark + 0.05);
}

/** The most luminance that a colour may have to stand out from a lighter background. */
export function darkerBy(ratio: number, background: number): number {
  return (background + 0.05) / ratio - 0.05;
}

/** Halves the range between 0 and 1 towards the place where `isBelow` turns from true to false. */
function narrowDown(halvings: number, isBelow: (middle: number) => boolean): { low: number; high: number } {
  let low = 0;
  let high = 1;
  for (let i = 0; i < halvings; i++) {
    const middle = (low + high) / 2;
    if (isBelow(middle)) low = middle;
    else high = middle;
  }
  return { low, high };
}

/** The colour itself, or a darker one of the same hue whose luminance isn't above the ceiling. */
export function darkenToLuminance(colour: string, ceiling: number): string {
  const channels = parseHexColour(colour);
  if (!channels || relativeLuminance(channels) <= ceiling) return colour;
  const scaled = (factor: number) => channels.map((channel) => channel * factor) as Channels;
  const { low } = narrowDown(24, (factor) => relativeLuminance(scaled(factor)) <= ceiling);
  return toHexColour(scaled(low).map(Math.floor) as Channels);
}

/** The colour itself, or one nearer to white whose luminance isn't below the floor. */
export function lightenToLuminance(colour: string, floor: number): string {
  const channels = parseHexColour(colour);
  if (!channels || relativeLuminance(channels) >= floor) return colour;
  const whitened = (share: number) =>
    channels.map((channel) => channel + (255 - channel) * share) as Channels;
  const { high } = narrowDown(24, (share) => relativeLuminance(whitened(share)) < floor);
  return toHexColour(whitened(high).map(Math.ceil) as Channels);
}

/** Channels of light between 0 and 1. Outside of that, no screen can show the colour. */
export function oklabToLinearSrgb(lightness: number, chroma: number, hue: number): Channels {
  const angle = (hue * Math.PI) / 180;
  const a = chroma * Math.cos(angle);
  const b = chroma * Math.sin(angle);
  const l = (lightness + 0.3963377774 * a + 0.2158037573 * b) ** 3;
  const m = (lightness - 0.1055613458 * a - 0.0638541728 * b) ** 3;
  const s = (lightness - 0.0894841775 * a - 1.291485548 * b) ** 3;
  return [
    4.0767416621 * l - 3.3077115913 * m + 0.2309699292 * s,
    -1.2684380046 * l + 2.6097574011 * m - 0.3413193965 * s,
    -0.0041960863 * l - 0.7034186147 * m + 1.707614701 * s,
  ];
}

const canBeShown = (channels: Channels) => channels.every((light) => light >= -0.0005 && light <= 1.0005);

/** A colour that is too rich for a screen keeps its lightness and hue, and is as rich as a screen can show it. */
export function oklchToHex(lightness: number, chroma: number, hue: number): string {
  const l = Math.min(1, Math.max(0, lightness));
  const wanted = Math.max(0, chroma);
  let channels = oklabToLinearSrgb(l, wanted, hue);
  if (!canBeShown(channels)) {
    const { low } = narrowDown(18, (share) => canBeShown(oklabToLinearSrgb(l, wanted * share, hue)));
    channels = oklabToLinearSrgb(l, wanted * low, hue);
  }
  return toHexColour(channels.map(fromLinear) as Channels);
}
