// The archives that are downloaded on this device. A download goes on whichever screen is open, until its person signs out. One
// that broke off is known as such until it is complete or cancelled, also after the app was closed.
import { deviceStorage } from "../../../data/device-storage.ts";
import { watchLosses } from "../../../data/page-losses.ts";
import { recall, remember, untilForgotten } from "../../../data/page-memory.ts";
import type { Id, StaffSession } from "../../../data/records/session.ts";
import { onAuthLoss } from "../../../data/requests/auth-lost.ts";
import { signedInPerson } from "../../../data/requests/held-session.ts";
import { createStore } from "../../../kit/store.ts";
import { pickDirectory } from "../../../shell/bridges/desktop-shell.ts";
import { type ArchiveTransfer, createArchiveTransfer } from "../archive/archive-transfer.ts";
import { isMoving } from "../archive/transfer-parts.ts";
import { forgetKey, wantedKeyFile, wantKeyFile } from "../export/received-keys.ts";
import {
  createFolderSink,
  type DownloadFolder,
  isUsedElsewhere,
  openDownloadFolder,
  untilGivenBack,
  writeBackupKeyFile,
} from "./download-folder.ts";
import { createExportSource } from "./export-source.ts";
import { createHolder } from "./held-transfer.ts";
import { forgetUnfinished, noteUnfinished, readUnfinished, type Unfinished } from "./unfinished-downloads.ts";

type Download = {
  jobId: Id;
  directory: string;
  engine: ArchiveTransfer;
  /** Notes that the archive is whole, and writes the recovery key into its folder, if the owner wants that. */
  finish(): Promise<void>;
  keyFile: "written" | "refused" | null;
};

/** What a download lacks in the end: a part of the archive, or the recovery key that was wanted beside it. */
export type Lack = "part" | "key";

/** `isElsewhere`: another window of the app has the folder. */
type Known = Unfinished & { isElsewhere: boolean };

const KEY = "archive-downloads";
/** Names the last archive that was downloaded whole on this device. */
const WHOLE = "tvr_archive_whole";

export const isLastWhole = (jobId: Id): boolean => deviceStorage.read(WHOLE) === jobId;

type ArchiveDownloads = ReturnType<typeof createDownloads>;

/** Those of whoever is signed in, for `useKept`. */
export function downloadsOf({ clinic, clinician }: StaffSession): ArchiveDownloads {
  const kept = recall<ArchiveDownloads>(KEY, Number.POSITIVE_INFINITY);
  if (kept) return kept;
  const downloads = createDownloads([clinic.id, clinician.id, signedInPerson()].join(" "));
  remember(KEY, downloads);
  return downloads;
}

function createDownloads(owner: string) {
  const holder = createHolder<Download>();
  holder.enter();
  const unfinished = createStore<readonly Known[]>([]);
  let lastLook = Promise.resolve();
  /** Folders that another window has to give back. */
  const awaited = new Set<string>();
  let tellAway: ((lack: Lack) => void) | null = null;

  const ends = [
    watchLosses(() => (isMoving(holder.held.read().progress) ? { what: "backup" } : null)),
    // A request that has lost the session never settles.
    onAuthLoss(() => holder.pause()),
  ];
  untilForgotten().addEventListener("abort", () => ends.forEach((end) => void end()), { once: true });

  /** Reads anew what is unfinished, after `change`. One after another, so that nothing older replaces what was read last. */
  function look(change = async () => {}): Promise<void> {
    lastLook = lastLook.then(async () => {
      await change().catch(() => {});
      const noted = await readUnfinished(owner).catch(() => null);
      // While that is unknown, no incomplete archive may begin to look complete.
      if (!noted) return;
      const known = noted.map(async (one) => ({ ...one, isElsewhere: await isUsedElsewhere(one.directory) }));
      unfinished.write(await Promise.all(known));
      for (const { isElsewhere, directory } of unfinished.read()) {
        if (!isElsewhere || awaited.has(directory)) continue;
        awaited.add(directory);
        void untilGivenBack(directory).then(() => {
          awaited.delete(directory);
          return look();
        });
      }
    });
    return lastLook;
  }

  function createDownload(place: Unfinished, openSession: () => Promise<string>): Download {
    const { jobId, directory } = place;
    const engine = createArchiveTransfer({
      jobId,
      fetcher: createExportSource(jobId),
      sink: createFolderSink(openSession),
      directory,
      onUnfinished: (isUnfinished) =>
        void look(() => (isUnfinished ? noteUnfinished(owner, place) : forgetUnfinished(owner, directory))),
    });
    const tellOfKey = (keyFile: Download["keyFile"]) => {
      const { transfer, ...held } = holder.held.read();
      if (transfer?.engine === engine) holder.held.write({ ...held, transfer: { ...transfer, keyFile } });
    };
    return {
      ...{ jobId, directory },
      engine,
      keyFile: null,
      async finish() {
        deviceStorage.write(WHOLE, jobId);
        const file = wantedKeyFile(jobId);
        if (file === undefined) return;
        try {
          if (file === null) throw new Error("the key is gone with the page that had it");
          await writeBackupKeyFile(openSession, file);
          forgetKey(jobId);
          tellOfKey("written");
        } catch {
          wantKeyFile(jobId, undefined);
          tellOfKey("refused");
        }
      },
    };
  }

  /** Whoever works on another screen believes that all will be there. */
  async function untilEnd(run: Promise<void>): Promise<void> {
    await run;
    const { progress, transfer } = holder.held.read();
    if (progress.phase === "error") tellAway?.("part");
    else if (transfer?.keyFile === "refused") tellAway?.("key");
  }

  /** Asks for a folder, under this title. Meanwhile somebody may request a newer archive elsewhere, and keep its key. */
  async function open(title: string, presentJob: () => Id | null): Promise<Download | null> {
    const destDir = await pickDirectory(title);
    const jobId = presentJob();
    if (destDir === null || jobId === null) return null;
    const { session, directory } = await openDownloadFolder(destDir, jobId);
    return createDownload({ jobId, destDir, directory }, async () => session);
  }

  return {
    held: holder.held,
    unfinished,
    look,
    /** Null while the owner is on the screen, which says everything itself. */
    setTellAway(next: typeof tellAway): void {
      tellAway = next;
    },
    start: (title: string, presentJob: () => Id | null) =>
      untilEnd(holder.start(() => open(title, presentJob))),
    pause: holder.pause,
    resume: () => untilEnd(holder.resume()),
    cancel: holder.cancel,
    forgetEnded: holder.forgetEnded,
    /** For an owner who wants the key in the folder only after the end. */
    writeKeyFile: holder.finish,

    /** Goes on with one that broke off. */
    resumeLeft: (place: Unfinished) =>
      untilEnd(holder.start(async () => createDownload(place, reopen(place)))),

    async cancelLeft(place: Unfinished): Promise<void> {
      if (holder.held.read().busy || (await isUsedElsewhere(place.directory))) return;
      const openSession = reopen(place);
      const isThere = await openSession().then(
        () => true,
        () => false,
      );
      // Its disk is gone, and with it all that could be thrown away.
      if (!isThere) return look(() => forgetUnfinished(owner, place.directory));
      const last = holder.held.read();
      await holder.take(createDownload(place, openSession));
      await holder.cancel();
      // Where the whole archive lies is still worth knowing.
      const isCancelled = holder.held.read().progress.phase === "cancelled";
      if (isCancelled && last.progress.phase === "done") holder.held.write(last);
    },
  };
}

/** The folder is opened once it's needed: perhaps its disk has to be plugged in first. */
function reopen({ destDir, jobId }: Unfinished): () => Promise<string> {
  let folder: Promise<DownloadFolder> | null = null;
  return async () => {
    folder ??= openDownloadFolder(destDir, jobId);
    try {
      return (await folder).session;
    } catch (error) {
      folder = null;
      throw error;
    }
  };
}
