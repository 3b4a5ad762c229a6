// How far an archive's download is, and what can be done with it.
import type { TransferPhase } from "../archive/transfer-parts.ts";
import { percentOf, TransferError, TransferMeter } from "../TransferMeter.tsx";
import type { useArchiveDownload } from "../transfers/use-archive-download.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import styles from "./DownloadProgress.module.css";

/**
 * `satisfies` turns a phase without a text into a type error, while `as const` keeps the exact
 * keys for looking them up in `texts`. ArchiveExport doesn't draw this component while the phase
 * is "idle".
 */
const STATUS = {
  idle: "dsArchRunning",
  planning: "dsArchPlanning",
  running: "dsArchRunning",
  paused: "dsArchPaused",
  done: "dsArchDone",
  cancelled: "dsArchCancelled",
  error: "dsArchFailed",
} as const satisfies Record<TransferPhase, string>;

/**
 * Holds no state of its own: it shows the caller's transfer, and its buttons act on that same
 * transfer.
 */
export function DownloadProgress({ download }: { download: ReturnType<typeof useArchiveDownload> }) {
  const texts = useDataSecurityTexts();
  // `busy` disables only the resume button. Pausing and cancelling stay possible meanwhile.
  const { progress, busy, pause, resume, cancel } = download;
  const { phase, error, directory } = progress;
  // Planning counts as running, so a transfer can be paused or cancelled before the first bytes
  // move.
  const isRunning = phase === "running" || phase === "planning";
  // Without a folder it failed before it began.
  const canGoOn = phase === "paused" || (phase === "error" && directory !== null);
  // An error with a folder shows the advice, resume and cancel. An error with a null `directory`
  // shows neither advice nor buttons, and the way on is ArchiveExport's button for choosing a
  // folder. After "done" and "cancelled" the buttons are gone too.
  return (
    <div className={styles.progress} data-ds-archive-progress="" data-phase={phase}>
      <p className={styles.head}>
        <strong role="status">{texts[STATUS[phase]]}</strong>
        <bdi dir="ltr" data-ds-archive-pct="">
          {percentOf(progress)}%
        </bdi>
      </p>
      <TransferMeter label={texts.dsArchTitle} progress={progress} data-ds-archive-counts="" />
      {error && (
        <TransferError advice={canGoOn ? texts.dsArchGoOn : null} error={error} data-ds-archive-error="" />
      )}
      <p className={styles.folder}>
        {directory ? (
          <>
            {texts.dsArchSavedIn}: <bdi dir="ltr">{directory}</bdi>
          </>
        ) : (
          texts.dsArchNoFolder
        )}
      </p>
      {(isRunning || canGoOn) && (
        <div className={styles.buttons}>
          {isRunning ? (
            <button type="button" data-btn="back" onClick={pause} data-ds-archive-pause="">
              {texts.dsArchPause}
            </button>
          ) : (
            <button
              type="button"
              data-btn="solid"
              disabled={busy}
              onClick={() => void resume()}
              data-ds-archive-resume=""
            >
              {texts.dsArchResume}
            </button>
          )}
          <button type="button" data-btn="danger" onClick={() => void cancel()} data-ds-archive-cancel="">
            {texts.dsArchCancel}
          </button>
        </div>
      )}
    </div>
  );
}
