// How far an archive's download is, whether the archive is complete, and what can be done with it.
import { useStaff } from "../../workspace/staff-context.tsx";
import { canGoOn, isMoving, type TransferPhase } from "../archive/transfer-parts.ts";
import { TransferButtons } from "../TransferButtons.tsx";
import { percentOf, TransferError, TransferMeter, WAITS_FOR, waysOn } from "../TransferMeter.tsx";
import type { ShownDownload } from "../transfers/use-archive-download.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import styles from "./DownloadProgress.module.css";

/**
 * The render picks these texts by key, as in COPY[lang][isGone ? "isGone" : "isUnfinished"], so en
 * and ar need the same keys.
 */
const COPY = {
  en: {
    goesOn: "You can work on other screens meanwhile. Keep the app open until the archive is complete.",
    isUnfinished: "The archive in this folder isn’t complete yet.",
    isGone:
      "This folder has only a part of the archive, and the clinic’s server no longer has the rest. Prepare a new archive.",
    isDamaged: "The archive on the clinic’s server is damaged. Prepare a new one.",
  },
  ar: {
    goesOn: "يمكنك متابعة العمل في الشاشات الأخرى. لا تغلق التطبيق قبل اكتمال الأرشيف.",
    isUnfinished: "الأرشيف في هذا المجلد غير مكتمل بعد.",
    isGone: "في هذا المجلد جزء من الأرشيف فقط، ولم يعد الباقي موجوداً على خادم العيادة. جهّز أرشيفاً جديداً.",
    isDamaged: "الأرشيف الموجود على خادم العيادة تالف. جهّز أرشيفاً جديداً.",
  },
};

/**
 * Gives the key of a text, not the text, so that useDataSecurityTexts can supply the language.
 * `satisfies` makes the compiler refuse a TransferPhase without an entry, and `as const` keeps the
 * exact keys with which texts is indexed. idle shares the text of running.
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

type DownloadProgressProps = {
  download: ShownDownload;
  /** The folder has a part of the archive, but not all of it. */
  isUnfinished: boolean;
  /** The platform no longer has the archive. */
  isGone: boolean;
};

export function DownloadProgress({ download, isUnfinished, isGone }: DownloadProgressProps) {
  const { lang } = useStaff();
  const texts = useDataSecurityTexts();
  const { progress } = download;
  const { phase, error, directory, lostFiles } = progress;
  // The buttons below show if either of these two flags holds. Cancel stays usable while data
  // moves, even when download.busy is set, and is disabled when the download is busy without
  // moving.
  const moves = isMoving(progress);
  const mayGoOn = canGoOn(progress);
  // A damaged source outranks the usual ways on, as more of the same archive wouldn't help. The
  // advice is passed on with an error only while the download can go on and the archive isn't
  // gone.
  const advice = progress.isSourceDamaged ? COPY[lang].isDamaged : texts[waysOn(progress)];
  // isKept is looked at before the phase, and the heading puts progress.missing before both: a
  // running download with missing "connection" reads as waiting for the connection.
  const status = progress.isKept ? texts.dsArchCancelledKept : texts[STATUS[phase]];
  // Of a download from before the app was closed, nobody knows how far it is until it goes on.
  const isMeasured = moves || progress.bytesTotal > 0;
  // When paused with bytesTotal 0, neither the percentage nor the meter appears, because a share
  // of an unknown total would say nothing. The folder line goes away once the phase is cancelled;
  // before that, an empty directory shows a text instead of a gap.
  return (
    <div className={styles.progress} data-ds-archive-progress="" data-phase={phase}>
      <p className={styles.head}>
        <strong role="status">{progress.missing ? texts[WAITS_FOR[progress.missing]] : status}</strong>
        {isMeasured && (
          <bdi dir="ltr" data-ds-archive-pct="">
            {percentOf(progress)}%
          </bdi>
        )}
      </p>
      {isMeasured && (
        <TransferMeter label={texts.dsArchTitle} progress={progress} data-ds-archive-counts="" />
      )}
      {moves && <p>{COPY[lang].goesOn}</p>}
      {lostFiles > 0 && <p data-ds-archive-lost="">{texts.dsLostFiles(lostFiles)}</p>}
      {mayGoOn && isUnfinished && <p>{COPY[lang][isGone ? "isGone" : "isUnfinished"]}</p>}
      {error && (
        <TransferError advice={mayGoOn && !isGone ? advice : null} error={error} data-ds-archive-error="" />
      )}
      {phase !== "cancelled" && (
        <p className={styles.folder}>
          {phase === "done" && `${texts.dsArchSavedIn}: `}
          {directory ? <bdi dir="ltr">{directory}</bdi> : texts.dsArchNoFolder}
        </p>
      )}
      {(moves || mayGoOn) && (
        <TransferButtons transfer={download} mark="data-ds-archive" isGone={isGone}>
          <button
            type="button"
            data-btn="back"
            disabled={download.busy && !moves}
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
