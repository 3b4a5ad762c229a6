// Sizes of files and storage as people read them, the same in every language.

const MIB = 2 ** 20;
const GIB = 2 ** 30;
const TIB = 2 ** 40;

/** Of one file, or of a patient's files. Round numbers once they are long. */
export function formatBytes(bytes: number): string {
  const short = (size: number) => size.toFixed(size < 10 ? 1 : 0);
  if (bytes >= TIB) return fmtBytes(bytes);
  if (bytes >= GIB) return `${short(bytes / GIB)} GB`;
  if (bytes >= MIB) return `${short(bytes / MIB)} MB`;
  return bytes >= 1024 ? fmtBytes(bytes) : `${Number(bytes) || 0} B`;
}

/** Of the clinic's whole storage. What is not a number counts as 0. */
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
