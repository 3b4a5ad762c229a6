// What an export job is, and how long its files can be had.
import type { ExportJob } from "../../data/records/administration.ts";

/** For the desktop app, and sealed with a recovery key. The others are zip files. */
export const isArchive = ({ format, contractVersion }: ExportJob): boolean =>
  format === "v4" || contractVersion === "v4";

export const isExpired = ({ expiresAt }: ExportJob, now = Date.now()): boolean =>
  expiresAt !== null && Date.parse(expiresAt) <= now;

/** "1:30"; null once the time is over, and when it never is. */
export function timeLeft({ expiresAt }: ExportJob, now: number): string | null {
  const seconds = Math.floor((Date.parse(expiresAt ?? "") - now) / 1000);
  if (!(seconds >= 0) || isExpired({ expiresAt } as ExportJob, now)) return null;
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
}
