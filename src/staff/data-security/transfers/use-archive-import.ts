// Sends an archive from a folder on the owner's computer to the platform, ahead of a restore.
import type { ArchiveManifest } from "../../../data/records/administration.ts";
import { pickDirectory } from "../../../shell/bridges/desktop-shell.ts";
import { type ArchiveTransfer, createArchiveTransfer } from "../archive/archive-transfer.ts";
import { checkManifestSize, MANIFEST, parseArchiveManifest } from "../archive/manifest.ts";
import { IDLE_PROGRESS } from "../archive/transfer-parts.ts";
import { useHeldTransfer } from "./held-transfer.ts";
import { type ImportFolder, openImportFolder } from "./import-folder.ts";
import { createStagingSink, openImportStage } from "./staging-area.ts";

/** What the chosen archive says about itself. */
export type ArchiveFacts = {
  jobId: string;
  clinicId: string;
  exportedAt: string;
  rows: number;
  objects: number;
  totalBytes: number;
  folder: string;
  directory: string;
  /** Whether a recovery key opens it. */
  recoverySealed: boolean;
};

type Import = {
  engine: ArchiveTransfer;
  archive: ArchiveFacts;
  stageId: string;
  close(): Promise<void>;
};

/** `onChosen`: the import before, which may have failed, is over now. */
async function openImport(title: string, onChosen: () => void): Promise<Import | null> {
  const chosen = await pickDirectory(title);
  if (chosen === null) return null;
  onChosen();
  const folder = await openImportFolder(chosen);
  try {
    const manifest = await readManifest(folder);
    const { stageId, chunkBytes } = await openImportStage();
    const engine = createArchiveTransfer({
      jobId: manifest.jobId,
      fetcher: folder,
      sink: createStagingSink(stageId, folder),
      chunkBytes,
      parallelism: 3,
      directory: folder.directory,
    });
    return { engine, archive: factsOf(manifest, folder), stageId, close: folder.close };
  } catch (error) {
    await folder.close().catch(() => {});
    throw error;
  }
}

async function readManifest(folder: ImportFolder): Promise<ArchiveManifest> {
  const size = await folder.head(MANIFEST);
  if (size === null) throw new Error(`this folder has no ${MANIFEST} — it is not a Tavrin archive`);
  checkManifestSize(size);
  // An empty file has no last byte to ask for.
  return parseArchiveManifest(size === 0 ? new Uint8Array() : await folder.getRange(MANIFEST, 0, size - 1));
}

/** Manifests of damaged or older archives may lack what is only shown. */
function factsOf(manifest: ArchiveManifest, { folder, directory }: ImportFolder): ArchiveFacts {
  const { clinicId, exportedAt, counts, bytes, recovery }: Partial<ArchiveManifest> = manifest;
  return {
    jobId: manifest.jobId,
    clinicId: clinicId ?? "",
    exportedAt: exportedAt ?? "",
    rows: counts?.rows ?? 0,
    objects: counts?.objects ?? 0,
    totalBytes: bytes?.total ?? 0,
    folder,
    directory,
    recoverySealed: recovery?.sealedBy === "recovery-key",
  };
}

export function useArchiveImport() {
  const { progress, busy, transfer, actions } = useHeldTransfer<Import>();
  return {
    // After a cancel the card is back at its start.
    progress: progress.phase === "cancelled" ? IDLE_PROGRESS : progress,
    busy,
    archive: transfer?.archive ?? null,
    /** The staging area, which a restore names. */
    stageId: transfer?.stageId ?? null,
    /** `title` is that of the folder chooser. */
    start: (title: string) => actions.start(() => openImport(title, actions.stop)),
    pause: actions.pause,
    resume: actions.resume,
    cancel: actions.cancel,
    /** For one that is over. If the platform can't throw it away now, it does so before the next one, or after a day. */
    putAway: () => actions.cancel().then(actions.stop),
  };
}
