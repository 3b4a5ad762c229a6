// The clinic's export jobs.
import type { ExportJob } from "../../data/records/administration.ts";

export type ExportJobs = {
  list: ExportJob[];
  /** The first archive that is ready and has not expired. */
  readyArchive: ExportJob | undefined;
};

export const useExportJobs = (): ExportJobs => ({ list: [], readyArchive: undefined });
