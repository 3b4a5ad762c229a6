// What an export job is, what it lacks, and how long its file can still be had.
import { useState } from "react";
import type { ExportJob } from "../../../data/records/administration.ts";
import { clinicNow } from "../../../data/requests/clinic-clock.ts";
import { useVisibleInterval } from "../../../kit/use-visible-interval.ts";

/** For the desktop app, and sealed with a recovery key. The others are zip files. */
export const isArchive = ({ format, contractVersion }: ExportJob): boolean =>
  format === "v4" || contractVersion === "v4";

/** What went wrong, or what the file lacks. The platform says it in both languages, Arabic first. */
export function reasonOf({ error }: ExportJob, isAr: boolean): string | undefined {
  const [arabic, english = arabic] = error?.split(" · ") ?? [];
  return isAr ? arabic : english;
}

/** For how many milliseconds the file can still be had. */
export function useTimeLeft({ expiresAt }: ExportJob): number {
  const [now, setNow] = useState(clinicNow);
  useVisibleInterval(() => setNow(clinicNow()), 1000);
  return expiresAt ? Math.max(0, Date.parse(expiresAt) - now) : Number.POSITIVE_INFINITY;
}
