// In a browser: the backup is a zip file, whose link is open for some minutes.

import { type MouseEvent, useRef } from "react";
import type { ExportJob } from "../../../data/records/administration.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { publicOrigin } from "../../../data/requests/addresses.ts";
import { isBundledShell } from "../../../data/requests/api-fetch.ts";
import { fmtTimeLeft } from "../../../data/tables/time-left.ts";
import { copyText } from "../../../kit/copy-text.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { DesktopOnlyLane } from "../DesktopOnlyLane.tsx";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import { ExportHistory } from "./ExportHistory.tsx";
import styles from "./export.module.css";
import { FailedJob } from "./FailedJob.tsx";
import { reasonOf, useTimeLeft } from "./job-state.ts";
import type { ExportJobs } from "./use-export-jobs.ts";
import { ZipLink } from "./ZipLink.tsx";

/**
 * ExportCard builds these once and hands the same ones to whichever lane it shows.
 */
export type ExportLaneProps = {
  jobs: ExportJobs;
  /** As far as they are known. */
  patients: Patient[];
  /** It is clear what to export. */
  isComplete: boolean;
  /**
   * Takes the event itself, because ExportCard looks at it to leave out a second press before it
   * requests anything.
   */
  onRequest: (press: MouseEvent) => void;
};

/**
 * The panel under the button follows the status of `jobs.current`. A status other than "queued",
 * "ready" and "error" gets the expired tag, so an unfamiliar one never offers a download. Without
 * a current job there is no panel, and the history still follows.
 */
export function ZipExport({ jobs, patients, isComplete, onRequest }: ExportLaneProps) {
  const texts = useDataSecurityTexts();
  const { current, isRequesting } = jobs;
  const panel = useRef<HTMLDivElement>(null);
  // What has the focus in the panel can vanish with a change of status, as the retry button does
  // when the job leaves "error". The panel's tabIndex of -1 lets code focus it without making it a
  // tab stop.
  const lostFocus = useLostFocus(panel);
  return (
    <>
      <p className={styles.note}>{texts.dsLinkNote}</p>
      <p className={styles.note}>{texts.dsZipNoRestore}</p>
      <button
        type="button"
        data-btn="solid"
        aria-busy={isRequesting}
        disabled={isRequesting || !isComplete}
        onClick={onRequest}
        data-ds-primary="export"
      >
        {texts.dsRequest}
      </button>
      {current && (
        <div ref={panel} className={styles.panel} role="status" tabIndex={-1} {...lostFocus}>
          {current.status === "queued" && (
            <p className={styles.state}>
              <span className={styles.dot} aria-hidden="true" />
              {texts.dsPreparing}
            </p>
          )}
          {current.status === "ready" && <ReadyZip job={current} />}
          {current.status === "error" && <FailedJob job={current} jobs={jobs} />}
          {!["queued", "ready", "error"].includes(current.status) && (
            <span className={styles.tag}>{texts.dsExpiredTag}</span>
          )}
        </div>
      )}
      <ExportHistory jobs={jobs} patients={patients} hasLinks />
      <div className={styles.apart} data-ds-archive="">
        <DesktopOnlyLane which="archive" />
      </div>
    </>
  );
}

/**
 * Goes by the clock and not by the status, which may still say "ready" when the time is over. The
 * tag then turns to expired, and the lack and the copy button go. ZipLink makes the same check for
 * itself.
 */
function ReadyZip({ job }: { job: ExportJob }) {
  const { showToast, isAr } = useStaff();
  const texts = useDataSecurityTexts();
  // In milliseconds: 90000 when `expiresAt` is a minute and a half ahead, and 0 from then on. A
  // job without `expiresAt` gets infinity, which counts as open. The markup asks for `expiresAt`
  // first, so infinity is never formatted as a time.
  const left = useTimeLeft(job);
  // The job is ready, so its `error` tells here what the file lacks, not why it failed.
  const lack = reasonOf(job, isAr);
  const isOpen = left > 0;

  async function copyLink() {
    if (!job.downloadUrl) return;
    // The job has only a path, which leads nowhere outside this page until the origin stands
    // before it.
    const link = publicOrigin() + job.downloadUrl;
    // When copying doesn't succeed, the toast shows the link itself, so that it can still be taken
    // by hand.
    showToast((await copyText(link)) ? texts.dsCopied : link);
  }
  return (
    <>
      <p className={styles.head}>
        <span className={styles.tag} data-status={isOpen ? "ready" : "expired"}>
          {isOpen && <Icon name="tick" />} {isOpen ? texts.dsReadyTag : texts.dsExpiredTag}
        </span>
        {/* A screen reader would say every second. */}
        {job.expiresAt && (
          <span aria-live="off">
            {texts.dsExpiresIn}{" "}
            <bdi className={styles.time}>{isOpen ? fmtTimeLeft(left) : texts.dsExpiredTag}</bdi>
          </span>
        )}
      </p>
      {isOpen && lack && <p {...AUTO_DIR}>{lack}</p>}
      <ZipLink job={job} data-btn="solid" data-ds-download="">
        <Icon name="download" /> {texts.dsDownload}
      </ZipLink>
      {/* A link from an installed app leads to the platform without the session, so it would open for nobody. */}
      {isOpen && !isBundledShell() && (
        <button type="button" data-btn="back" onClick={() => void copyLink()} data-ds-copylink="">
          {texts.dsCopyLink}
        </button>
      )}
    </>
  );
}
