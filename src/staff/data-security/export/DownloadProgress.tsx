// How far an archive's download is, and what can be done with it.
import type { TransferPhase } from "../archive/transfer-parts.ts";
import { canGoOn, isMoving, TransferButtons } from "../TransferButtons.tsx";
import { percentOf, TransferError, TransferMeter, WAITS_FOR, waysOn } from "../TransferMeter.tsx";
import type { useArchiveDownload } from "../transfers/use-archive-download.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import styles from "./DownloadProgress.module.css";

const STATUS = {
  idle: "dsArchRunning",
  planning: "dsArchPlanning",
  running: "dsArchRunning",
  paused: "dsArchPaused",
  done: "dsArchDone",
  cancelled: "dsArchCancelled",
  error: "dsArchFailed",
} as const satisfies Record<TransferPhase, string>;

export function DownloadProgress({ download }: { download: ReturnType<typeof useArchiveDownload> }) {
  const texts = useDataSecurityTexts();
  const { progress } = download;
  const { phase, error, directory, lostFiles } = progress;
  const status = progress.isKept ? texts.dsArchCancelledKept : texts[STATUS[phase]];
  return (
    <div className={styles.progress} data-ds-archive-progress="" data-phase={phase}>
      <p className={styles.head}>
        <strong role="status">{progress.missing ? texts[WAITS_FOR[progress.missing]] : status}</strong>
        <bdi dir="ltr" data-ds-archive-pct="">
          {percentOf(progress)}%
        </bdi>
      </p>
      <TransferMeter label={texts.dsArchTitle} progress={progress} data-ds-archive-counts="" />
      {lostFiles > 0 && <p data-ds-archive-lost="">{texts.dsLostFiles(lostFiles)}</p>}
      {error && (
        <TransferError
          advice={canGoOn(progress) ? texts[waysOn(progress)] : null}
          error={error}
          data-ds-archive-error=""
        />
      )}
      {phase !== "cancelled" && (
        <p className={styles.folder}>
          {directory ? (
            <>
              {texts.dsArchSavedIn}: <bdi dir="ltr">{directory}</bdi>
            </>
          ) : (
            texts.dsArchNoFolder
          )}
        </p>
      )}
      {(isMoving(progress) || canGoOn(progress)) && (
        <TransferButtons transfer={download} mark="data-ds-archive">
          <button
            type="button"
            data-btn="back"
            onClick={() => void download.cancel()}
            data-ds-archive-cancel=""
          >
            {texts.dsArchCancel}
          </button>
        </TransferButtons>
      )}
    </div>
  );
}
