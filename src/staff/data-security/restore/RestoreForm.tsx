// Where the archive is, its recovery key, and how the restore has ended.
import { useId, useState } from "react";
import type { ExportJob } from "../../../data/records/administration.ts";
import { toDateTimeInputInTz } from "../../../data/tables/clinic-days.ts";
import { formatsIn } from "../../../data/tables/date-formats.ts";
import { addDays, noonOf } from "../../../data/tables/day-keys.ts";
import { parseRecoveryKey, RECOVERY_OUTCOMES } from "../../../data/tables/recovery-key.ts";
import { ChoiceButtons } from "../../../kit/fields/ChoiceButtons.tsx";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicDay } from "../../workspace/use-clinic-clock.ts";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { WhichArchive } from "../export/WhichArchive.tsx";
import { RecoveryKeyField } from "../recovery-key/RecoveryKeyField.tsx";
import { RecoveryOutcome } from "../recovery-key/RecoveryOutcome.tsx";
import { useArchiveImport } from "../transfers/use-archive-import.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import { type ArchiveImport, FolderImport } from "./FolderImport.tsx";
import { LostPictures } from "./LostPictures.tsx";
import styles from "./RestoreForm.module.css";
import type { RestoreSource } from "./restore-clinic.ts";
import { SignInsPanel } from "./SignInsPanel.tsx";
import { useRestore } from "./use-restore.ts";

const COPY = {
  en: {
    twoFactor:
      "No archive holds two-factor authentication. If the clinic has moved to a new server, turn it on again in the settings.",
  },
  ar: {
    twoFactor:
      "لا يحفظ أي أرشيف المصادقة الثنائية. إذا انتقلت العيادة إلى خادم جديد، ففعّلها من جديد في الإعدادات.",
  },
};

/**
 * Without a year for an archive of recent months, with it for an older one; `KeepFirst` chooses.
 */
const DAY = formatsIn({ day: "numeric", month: "long" });
const DAY_OF_YEAR = formatsIn({ day: "numeric", month: "long", year: "numeric" });

/**
 * Holds the owner's choice of place and the typed key, and derives the rest at each render: the
 * place gives the job or the folder, these give the source, and source and key together decide
 * whether the restore can start. The running request and its answer come from `useRestore`, so
 * both can outlive this form.
 */
export function RestoreForm({ readyArchive }: { readyArchive: ExportJob | undefined }) {
  const { lang } = useStaff();
  const texts = useDataSecurityTexts();
  const folder = useArchiveImport();
  // Null as long as the owner hasn't chosen; `place` then follows what is available and may change
  // by itself. A choice once made is kept.
  const [chosen, choose] = useState<"job" | "folder" | null>(null);
  // A secret: it is kept nowhere else, and gone with the screen.
  const [typedKey, setTypedKey] = useState("");
  // The callback reads `place`, which is declared further down, so it may run only after this
  // render has got that far; called during `useRestore` itself, it would throw.
  const { isRestoring, answer, start, hideAnswer, isReplaced } = useRestore((outcome) => {
    if (outcome === RECOVERY_OUTCOMES.OK) setTypedKey("");
    // What was sent has been restored, or the platform no longer has it. The next folder is chosen in the same place.
    const isOver = outcome === RECOVERY_OUTCOMES.OK || outcome === "ended-by-other";
    if (place !== "folder" || !isOver) return;
    // Must be said outright. If the folder was merely proposed, putting its archive away would let
    // a ready job become the proposal, and the owner would find themselves at another archive.
    choose("folder");
    void folder.putAway();
  });
  const key = parseRecoveryKey(typedKey);

  // A folder's archive wins over a ready job in the proposal: with both present it is "folder",
  // with the job alone "job", with neither "folder".
  const place = chosen ?? (readyArchive && !folder.archive ? "job" : "folder");
  // Undefined as well when "job" was chosen and that archive has since gone. `source` then looks
  // to the folder, but the form shows just the notice, without a button that could start it.
  const job = place === "job" ? readyArchive : undefined;
  // Both kinds are named by the id of the export job, so the same archive has the same `archiveId`
  // wherever it is taken from.
  const source = job ? { archiveId: job.id } : fromFolder(folder);
  const consequences = useId();
  // `source` is null while a folder is still being sent, so a valid key alone isn't enough. The
  // same key with a null source brings up the request to send the archive first.
  const canStart = !isRestoring && key.state === "ok" && source !== null;

  // Decides whether the answer's element takes the `outcome` ref, and so whether it can receive
  // the focus. After a failure the key is kept and the button can be pressed again.
  const isRestored = answer?.outcome === RECOVERY_OUTCOMES.OK;
  // The button can't be pressed again after a restore, because the key is forgotten.
  const outcome = useFocusBack<HTMLDivElement>(isRestoring);

  return (
    <div className={styles.form} data-ds-recovery-desktop="">
      <div data-ds-recovery-source="">
        <ChoiceButtons
          label={texts.dsRkSource}
          choices={[
            { id: "job", label: texts.dsRkSrcJob, disabled: !readyArchive },
            { id: "folder", label: texts.dsRkSrcFolder },
          ]}
          chosen={place}
          isProposed={chosen === null}
          disabled={isRestoring}
          onChoose={(next) => {
            // The shown answer was about the other place, so it goes away with the change.
            choose(next);
            hideAnswer();
          }}
          mark="data-ds-recovery-src"
        />
      </div>
      {place === "job" && !job ? (
        <p data-ds-recovery-nojob="">{texts.dsArchNoJob}</p>
      ) : (
        <>
          {job ? (
            <WhichArchive job={job} data-ds-recovery-job="" />
          ) : (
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
              {/* A folder's archive is sealed: nobody knows yet what it holds. */}
              {(!job || job.scope === "full") && <p>{texts.dsRkReplaces}</p>}
              {job?.scope !== "full" && <p>{texts.dsRkMerges}</p>}
              {(!job || job.scope === "patient") && <p>{texts.dsRkChartTexts}</p>}
              {/* A new archive would take the place of the one that is ready here. */}
              {!job && !isReplaced && <KeepFirst exportedAt={folder.archive?.exportedAt ?? ""} />}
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
          {!source && key.state === "ok" && <p data-ds-recovery-blocked="">{texts.dsRkNeedSend}</p>}
        </>
      )}
      {answer && (
        <div ref={isRestored ? outcome : undefined} tabIndex={-1} className={styles.outcome}>
          <RecoveryOutcome outcome={answer.outcome} merged={answer.merged} />
          {Boolean(answer.lostFiles) && (
            <LostPictures files={answer.lostFiles ?? 0} lost={answer.lost ?? []} />
          )}
          {!answer.outcome && answer.mayBeRestored && <p>{texts.dsRkMayBeRestored}</p>}
          {(isRestored || answer.outcome === RECOVERY_OUTCOMES.LEGACY_KEK) && <SignInsPanel />}
          {isRestored && <p>{COPY[lang].twoFactor}</p>}
        </div>
      )}
    </div>
  );
}

/**
 * Advises making two archives before a full replacement: one of the full clinic, and one of the
 * days from this archive's own day on. That day is counted in the clinic's time zone: 21:30 UTC on
 * 30 December is already 31 December in Baghdad.
 */
function KeepFirst({ exportedAt }: { exportedAt: string }) {
  const { lang } = useStaff();
  const texts = useDataSecurityTexts();
  // The first ten characters are the day as year-month-day, which sorts as text, so a plain `<`
  // compares two days below. An empty day passes through to the sentence, which then has its own
  // wording.
  const day = toDateTimeInputInTz(exportedAt, useClinicZone()).slice(0, 10);
  // Whoever takes it for the same day of a later year would lose what lies between.
  const isLongAgo = day < addDays(useClinicDay(), -300);
  // On 2 January 2026 the limit is 8 March 2025: an archive of 31 December is "31 December", one
  // of 1 January 2025 is "1 January 2025".
  const names = isLongAgo ? DAY_OF_YEAR : DAY;
  return (
    <>
      <p>{texts.dsRkKeepFirst(day && names[lang].format(noonOf(day)))}</p>
      <p>{texts.dsRkLostMeanwhile}</p>
    </>
  );
}

/** Null until the platform has the whole archive. */
const fromFolder = ({ progress, archive, stageId }: ArchiveImport): RestoreSource | null =>
  archive && stageId && progress.phase === "done" ? { archiveId: archive.jobId, stageId } : null;
