// The axis of the revenue chart: it ends at a round number a little above the best day.

const NICE_STEPS = [1, 1.2, 1.5, 2, 2.5, 3, 4, 5, 6, 8, 10];
const TICKS = [0, 0.25, 0.5, 0.75, 1];
const CEILING_WITHOUT_REVENUE = 4;

const round = (value: number, decimals: number) => Number(value.toFixed(decimals));

export function niceCeiling(revenues: number[]): number {
  const wanted = 1.06 * Math.max(0, ...revenues);
  if (!(wanted > 0)) return CEILING_WITHOUT_REVENUE;
  const power = 10 ** Math.floor(Math.log10(wanted));
  const step = NICE_STEPS.find((nice) => nice >= wanted / power - 1e-9) ?? 10;
  return round(step * power, 6);
}

/** `height` is the share of the axis below the tick. */
export const ticksOf = (ceiling: number) =>
  TICKS.map((height) => ({ height, value: round(height * ceiling, 3) }));
