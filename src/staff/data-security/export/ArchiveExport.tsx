// In the desktop app: the backup is an archive that goes into a folder on this computer.
import { useEffect } from "react";
import type { Id } from "../../../data/records/session.ts";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { canGoOn, isMoving } from "../archive/transfer-parts.ts";
import { isLastWhole } from "../transfers/archive-downloads.ts";
import { useArchiveDownload } from "../transfers/use-archive-download.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import { DownloadProgress } from "./DownloadProgress.tsx";
import { ExportHistory } from "./ExportHistory.tsx";
import styles from "./export.module.css";
import { FailedJob } from "./FailedJob.tsx";
import { isArchive, useIsUpToDate } from "./job-state.ts";
import { KeyBeside } from "./KeyBeside.tsx";
import { isOtherKeyKept, useReceivedKeys } from "./received-keys.ts";
import type { ExportChoice } from "./use-export-jobs.ts";
import { WhichArchive } from "./WhichArchive.tsx";
import type { ExportLaneProps } from "./ZipExport.tsx";

const COPY = {
  en: { isElsewhere: "This archive is being downloaded in another window of the app. Go on there." },
  ar: { isElsewhere: "يجري تنزيل هذا الأرشيف في نافذة أخرى من التطبيق. تابعه هناك." },
};

type ArchiveExportProps = ExportLaneProps & { choice: ExportChoice };

export function ArchiveExport({ jobs, patients, isComplete, onRequest, choice }: ArchiveExportProps) {
  const { lang } = useStaff();
  const texts = useDataSecurityTexts();
  const next = jobs.readyArchive;
  const isListed = Boolean(jobs.read.value);
  const download = useArchiveDownload(isListed ? (next?.id ?? null) : undefined);
  const { left, unfinished } = download;
  const { phase } = download.progress;
  // The button that was pressed is disabled when the new key is shown, so the key's dialog can't give it the focus back.
  const isKeyShown = useReceivedKeys().some(({ isKept }) => !isKept);
  const place = useFocusBack<HTMLDivElement>(isKeyShown);
  const lostFocus = useLostFocus(place);
  const isPreparing = jobs.isRequesting || jobs.isPreparingArchive;
  const newest = jobs.list.find(isArchive);
  const jobOf = (id: Id | null) => jobs.list.find((job) => job.id === id);
  const isGone = (id: Id) => isListed && (jobOf(id)?.status ?? "expired") === "expired";
  const hasEarlier = jobs.list.some((job) => isArchive(job) && job.status === "ready");
  // The download that is shown may be that of the archive before.
  const shownId = download.jobId;
  const offered = jobOf(shownId);
  const isNextShown = next?.id === shownId;

  const isUpToDate = useIsUpToDate();
  const best = bestWay(next && isUpToDate(next, choice) ? next.id : null, download, isGone);

  // The archive may have expired.
  const { reload } = jobs.read;
  useEffect(() => {
    if (phase === "error") void reload();
  }, [phase, reload]);

  const request = {
    type: "button",
    "aria-busy": isPreparing,
    disabled: isPreparing || !isComplete,
    onClick: onRequest,
  } as const;
  const start = next && !isMoving(download.progress) && !(isNextShown && phase === "paused") && (
    <button
      type="button"
      data-btn={best === "download" ? "solid" : "back"}
      disabled={download.busy || jobs.isRequesting}
      onClick={() => {
        // A newer one may have been requested on another device.
        void reload();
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
      {shownId === null && left.length === 0 ? (
        <>
          {isListed && <p className={styles.note}>{hasEarlier ? texts.dsArchOnItsWay : texts.dsArchNoJob}</p>}
          <button {...request} data-btn="solid" data-ds-archive-prepare="" data-ds-primary="export">
            {isPreparing ? texts.dsPreparing : texts.dsRequest}
          </button>
        </>
      ) : (
        <>
          {/* Apart from the choice above, which is for a new archive. */}
          {left.map((one) => (
            <div key={one.progress.directory} className={styles.panel} data-ds-archive-left="">
              <WhichArchive job={jobOf(one.jobId)} />
              {one.isElsewhere ? (
                <p>{COPY[lang].isElsewhere}</p>
              ) : (
                <DownloadProgress download={one} isUnfinished isGone={isGone(one.jobId)} />
              )}
            </div>
          ))}
          {shownId !== null && (
            <div className={styles.panel}>
              <WhichArchive job={offered} />
              {offered && offered !== newest && <p data-ds-archive-earlier="">{texts.dsArchEarlier}</p>}
              {offered && offered === newest && isOtherKeyKept(offered.id) && <p>{texts.dsArchOtherKey}</p>}
              {isNextShown && start}
              {phase !== "idle" && (
                <DownloadProgress
                  download={download}
                  isUnfinished={unfinished.includes(shownId)}
                  isGone={isGone(shownId)}
                />
              )}
              <KeyBeside jobId={shownId} download={download} />
            </div>
          )}
          {!isNextShown && !download.isNextLeft && start && (
            <div className={styles.panel}>
              <WhichArchive job={next} />
              {start}
            </div>
          )}
          <button {...request} data-btn={best === "request" ? "solid" : "back"} data-ds-archive-again="">
            {isPreparing ? texts.dsPreparing : texts.dsArchAgain}
          </button>
        </>
      )}
      {(shownId !== null || left.length > 0 || !isListed) && (
        <ExportHistory jobs={jobs} patients={patients} unfinished={unfinished} />
      )}
    </div>
  );
}

/**
 * Which way to a backup stands out: none while a download can still be completed. Whoever wants tonight's must not be led to an
 * earlier one, or to one that they already have. `upToDate`: the archive that is ready and holds what is chosen, as it is today.
 */
function bestWay(
  upToDate: Id | null,
  download: ReturnType<typeof useArchiveDownload>,
  isGone: (id: Id) => boolean,
): "download" | "request" | null {
  const isDamaged = download.jobId === upToDate && download.progress.isSourceDamaged;
  if (upToDate !== null && !isDamaged && !isLastWhole(upToDate)) return "download";
  const canEnd = [download, ...download.left].some(
    ({ jobId, progress }) =>
      isMoving(progress) ||
      (jobId !== null && canGoOn(progress) && !progress.isSourceDamaged && !isGone(jobId)),
  );
  return canEnd ? null : "request";
}
