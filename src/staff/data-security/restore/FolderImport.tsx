// Takes an archive from a folder on this computer, and sends it to the platform ahead of the restore.
import { Fragment, useRef } from "react";
import { toDateTimeInputInTz } from "../../../data/tables/clinic-days.ts";
import { counted } from "../../../data/tables/counted.ts";
import { fmtBytes } from "../../../data/tables/sizes.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import type { TransferPhase } from "../archive/transfer-parts.ts";
import { TransferButtons } from "../TransferButtons.tsx";
import { TransferError, TransferMeter, WAITS_FOR, waysOn } from "../TransferMeter.tsx";
import { NEVER_ARRIVES } from "../transfers/staging-area.ts";
import type { ArchiveFacts, useArchiveImport } from "../transfers/use-archive-import.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import styles from "./FolderImport.module.css";

/**
 * Texts that depend on a number have one form for each plural category of the language. In Arabic
 * 2 takes `two`, 3 takes `few`, 11 takes `many` and 100 takes `other`. There is no form for zero,
 * as the line appears only when at least one file is lost.
 */
const COPY = {
  en: {
    neverArrives:
      "The clinic can be reached, but this archive doesn’t get through. The clinic’s server may accept only smaller uploads, or the connection is too weak.",
    isDamaged: "This copy of the archive is damaged. You need another one.",
    lost: counted("en", {
      one: "1 file is missing or damaged in this archive. All the rest can be restored.",
      other: "{n} files are missing or damaged in this archive. All the rest can be restored.",
    }),
  },
  ar: {
    neverArrives:
      "لا يصل هذا الأرشيف إلى العيادة مع أن الاتصال بها موجود. ربما لا يقبل خادم العيادة إلا ملفات أصغر، أو أن الاتصال ضعيف.",
    isDamaged: "هذه النسخة من الأرشيف تالفة. استخدم نسخة أخرى.",
    lost: counted("ar", {
      one: "ملف واحد مفقود أو تالف في هذا الأرشيف. يمكن استعادة كل ما عداه.",
      two: "ملفان مفقودان أو تالفان في هذا الأرشيف. يمكن استعادة كل ما عداهما.",
      few: "{n} ملفات مفقودة أو تالفة في هذا الأرشيف. يمكن استعادة كل ما عداها.",
      many: "{n} ملفاً مفقودة أو تالفة في هذا الأرشيف. يمكن استعادة كل ما عداها.",
      other: "{n} ملف مفقودة أو تالفة في هذا الأرشيف. يمكن استعادة كل ما عداها.",
    }),
  },
};

/**
 * Taken from the hook, so that the card and the import can't drift apart in their types.
 */
export type ArchiveImport = ReturnType<typeof useArchiveImport>;

type FolderImportProps = {
  folder: ArchiveImport;
  /** Until that has ended, the platform needs what was sent. */
  isRestoring: boolean;
};

/**
 * Phases that aren't listed here read as sending. An error never gets this far, since it has its
 * own message instead of the status line.
 */
const STATE: Partial<Record<TransferPhase, "dsRkSent" | "dsArchPaused">> = {
  done: "dsRkSent",
  paused: "dsArchPaused",
};

/** Why the clinic took nothing of the chosen folder. */
const NOT_BEGUN = { connection: "dsRkUnreached", server: "dsRkServerDown" } as const;

/**
 * Shows one of two sets of controls: the choice of a folder, or the buttons of the transfer under
 * way. `needsFolder` decides between them, so they never appear together. While a restore runs,
 * both choosing and cancelling are disabled, as either could take away what the platform is still
 * reading.
 */
export function FolderImport({ folder, isRestoring }: FolderImportProps) {
  const { t, lang } = useStaff();
  const texts = useDataSecurityTexts();
  const { progress, busy, archive } = folder;
  const { phase, error } = progress;
  // The platform has thrown away what was sent.
  const isEnded = Boolean(archive && error?.endsWith("HTTP 404"));
  // Three cases leave nothing to resume: no archive was opened, the platform no longer has the
  // stage, or the copy itself is damaged. Other errors keep the archive and its transfer buttons.
  const needsFolder = !archive || isEnded || progress.isSourceDamaged;
  // The two sets of controls replace each other, so a button can vanish while it has the focus.
  // The box can take focus by script for that reason.
  const box = useRef<HTMLDivElement>(null);
  const lostFocus = useLostFocus(box);
  // Asked only when there is an error. The first match wins, so the order goes from what is surely
  // known to the general.
  const advice = () => {
    // Comes first, because no better connection or server helps a damaged copy, whatever the error
    // says.
    if (progress.isSourceDamaged) return COPY[lang].isDamaged;
    if (isEnded) return texts.dsRkEndedByOther;
    // Only the ending is compared, since the text begins with the step that failed, as in "stage
    // chunk data.ndjson@0: HTTP 413".
    if (error?.endsWith("HTTP 413")) return texts.dsRkNoRoom;
    if (error?.endsWith(NEVER_ARRIVES)) return COPY[lang].neverArrives;
    // From here on the archive was opened, so the advice is about continuing. Without one, a 404
    // also falls through to the last line.
    if (archive) return texts[waysOn(progress)];
    // With neither the connection nor the server to blame, the fault is looked for in the folder.
    return texts[progress.missing ? NOT_BEGUN[progress.missing] : "dsRkNotOpened"];
  };
  return (
    <div ref={box} className={styles.box} tabIndex={-1} {...lostFocus} data-ds-import="">
      {archive && (
        <>
          <Facts archive={archive} />
          <TransferMeter label={texts.dsRkSending} progress={progress} data-ds-import-counts="" />
          {progress.lostFiles > 0 && <p data-ds-import-lost="">{COPY[lang].lost(progress.lostFiles)}</p>}
        </>
      )}
      {error && <TransferError advice={advice()} error={error} data-ds-import-error="" />}
      {archive && phase !== "error" && (
        <p role="status" className={phase === "done" ? styles.sent : undefined} data-ds-import-state="">
          {texts[progress.missing ? WAITS_FOR[progress.missing] : (STATE[phase] ?? "dsRkSending")]}
        </p>
      )}
      {needsFolder && (
        <>
          <p data-ds-import-one="">{texts.dsRkOneImport}</p>
          <button
            type="button"
            data-btn="solid"
            disabled={busy || isRestoring}
            onClick={() => void folder.start(texts.dsRkPickTitle)}
            data-ds-import-pick=""
          >
            {texts.dsRkPick}
          </button>
        </>
      )}
      {!needsFolder && (
        <TransferButtons transfer={folder} mark="data-ds-import">
          <button
            type="button"
            data-btn="back"
            disabled={isRestoring}
            onClick={() => void folder.cancel()}
            data-ds-import-cancel=""
          >
            {t.cancel}
          </button>
        </TransferButtons>
      )}
    </div>
  );
}

/**
 * Lets the owner recognise the archive before going further: its folder, day, contents and size.
 * The two warnings only inform and disable nothing. An archive that names no clinic isn't called
 * another clinic's, because nothing is known about it.
 */
function Facts({ archive }: { archive: ArchiveFacts }) {
  const { session } = useStaff();
  const texts = useDataSecurityTexts();
  // The first ten characters are the day in the clinic's zone. An export at 22:30 UTC on 28
  // February 2026 shows as 2026-03-01 for a clinic in Baghdad.
  const day = toDateTimeInputInTz(archive.exportedAt, useClinicZone()).slice(0, 10);
  return (
    <>
      <p className={styles.folder} data-ds-import-folder="">
        <bdi dir="ltr">{archive.folder}</bdi>
      </p>
      <p data-ds-import-facts="">
        {joinParts([
          <Fragment key="day">
            {texts.dsRkTaken} <bdi dir="ltr">{day}</bdi>
          </Fragment>,
          texts.dsRkRecords(archive.rows),
          texts.dsRkFiles(archive.objects),
          fmtBytes(archive.totalBytes),
        ])}
      </p>
      {archive.clinicId && archive.clinicId !== session.clinic.id && (
        <p className={styles.error}>{texts.dsRkOtherClinic}</p>
      )}
      {!archive.recoverySealed && (
        <p className={styles.error} data-ds-import-unsealed="">
          {texts.dsRkNotSealed}
        </p>
      )}
    </>
  );
}
