// What an export job is, what it lacks, and how long its file can still be had.
import type { ExportJob } from "../../../data/records/administration.ts";
import { dayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { useClinicDay, useClinicNow } from "../../workspace/use-clinic-clock.ts";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import type { ExportChoice } from "./use-export-jobs.ts";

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
  const now = useClinicNow(1000);
  return expiresAt ? Math.max(0, Date.parse(expiresAt) - now) : Number.POSITIVE_INFINITY;
}

/**
 * Whether a job holds what is chosen, as it is today. The day counts, and not the hours: a large clinic's archive may take
 * many until it is ready.
 */
export function useIsUpToDate(): (job: ExportJob, choice: ExportChoice) => boolean {
  const zone = useClinicZone();
  const today = useClinicDay();
  return (job, choice) => holds(job, choice) && dayKeyInTz(job.createdAt, zone) === today;
}

function holds(job: ExportJob, { scope, patientId, from, to }: ExportChoice): boolean {
  if (job.scope !== scope) return false;
  if (scope === "patient") return job.patientId === patientId;
  return scope === "full" || ((job.from ?? "") === from && (job.to ?? "") === to);
}
