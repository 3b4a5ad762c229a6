// Storage sizes as people read them.

const MIB = 2 ** 20;
const GIB = 2 ** 30;
const TIB = 2 ** 40;

/** Units of 1024. What is not a number counts as 0. */
export function fmtBytes(bytes: unknown): string {
  const size = Number(bytes) || 0;
  if (size >= TIB) return `${(size / TIB).toFixed(2)} TB`;
  if (size >= GIB) return `${(size / GIB).toFixed(1)} GB`;
  if (size >= MIB) return `${(size / MIB).toFixed(1)} MB`;
  return `${Math.round(size / 1024)} KB`;
}

/** The size of a storage plan: units of 1000. */
export function gbLabel(gigabytes: number): string {
  if (gigabytes < 1000) return `${gigabytes} GB`;
  return `${(gigabytes / 1000).toFixed(gigabytes % 1000 ? 1 : 0)} TB`;
}
