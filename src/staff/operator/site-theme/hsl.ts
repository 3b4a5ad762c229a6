// Colours as hue (0 to 360), saturation and lightness (0 to 100), as style sheets write them.
import type { Channels } from "../../../site-theme/colours.ts";

export type Hsl = { h: number; s: number; l: number };

/** A grey has no hue: it reads as 0. */
export function toHsl(channels: Channels): Hsl {
  const [r, g, b] = channels.map((channel) => channel / 255) as Channels;
  const [most, least] = [Math.max(r, g, b), Math.min(r, g, b)];
  const range = most - least;
  const l = (most + least) / 2;
  if (range === 0) return { h: 0, s: 0, l: l * 100 };
  const s = range / (1 - Math.abs(2 * l - 1));
  const sixth = most === r ? (g - b) / range : most === g ? (b - r) / range + 2 : (r - g) / range + 4;
  return { h: ((sixth + 6) % 6) * 60, s: s * 100, l: l * 100 };
}

/** Values outside their range count as its nearest end. A hue of 360 is the same as 0. */
export function fromHsl({ h, s, l }: Hsl): Channels {
  const lightness = clamp(l, 0, 100) / 100;
  const reach = (clamp(s, 0, 100) / 100) * Math.min(lightness, 1 - lightness);
  const channel = (offset: number) => {
    const place = (offset + clamp(h, 0, 360) / 30) % 12;
    return 255 * (lightness - reach * Math.max(-1, Math.min(place - 3, 9 - place, 1)));
  };
  return [channel(0), channel(8), channel(4)];
}

export const clamp = (value: number, min: number, max: number): number => Math.min(max, Math.max(min, value));
