// Takes an archive from a folder on this computer, and sends it to the platform ahead of the restore.
import { toDateTimeInputInTz } from "../../data/tables/clinic-days.ts";
import { fmtBytes } from "../../data/tables/sizes.ts";
import { joinParts } from "../../kit/join-parts.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { TransferMeter } from "../TransferMeter.tsx";
import type { useArchiveImport } from "../transfers/use-archive-import.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import styles from "./FolderImport.module.css";

/**
 * Taken from the hook's return type, so that this component and RestoreForm follow the hook
 * without a second declaration.
 */
export type ArchiveImport = ReturnType<typeof useArchiveImport>;

type FolderImportProps = {
  /**
   * RestoreForm owns the import and hands it down, because it needs the archive, the stage id and
   * the phase itself to build the source of the restore.
   */
  folder: ArchiveImport;
  /** While the clinic is being restored from it, the archive must stay where it is. */
  isRestoring: boolean;
};

export function FolderImport({ folder, isRestoring }: FolderImportProps) {
  const texts = useDataSecurityTexts();
  const zone = useClinicZone();
  const { progress, busy, archive } = folder;
  const { phase } = progress;
  // The transfer's own error goes first, and the one of the import fills in when there is none, so
  // at most one message is shown.
  const error = progress.error ?? folder.error;
  // Built ahead of both returns because an error can be there with or without an archive.
  const failure = error && (
    <p role="alert" className={styles.error} data-ds-import-error="">
      <bdi>{error}</bdi>
    </p>
  );
  // Until a folder has given an archive there is nothing to describe, pause or cancel, so the
  // picker stands alone.
  if (!archive) {
    return (
      <div className={styles.box} data-ds-import="">
        <button
          type="button"
          data-btn="solid"
          disabled={busy || isRestoring}
          onClick={() => void folder.start(texts.dsRkPickTitle)}
          data-ds-import-pick=""
        >
          {texts.dsRkPick}
        </button>
        {failure}
      </div>
    );
  }
  // RestoreForm applies the same test before it accepts the folder as a source, so "sent" here and
  // a restore that can start there go together.
  const isSent = phase === "done";
  // The day is that of the clinic's zone: `slice(0, 10)` cuts "YYYY-MM-DDTHH:mm" to "YYYY-MM-DD".
  // Cancelling is offered in each phase, also after everything is sent, but is disabled during a
  // restore, which still needs the archive.
  return (
    <div className={styles.box} data-ds-import="">
      <p dir="ltr" className={styles.folder} data-ds-import-folder="">
        {archive.folder}
      </p>
      <p data-ds-import-facts="">
        {joinParts([
          `${texts.dsRkTaken} ${toDateTimeInputInTz(archive.exportedAt, zone).slice(0, 10)}`,
          texts.dsRkRecords(archive.rows),
          texts.dsRkFiles(archive.objects),
          fmtBytes(archive.totalBytes),
        ])}
      </p>
      {!archive.recoverySealed && (
        <p className={styles.error} data-ds-import-unsealed="">
          {texts.dsRkNotSealed}
        </p>
      )}
      <TransferMeter label={texts.dsRkSending} progress={progress} data-ds-import-counts="" />
      {failure}
      <p role="status" className={isSent ? styles.sent : undefined} data-ds-import-state="">
        {isSent ? texts.dsRkSent : phase === "paused" ? texts.dsArchPaused : texts.dsRkSending}
      </p>
      <div className={styles.actions}>
        {(phase === "running" || phase === "planning") && (
          <button type="button" data-btn="back" onClick={folder.pause} data-ds-import-pause="">
            {texts.dsArchPause}
          </button>
        )}
        {(phase === "paused" || phase === "error") && (
          <button
            type="button"
            data-btn="solid"
            disabled={busy}
            onClick={() => void folder.resume()}
            data-ds-import-resume=""
          >
            {texts.dsArchResume}
          </button>
        )}
        <button
          type="button"
          data-btn="danger"
          disabled={isRestoring}
          onClick={() => void folder.cancel()}
          data-ds-import-cancel=""
        >
          {texts.dsArchCancel}
        </button>
      </div>
    </div>
  );
}
