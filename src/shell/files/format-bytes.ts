// The size of a file in words, the same in every language.

const UNITS = [
  ["TB", 1024 ** 4, () => 2],
  ["GB", 1024 ** 3, (size: number) => (size < 10 ? 1 : 0)],
  ["MB", 1024 ** 2, (size: number) => (size < 10 ? 1 : 0)],
  ["KB", 1024, () => 0],
] as const;

export function formatBytes(bytes: number): string {
  const known = Number(bytes) || 0;
  for (const [unit, size, decimals] of UNITS) {
    if (known >= size) return `${(known / size).toFixed(decimals(known / size))} ${unit}`;
  }
  return `${known} B`;
}
