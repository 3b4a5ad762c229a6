// The small line under a figure, in a drawing that is 100 wide and 26 high.

const oneDecimal = (value: number) => Math.round(value * 10) / 10;

export function sparkPaths(spark: number[] | undefined): { line: string; area: string } {
  const values = spark?.length ? spark : [0, 0];
  const lowest = Math.min(...values);
  const span = Math.max(...values) - lowest || 1;
  const line = values
    .map((value, index) => {
      const x = values.length > 1 ? (index / (values.length - 1)) * 100 : 100;
      const y = 3 + (1 - (value - lowest) / span) * 20;
      return `${index === 0 ? "M" : "L"}${oneDecimal(x)} ${oneDecimal(y)}`;
    })
    .join(" ");
  return { line, area: `${line} L100 26 L0 26 Z` };
}
