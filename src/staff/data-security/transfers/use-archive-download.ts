// Downloads an archive that the platform has prepared into a folder on the owner's computer.
import { useEffect, useRef } from "react";
import { pickDirectory } from "../../../shell/bridges/desktop-shell.ts";
import { type ArchiveTransfer, createArchiveTransfer } from "../archive/archive-transfer.ts";
import { createFolderSink, openDownloadFolder, writeBackupKeyFile } from "./download-folder.ts";
import { createExportSource } from "./export-source.ts";
import { useHeldTransfer } from "./held-transfer.ts";

type Download = { engine: ArchiveTransfer; jobId: string; session: string };

/** While the folder is chosen, somebody may request a newer archive elsewhere, and keep its key. */
async function openDownload(presentJob: () => string | null, title: string): Promise<Download | null> {
  const chosen = await pickDirectory(title);
  const jobId = presentJob();
  if (chosen === null || jobId === null) return null;
  const { session, directory } = await openDownloadFolder(chosen, jobId);
  const engine = createArchiveTransfer({
    jobId,
    fetcher: createExportSource(jobId),
    sink: createFolderSink(session),
    directory,
  });
  return { engine, jobId, session };
}

/** `nextJobId`: the job that a start downloads. A transfer that can still go on isn't touched when it changes. */
export function useArchiveDownload(nextJobId: string | null) {
  const { progress, busy, transfer, actions } = useHeldTransfer<Download>();
  const next = useRef(nextJobId);
  next.current = nextJobId;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the outcome belongs to the job before
  useEffect(actions.forgetEnded, [nextJobId]);

  return {
    /** The job to which the progress belongs. */
    jobId: transfer?.jobId ?? nextJobId,
    progress,
    busy,
    /** `title` is that of the folder chooser. */
    async start(title: string) {
      if (nextJobId !== null) await actions.start(() => openDownload(() => next.current, title));
    },
    pause: actions.pause,
    resume: actions.resume,
    cancel: actions.cancel,
    /** Puts the recovery key into the folder of this download. */
    async writeKeyFile(text: string) {
      if (!transfer) throw new Error("there is no download");
      await writeBackupKeyFile(transfer.session, text);
    },
  };
}
