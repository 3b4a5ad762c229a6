// Has a backup of the clinic's data prepared, and gives it to the owner.
import type { Lane } from "../lane.ts";
import type { ExportJobs } from "./use-export-jobs.ts";

type ExportCardProps = { lane: Lane; jobs: ExportJobs };

export function ExportCard(_: ExportCardProps) {
  return null;
}
