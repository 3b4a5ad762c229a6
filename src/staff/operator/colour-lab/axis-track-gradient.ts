import type { ThemeLabAxis, ThemeLabParams } from "../../../site-theme/lab-colours.ts";
import { deriveLabSeed } from "../../../site-theme/lab-palette.ts";

/** The hue has a wheel instead. */
export type SliderAxis = Exclude<ThemeLabAxis, "hue">;

/** The colour that shows best what the axis does. */
const CHANGED = { richness: "brand", depth: "brandDeep", warmth: "canvas", contrast: "ink" } as const;

/** The strip behind a slider: what the clinic's colours would be along it, with the other sliders where they are. */
export function axisTrackGradient(axis: SliderAxis, params: ThemeLabParams): string {
  if (axis === "finish") {
    const { shineSoft, shine } = deriveLabSeed(params);
    return strip([shineSoft, shine]);
  }
  return strip([0, 50, 100].map((at) => deriveLabSeed({ ...params, [axis]: at })[CHANGED[axis]]));
}

const strip = (colours: string[]) => `linear-gradient(to right, ${colours.join(", ")})`;
