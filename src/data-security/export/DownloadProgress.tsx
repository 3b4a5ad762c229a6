// How far an archive's download is, and what can be done with it.
import { fmtBytes } from "../../data/tables/sizes.ts";
import type { TransferPhase } from "../archive/transfer-parts.ts";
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
  const { progress, busy, pause, resume, cancel } = download;
  const { phase, bytesDone, bytesTotal, membersDone, membersTotal, retries, refusals } = progress;
  const percent = bytesTotal > 0 ? Math.min(100, Math.round((bytesDone / bytesTotal) * 100)) : 0;
  return (
    <div className={styles.progress} data-ds-archive-progress="" data-phase={phase}>
      <p className={styles.head}>
        <strong role="status">{texts[STATUS[phase]]}</strong>
        <bdi dir="ltr" data-ds-archive-pct="">
          {percent}%
        </bdi>
      </p>
      <progress className={styles.bar} max={100} value={percent} aria-label={texts.dsArchTitle} />
      <p className={styles.counts} data-ds-archive-counts="">
        <bdi dir="ltr">
          {fmtBytes(bytesDone)} / {fmtBytes(bytesTotal)}
        </bdi>
        {" · "}
        {texts.dsArchVerified(membersDone, membersTotal)}
        {retries > 0 && ` · ${texts.dsArchRetries(retries)}`}
        {refusals > 0 && ` · ${texts.dsArchRefused(refusals)}`}
      </p>
      {progress.error && (
        <p role="alert" className={styles.error} dir="ltr" data-ds-archive-error="">
          {progress.error}
        </p>
      )}
      <p className={styles.folder}>
        {progress.directory ? (
          <>
            {texts.dsArchSavedIn}: <bdi dir="ltr">{progress.directory}</bdi>
          </>
        ) : (
          texts.dsArchNoFolder
        )}
      </p>
      <div className={styles.buttons}>
        {(phase === "running" || phase === "planning") && (
          <button type="button" data-btn="back" onClick={() => void pause()} data-ds-archive-pause="">
            {texts.dsArchPause}
          </button>
        )}
        {(phase === "paused" || phase === "error") && (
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
        {phase !== "done" && phase !== "cancelled" && (
          <button type="button" data-btn="danger" onClick={() => void cancel()} data-ds-archive-cancel="">
            {texts.dsArchCancel}
          </button>
        )}
      </div>
    </div>
  );
}
