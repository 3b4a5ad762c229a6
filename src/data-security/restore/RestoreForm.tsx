// Where the archive is, its recovery key, and how the restore has ended.
import { useId, useState } from "react";
import type { ExportJob } from "../../data/records/administration.ts";
import { fmtClock } from "../../data/tables/dates.ts";
import { parseRecoveryKey, RECOVERY_OUTCOMES } from "../../data/tables/recovery-key.ts";
import { joinParts } from "../../kit/join-parts.tsx";
import { useFocusBack } from "../../kit/use-focus-back.ts";
import { ChoiceButtons } from "../../staff-kit/fields/ChoiceButtons.tsx";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { createdDay, exportJobLabel } from "../export/job-label.ts";
import { RecoveryKeyField } from "../recovery-key/RecoveryKeyField.tsx";
import { RecoveryOutcome } from "../recovery-key/RecoveryOutcome.tsx";
import { useArchiveImport } from "../transfers/use-archive-import.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import { type ArchiveImport, FolderImport } from "./FolderImport.tsx";
import styles from "./RestoreForm.module.css";
import type { RestoreSource } from "./restore-clinic.ts";
import { SignInsPanel } from "./SignInsPanel.tsx";
import { useRestore } from "./use-restore.ts";

/**
 * Picked by `lang`, so both languages need the same keys.
 */
const COPY = {
  en: {
    source: "Where the archive is",
    mayBeRestored:
      "The clinic may have been restored all the same. Try again to find out: it is restored only once.",
  },
  ar: {
    source: "مكان الأرشيف",
    mayBeRestored: "ربما تمت الاستعادة رغم ذلك. أعد المحاولة لتعرف، ولن تُستعاد العيادة مرتين.",
  },
};

/**
 * A restore needs a source and a key. The source is the server's ready archive or one sent from a
 * folder; `start` gets it together with the key as it was typed, and `answer` then brings the
 * ending that is shown below the form.
 */
export function RestoreForm({ readyArchive }: { readyArchive: ExportJob | undefined }) {
  const { lang } = useStaff();
  const texts = useDataSecurityTexts();
  const copy = COPY[lang];
  // Held here and not in FolderImport, which is unmounted when the other place is chosen.
  // Switching there and back would otherwise lose the import's state.
  const folder = useArchiveImport();
  // Null means that nobody has chosen yet, so the default below can still follow what is
  // available.
  const [chosen, choose] = useState<"job" | "folder" | null>(null);
  // A secret: it is kept nowhere else, and gone with the screen.
  const [typedKey, setTypedKey] = useState("");
  const { isRestoring, answer, start, hideAnswer } = useRestore(() => setTypedKey(""));
  // Parsed anew on each render, so the field's state and the start button judge the same text.
  const key = parseRecoveryKey(typedKey);

  // Without a choice, a ready archive gives "job", but a folder that has been picked, or no ready
  // archive, gives "folder". A choice made by hand wins even if the ready archive is gone; the
  // form then shows only that there is none.
  const place = chosen ?? (readyArchive && !folder.archive ? "job" : "folder");
  const isSent = folder.progress.phase === "done";
  // A folder's archive is no source until it is sent completely. With a good key and a transfer
  // still running this is null: the button stays disabled and `dsRkNeedSend` tells why.
  const source = place === "job" ? fromJob(readyArchive) : isSent ? fromFolder(folder) : null;
  /** What an archive from a folder holds is sealed. */
  const scope = place === "job" ? readyArchive?.scope : undefined;
  // Ties the start button to the list of consequences. A "full" scope shows only the replacing
  // text, "patient" or "range" only the merging one, and a folder, whose scope is undefined here,
  // shows both. Until source and key are there the list isn't drawn and the id points to nothing.
  const consequences = useId();
  const canStart = !isRestoring && key.state === "ok" && source !== null;

  // Only a success puts the focus ref on the answer's box. The sign-ins panel follows a success
  // and also `LEGACY_KEK`.
  const isRestored = answer?.outcome === RECOVERY_OUTCOMES.OK;
  // The button can't be pressed again after a restore, because the key is forgotten.
  const outcome = useFocusBack<HTMLDivElement>(isRestoring);

  // The hint that the clinic may be restored all the same needs an answer without an outcome,
  // since a known outcome already settles the question.
  return (
    <div className={styles.form} data-ds-recovery-desktop="">
      <div data-ds-recovery-source="">
        <ChoiceButtons
          label={copy.source}
          choices={[
            { id: "job", label: texts.dsRkSrcJob, disabled: !readyArchive },
            { id: "folder", label: texts.dsRkSrcFolder },
          ]}
          chosen={place}
          disabled={isRestoring}
          onChoose={(next) => {
            choose(next);
            // An answer belongs to the source it was given for, and would mislead beside another
            // one.
            hideAnswer();
          }}
          mark="data-ds-recovery-src"
        />
      </div>
      {place === "job" && !readyArchive ? (
        <p data-ds-recovery-nojob="">{texts.dsArchNoJob}</p>
      ) : (
        <>
          {place === "job" && readyArchive && <WhichArchive job={readyArchive} />}
          {place === "folder" && (
            <>
              <FolderImport folder={folder} isRestoring={isRestoring} />
              <p>
                {texts.dsRkOneSentence} {texts.dsRkKeyElsewhere}
              </p>
            </>
          )}
          <RecoveryKeyField value={typedKey} onChange={setTypedKey} disabled={isRestoring} state={key} />
          {source && key.state === "ok" && (
            <div id={consequences} className={styles.consequences} data-ds-recovery-consequences="">
              {scope !== "patient" && scope !== "range" && <p>{texts.dsRkReplaces}</p>}
              {scope !== "full" && <p>{texts.dsRkMerges}</p>}
              {/* A new archive would take the place of the one that is ready here. */}
              {place === "folder" && <p>{texts.dsRkKeepFirst}</p>}
            </div>
          )}
          <button
            type="button"
            data-btn={canStart ? "solid" : "back"}
            disabled={!canStart}
            aria-describedby={consequences}
            aria-disabled={!canStart || undefined}
            onClick={() => source && start(source, typedKey)}
            data-ds-recovery-start=""
            data-ds-primary="restore"
          >
            {isRestoring ? texts.dsRkBusy : texts.dsRkStart}
          </button>
          {place === "folder" && key.state === "ok" && !isSent && (
            <p data-ds-recovery-blocked="">{texts.dsRkNeedSend}</p>
          )}
        </>
      )}
      {answer && (
        <div ref={isRestored ? outcome : undefined} tabIndex={-1} className={styles.outcome}>
          <RecoveryOutcome outcome={answer.outcome} />
          {!answer.outcome && answer.mayBeRestored && <p>{copy.mayBeRestored}</p>}
          {(isRestored || answer.outcome === RECOVERY_OUTCOMES.LEGACY_KEK) && <SignInsPanel />}
        </div>
      )}
    </div>
  );
}

/**
 * No job gives null, which keeps the start button disabled.
 */
const fromJob = (job: ExportJob | undefined): RestoreSource | null => (job ? { archiveId: job.id } : null);
/**
 * Both the archive and its stage id are needed. If either is missing the source is null, even when
 * the phase is "done".
 */
const fromFolder = ({ archive, stageId }: ArchiveImport): RestoreSource | null =>
  archive && stageId ? { archiveId: archive.jobId, stageId } : null;

/** There may be several, and the newest one is taken. */
function WhichArchive({ job }: { job: ExportJob }) {
  const { lang } = useStaff();
  const texts = useDataSecurityTexts();
  const zone = useClinicZone();
  // Only an archive of a single patient needs this read; the empty text merely fills the parameter
  // otherwise. Until the patient is there, the label is made from an empty list.
  const patient = useClinicReadWhen(job.patientId !== null, "getPatient", job.patientId ?? "").value;
  const what = exportJobLabel(job, { patients: patient ? [patient] : [], texts, lang });
  // The same three parts as in ArchiveExport, in the clinic's zone, so that an archive reads alike
  // in both places.
  return (
    <p className={styles.archive} data-ds-recovery-job="">
      {joinParts([what, createdDay(job.createdAt, lang, zone), fmtClock(lang, job.createdAt, zone)])}
    </p>
  );
}
