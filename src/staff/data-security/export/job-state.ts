// What an export job is, what it lacks, and how long its file can still be had.
import type { ExportJob } from "../../../data/records/administration.ts";
import { fmtTimeLeft } from "../../../data/tables/time-left.ts";

/** For the desktop app, and sealed with a recovery key. The others are zip files. */
export const isArchive = ({ format, contractVersion }: ExportJob): boolean =>
  format === "v4" || contractVersion === "v4";

/** What went wrong, or what the file lacks. The platform says it in both languages, Arabic first. */
export function reasonOf({ error }: ExportJob, isAr: boolean): string | undefined {
  const [arabic, english = arabic] = error?.split(" · ") ?? [];
  return isAr ? arabic : english;
}

/** "1:30"; null once the time is over, and when it never is. `now` is the platform's time. */
export function timeLeft({ expiresAt }: ExportJob, now: number): string | null {
  const left = Date.parse(expiresAt ?? "") - now;
  return left > 0 ? fmtTimeLeft(left) : null;
}
