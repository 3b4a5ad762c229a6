// The whole palette of the colour lab: the colours that patients' pages show, and the brand colour in eleven shades.
import { oklchToHex } from "./colours.ts";
import { brandChroma, type GivenParams, type LabColours, labColours, readAxis } from "./lab-colours.ts";

export const RAMP_STEPS = [50, 100, 200, 300, 400, 500, 600, 700, 800, 900, 950] as const;
type RampStep = (typeof RAMP_STEPS)[number];

export type LabPalette = LabColours & { ramp: Record<RampStep, string> };

/** Lightness of each step, and how much of the brand's richness it has. Step 600 is the brand itself. */
const RAMP: Record<Exclude<RampStep, 600>, [lightness: number, richness: number]> = {
  50: [0.98, 0.14],
  100: [0.955, 0.26],
  200: [0.905, 0.46],
  300: [0.845, 0.68],
  400: [0.76, 0.88],
  500: [0.672, 1],
  700: [0.5, 0.94],
  800: [0.405, 0.82],
  900: [0.3, 0.64],
  950: [0.225, 0.52],
};

export function brandRamp(params: GivenParams, brand: string): Record<RampStep, string> {
  const hue = readAxis(params, "hue");
  const chroma = brandChroma(params);
  const ramp = { 600: brand } as Record<RampStep, string>;
  for (const step of RAMP_STEPS) {
    if (step !== 600) ramp[step] = oklchToHex(RAMP[step][0], chroma * RAMP[step][1], hue);
  }
  return ramp;
}

/** Sliders that are missing or unusable stand at their defaults. */
export function deriveLabSeed(params: GivenParams): LabPalette {
  const colours = labColours(params);
  return { ...colours, ramp: brandRamp(params, colours.brand) };
}
