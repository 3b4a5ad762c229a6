// In the desktop app: the backup is an archive that goes into a folder on this computer.
import { type MouseEvent, useEffect, useRef, useState } from "react";
import type { Id } from "../../data/records/session.ts";
import { fmtClock } from "../../data/tables/dates.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { joinParts } from "../../kit/join-parts.tsx";
import { isSecondPress } from "../../kit/second-press.ts";
import { useLostFocus } from "../../kit/use-lost-focus.ts";
import { useOneWrite } from "../../kit/use-one-write.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { recoveryKeyFileText } from "../recovery-key/key-file.ts";
import { useArchiveDownload } from "../transfers/use-archive-download.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import { DownloadProgress } from "./DownloadProgress.tsx";
import { ExportHistory } from "./ExportHistory.tsx";
import styles from "./export.module.css";
import { FailedJob } from "./FailedJob.tsx";
import { createdDay, exportJobLabel } from "./job-label.ts";
import { isArchive } from "./job-state.ts";
import { forgetKey, useReceivedKeys } from "./received-keys.ts";
import type { ExportLaneProps } from "./ZipExport.tsx";

/**
 * `download.jobId` decides between two views. While it is null, the lane offers only to have an
 * archive prepared; once it is set, the folder choice, the progress and the key's checkbox appear,
 * and the request becomes the secondary button.
 */
export function ArchiveExport({ jobs, patients, isComplete, onRequest }: ExportLaneProps) {
  const { lang } = useStaff();
  const texts = useDataSecurityTexts();
  const zone = useClinicZone();
  const download = useArchiveDownload(jobs.readyArchive?.id ?? null);
  const { phase } = download.progress;
  const place = useRef<HTMLDivElement>(null);
  const lostFocus = useLostFocus(place);

  const isPreparing = jobs.isRequesting || jobs.isPreparingArchive;
  // `find` takes the first match, so this relies on a list that begins with the newest job. Zip
  // jobs are passed over: their failures don't show up in this lane.
  const newest = jobs.list.find(isArchive);
  // Looked up by the id that the download holds, so that the label describes the archive that will
  // be fetched. If the list lacks that id, only the label is left out.
  const offered = jobs.list.find(({ id }) => id === download.jobId);
  // Shared by the first request and the later "again" button, of which only one is drawn at a
  // time. `as const` keeps `type` the literal that a button element accepts.
  const request = {
    type: "button",
    "aria-busy": isPreparing,
    disabled: isPreparing || !isComplete,
    // The `||` stops a press that `isSecondPress` reports, so a double click doesn't ask for two
    // archives.
    onClick: (event: MouseEvent) => void (isSecondPress(event) || onRequest()),
  } as const;

  // The history is hidden only when the jobs have been read and there is no archive to download.
  return (
    <div ref={place} className={styles.lane} tabIndex={-1} {...lostFocus} data-ds-archive-desktop="">
      {newest?.status === "error" && <FailedJob job={newest} jobs={jobs} />}
      {download.jobId === null ? (
        <>
          {jobs.read.value && <p className={styles.note}>{texts.dsArchNoJob}</p>}
          <button {...request} data-btn="solid" data-ds-archive-prepare="" data-ds-primary="export">
            {isPreparing ? texts.dsPreparing : texts.dsRequest}
          </button>
        </>
      ) : (
        <>
          {/* The choice above is for a new archive, and may be another one. */}
          {offered && (
            <p>
              {joinParts([
                exportJobLabel(offered, { patients, texts, lang }),
                createdDay(offered.createdAt, lang, zone),
                fmtClock(lang, offered.createdAt, zone),
              ])}
            </p>
          )}
          {["idle", "cancelled", "done", "error"].includes(phase) && (
            <button
              type="button"
              data-btn="solid"
              disabled={download.busy}
              onClick={() => void download.start(texts.dsArchTitle)}
              data-ds-archive-start=""
            >
              {texts.dsArchChoose}
            </button>
          )}
          {phase !== "idle" && <DownloadProgress download={download} />}
          <KeyBeside key={download.jobId} jobId={download.jobId} download={download} />
          <p className={styles.note}>{texts.dsArchNeedsKey}</p>
          <button {...request} data-btn="back" data-ds-archive-again="">
            {isPreparing ? texts.dsPreparing : texts.dsArchAgain}
          </button>
        </>
      )}
      {(download.jobId !== null || !jobs.read.value) && <ExportHistory jobs={jobs} patients={patients} />}
    </div>
  );
}

type KeyBesideProps = { jobId: Id; download: ReturnType<typeof useArchiveDownload> };

/** Writes the recovery key into the archive's folder once the archive is there, if the owner wants that. */
function KeyBeside({ jobId, download }: KeyBesideProps) {
  const { isAr, session, showFailure } = useStaff();
  const texts = useDataSecurityTexts();
  const zone = useClinicZone();
  const { run } = useOneWrite();
  // The parent keys this component by job id, so another archive starts with the box unticked and
  // no folder remembered.
  const [isWanted, setWanted] = useState(false);
  /** The folder that has the key already. */
  const [writtenTo, setWrittenTo] = useState<string | null>(null);
  // Without a kept key for this very job, `isDue` stays false and no checkbox is drawn.
  const key = useReceivedKeys().find((each) => each.jobId === jobId && each.isKept);
  const { phase, directory } = download.progress;
  // The box may be ticked before or after the download ends. Ticked while the phase is "running",
  // this is still false; it turns true with "done", and the effect below then writes once.
  const isDue = isWanted && key !== undefined && phase === "done";

  async function write() {
    if (!key) return;
    const clinicName = inLanguage(session.clinic.name, session.clinic.nameAr, isAr);
    try {
      // The order matters: the folder is remembered and the key forgotten only after the file is
      // written. If writing throws, both steps are skipped and the key is still there for another
      // try.
      await download.writeKeyFile(recoveryKeyFileText({ display: key.display, clinicName, texts, zone }));
      setWrittenTo(directory);
      forgetKey(jobId);
    } catch {
      // The error of the desktop app may tell what it was given.
      showFailure(texts.dsKeyNotBeside);
      // Otherwise the box would stay ticked although nothing was written. Ticking it again turns
      // `isDue` from false to true, which starts a new try.
      setWanted(false);
    }
  }
  // `write` is a new function on each render. The ref lets the effect call the newest one without
  // depending on it, which would start another write on each render while `isDue` holds.
  const latest = useRef(write);
  latest.current = write;
  useEffect(() => {
    if (isDue) void run(() => latest.current());
  }, [isDue, run]);

  // This comes before the check for a missing key, because a successful write forgets the key.
  // Comparing folders takes the message away when a later download goes somewhere else.
  if (phase === "done" && writtenTo !== null && writtenTo === directory)
    return <p role="status">{texts.dsKeyIsBeside}</p>;
  if (!key) return null;
  return (
    <label className={styles.beside}>
      <input type="checkbox" checked={isWanted} onChange={() => setWanted(!isWanted)} data-ds-key-beside="" />
      {texts.dsKeyBeside}
    </label>
  );
}
