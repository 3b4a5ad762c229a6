// The clinic's exports, folded at first. A list that could not be read says so.
import type { Patient } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { ListReadState } from "../../workspace/reads/ListReadState.tsx";
import { verdictOf } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import styles from "./ExportHistory.module.css";
import { createdDay, exportJobLabel } from "./job-label.ts";
import type { ExportJobs } from "./use-export-jobs.ts";
import { ZipLink } from "./ZipLink.tsx";

/**
 * Takes the place of the text that STATUS gives when a job is in `unfinished`, so a ready export
 * of which this device has only a part reads "Not complete" and not as ready.
 */
const COPY = { en: { unfinished: "Not complete" }, ar: { unfinished: "غير مكتمل" } };

type ExportHistoryProps = {
  jobs: ExportJobs;
  /**
   * Used to find the names for the labels. A job whose patient isn't among them still gets its
   * row, with nothing after the dash.
   */
  patients: Patient[];
  /**
   * Even when set, a link stands only beside a job with the status "ready", and ZipLink leaves it
   * out once the job's time is over or when it has no download address.
   */
  hasLinks?: boolean;
  /** Of these, this device has only a part. */
  unfinished?: Id[];
};

/** Every other status means that the file can't be had any more. */
const STATUS: Partial<Record<string, "dsReadyTag" | "dsQueuedTag" | "dsFailedTag">> = {
  ready: "dsReadyTag",
  queued: "dsQueuedTag",
  error: "dsFailedTag",
};

/**
 * The fold is left out when there are no jobs, but the state of the read is rendered either way,
 * so a failed read isn't taken for a clinic without exports. For the tag, `unfinished` goes before
 * the job's status and also removes `data-status`.
 */
export function ExportHistory({ jobs, patients, hasLinks = false, unfinished = [] }: ExportHistoryProps) {
  const { read, list } = jobs;
  const { isAr, lang } = useStaff();
  const texts = useDataSecurityTexts();
  // The day in a row is the clinic's, whatever zone the device is set to.
  const zone = useClinicZone();
  return (
    <>
      {list.length > 0 && (
        <details className={styles.history} data-ds-history="">
          <summary>
            {texts.dsHistory} ({list.length}) <Icon name="fold" />
          </summary>
          <ul>
            {list.map((job) => (
              <li key={job.id}>
                <span>
                  {exportJobLabel(job, { patients, texts, lang })} · {job.format.toUpperCase()}
                </span>
                <span className={styles.when}>{createdDay(job.createdAt, lang, zone)}</span>
                {hasLinks && job.status === "ready" && (
                  <ZipLink job={job} label={texts.dsDownload} className={styles.sign}>
                    <Icon name="download" />
                  </ZipLink>
                )}
                <span className={styles.tag} data-status={unfinished.includes(job.id) ? null : job.status}>
                  {unfinished.includes(job.id)
                    ? COPY[lang].unfinished
                    : texts[STATUS[job.status] ?? "dsExpiredTag"]}
                </span>
              </li>
            ))}
          </ul>
        </details>
      )}
      <ListReadState verdict={verdictOf(read)} scope="exports" isAr={isAr} onRetry={read.retry} compact />
    </>
  );
}
