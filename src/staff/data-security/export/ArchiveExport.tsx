// In the desktop app: the backup is an archive that goes into a folder on this computer.
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { useArchiveDownload } from "../transfers/use-archive-download.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import { DownloadProgress } from "./DownloadProgress.tsx";
import { ExportHistory } from "./ExportHistory.tsx";
import styles from "./export.module.css";
import { FailedJob } from "./FailedJob.tsx";
import { isArchive } from "./job-state.ts";
import { KeyBeside } from "./KeyBeside.tsx";
import { isOtherKeyKept, useReceivedKeys } from "./received-keys.ts";
import { WhichArchive } from "./WhichArchive.tsx";
import type { ExportLaneProps } from "./ZipExport.tsx";

export function ArchiveExport({ jobs, patients, isComplete, onRequest }: ExportLaneProps) {
  const texts = useDataSecurityTexts();
  const download = useArchiveDownload(jobs.readyArchive?.id ?? null);
  const { phase } = download.progress;
  // The button that was pressed is disabled when the new key is shown, so the key's dialog can't give it the focus back.
  const isKeyShown = useReceivedKeys().some(({ isKept }) => !isKept);
  const place = useFocusBack<HTMLDivElement>(isKeyShown);
  const lostFocus = useLostFocus(place);

  const isPreparing = jobs.isRequesting || jobs.isPreparingArchive;
  const newest = jobs.list.find(isArchive);
  const offered = jobs.list.find(({ id }) => id === download.jobId);
  const hasEarlier = jobs.list.some((job) => isArchive(job) && job.status === "ready");
  // The download that is shown may be that of the archive before.
  const next = jobs.readyArchive;
  const isNextShown = next?.id === download.jobId;
  const request = {
    type: "button",
    "aria-busy": isPreparing,
    disabled: isPreparing || !isComplete,
    onClick: onRequest,
  } as const;
  const start = next && ["idle", "cancelled", "done", "error"].includes(phase) && (
    <button
      type="button"
      data-btn="solid"
      disabled={download.busy || jobs.isRequesting}
      onClick={() => {
        // A newer one may have been requested on another device.
        void jobs.read.reload();
        void download.start(texts.dsArchTitle);
      }}
      data-ds-archive-start=""
    >
      {texts.dsArchChoose}
    </button>
  );

  return (
    <div ref={place} className={styles.lane} tabIndex={-1} {...lostFocus} data-ds-archive-desktop="">
      {newest?.status === "error" && <FailedJob job={newest} jobs={jobs} />}
      {download.jobId === null ? (
        <>
          {jobs.read.value && (
            <p className={styles.note}>{hasEarlier ? texts.dsArchOnItsWay : texts.dsArchNoJob}</p>
          )}
          <button {...request} data-btn="solid" data-ds-archive-prepare="" data-ds-primary="export">
            {isPreparing ? texts.dsPreparing : texts.dsRequest}
          </button>
        </>
      ) : (
        <>
          {/* Apart from the choice above, which is for a new archive. */}
          <div className={styles.panel}>
            {offered && <WhichArchive job={offered} />}
            {offered && offered !== newest && <p data-ds-archive-earlier="">{texts.dsArchEarlier}</p>}
            {offered && offered === newest && isOtherKeyKept(offered.id) && <p>{texts.dsArchOtherKey}</p>}
            {isNextShown && start}
            {phase !== "idle" && <DownloadProgress download={download} />}
            <KeyBeside key={download.jobId} jobId={download.jobId} download={download} />
          </div>
          {!isNextShown && start && (
            <div className={styles.panel}>
              <WhichArchive job={next} />
              {start}
            </div>
          )}
          <button {...request} data-btn="back" data-ds-archive-again="">
            {isPreparing ? texts.dsPreparing : texts.dsArchAgain}
          </button>
        </>
      )}
      {(download.jobId !== null || !jobs.read.value) && <ExportHistory jobs={jobs} patients={patients} />}
    </div>
  );
}
