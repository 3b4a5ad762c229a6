// What the screen shows of the archives that are downloaded on this device, and what can be done with them.
import { useEffect, useRef } from "react";
import type { Id } from "../../../data/records/session.ts";
import { onReturn } from "../../../kit/on-return.ts";
import { useStore } from "../../../kit/store.ts";
import { useShellRouter } from "../../../shell/routes/router.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useKept } from "../../workspace/use-kept.ts";
import { IDLE_PROGRESS, type TransferProgress } from "../archive/transfer-parts.ts";
import { downloadsOf, type Lack } from "./archive-downloads.ts";

/** For an owner who has left the screen. */
const COPY = {
  en: {
    part: "The backup’s download stopped before it was complete.",
    key: "The backup is complete, but its recovery key could not be written into the folder.",
    show: "Show",
  },
  ar: {
    part: "توقف تنزيل النسخة الاحتياطية قبل أن تكتمل.",
    key: "اكتملت النسخة الاحتياطية، لكن تعذّر حفظ مفتاح الاستعادة في مجلدها.",
    show: "عرض",
  },
};

/** A download that can be shown. */
export type ShownDownload = {
  progress: TransferProgress;
  busy: boolean;
  pause: () => void;
  resume: () => Promise<void>;
  cancel: () => Promise<void>;
};

/**
 * `nextJobId`: the job that a start downloads; undefined until that is known. A transfer that can still go on isn't touched when it
 * changes.
 */
export function useArchiveDownload(nextJobId: Id | null | undefined) {
  const { session, lang, showFailure } = useStaff();
  const router = useShellRouter();
  const downloads = useKept(() => downloadsOf(session));
  const { progress, busy, transfer } = useStore(downloads.held);
  const unfinished = useStore(downloads.unfinished);
  const next = useRef(nextJobId);
  const tellAway = (lack: Lack) => {
    const show = { label: COPY[lang].show, run: () => router.push("/app/datasec"), waits: true };
    showFailure(COPY[lang][lack], show);
  };
  const latest = useRef(tellAway);
  latest.current = tellAway;

  useEffect(() => {
    // The outcome belongs to the job before. Whoever comes back to the screen still has to see it.
    if (next.current !== undefined && next.current !== nextJobId) downloads.forgetEnded();
    next.current = nextJobId;
  }, [downloads, nextJobId]);

  useEffect(() => {
    downloads.setTellAway(null);
    void downloads.look();
    const stopLooking = onReturn(() => void downloads.look());
    return () => {
      stopLooking();
      downloads.setTellAway((lack) => latest.current(lack));
      // One that was cancelled, or never began, is over with this visit.
      if (!downloads.held.read().transfer) downloads.forgetEnded();
    };
  }, [downloads]);

  const left = unfinished
    .filter(({ directory }) => directory !== transfer?.directory)
    .map((place): ShownDownload & { jobId: Id; isElsewhere: boolean } => ({
      jobId: place.jobId,
      isElsewhere: place.isElsewhere,
      progress: { ...IDLE_PROGRESS, phase: "error", directory: place.directory },
      busy,
      pause() {},
      resume: () => downloads.resumeLeft(place),
      cancel: () => downloads.cancelLeft(place),
    }));
  const isNextLeft = left.some(({ jobId }) => jobId === nextJobId);

  return {
    /** The job to which the progress belongs. */
    jobId: transfer?.jobId ?? (isNextLeft ? null : (nextJobId ?? null)),
    progress,
    busy,
    keyFile: transfer?.keyFile ?? null,
    /** The jobs whose archives are incomplete in a folder of this device, also those that are being downloaded. */
    unfinished: unfinished.map(({ jobId }) => jobId),
    /** Those that broke off, and those of other windows. */
    left,
    isNextLeft,
    /** `title` is that of the folder chooser. */
    async start(title: string) {
      if (nextJobId) await downloads.start(title, () => next.current ?? null);
    },
    pause: downloads.pause,
    resume: downloads.resume,
    cancel: downloads.cancel,
    writeKeyFile: downloads.writeKeyFile,
  };
}
