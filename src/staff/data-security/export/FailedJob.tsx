// Says why an export could not be prepared, and has it tried again.
import type { ExportJob } from "../../../data/records/administration.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import styles from "./export.module.css";
import { reasonOf } from "./job-state.ts";
import type { ExportJobs } from "./use-export-jobs.ts";

/**
 * ZipExport mounts this while the current job's status is "error". The reason is left out when the
 * job carries none, and the heading and the button then stand alone.
 */
export function FailedJob({ job, jobs }: { job: ExportJob; jobs: ExportJobs }) {
  const { t, isAr } = useStaff();
  // An error "A · B" gives "A" in Arabic and "B" otherwise. Without the separator both languages
  // get the whole text.
  const reason = reasonOf(job, isAr);
  const texts = useDataSecurityTexts();
  // While this is true the button is disabled, so the same retry can't be pressed twice.
  const isRetrying = jobs.isRetrying(job.id);
  return (
    <div className={styles.failed} data-ds-export-error="">
      <p className={styles.state}>
        <span className={styles.dot} data-tone="danger" aria-hidden="true" />
        <strong>{texts.dsExportFailed}</strong>
      </p>
      {reason && (
        <p {...AUTO_DIR} data-ds-export-error-reason="">
          {reason}
        </p>
      )}
      <button
        type="button"
        data-btn="solid"
        aria-busy={isRetrying}
        disabled={isRetrying}
        onClick={() => void jobs.retry(job.id)}
        data-ds-export-retry=""
      >
        {isRetrying ? texts.dsPreparing : t.staffRetry}
      </button>
    </div>
  );
}
