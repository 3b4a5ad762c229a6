// Moves an archive from a source to a destination, and can be paused, resumed and cancelled. It knows neither the network
// nor the desktop app: both are handed to it.
import type { ArchiveManifest } from "../../../data/records/administration.ts";
import { createStore } from "../../../kit/store.ts";
import { isAbort } from "./aborted.ts";
import { LostMember, type MoveOptions, messageOf, moveArchive, type Run } from "./move-archive.ts";
import { mayBeComplete } from "./resume-state.ts";
import { IDLE_PROGRESS, type TransferProgress } from "./transfer-parts.ts";

const DEFAULTS = { chunkBytes: 8 * 1024 * 1024, parallelism: 4, maxAttempts: 4, backoffMs: 250 };

type Listener = (progress: TransferProgress) => void;

export type TransferOptions = Omit<MoveOptions, keyof typeof DEFAULTS> &
  Partial<typeof DEFAULTS> & {
    /** The destination, as the person knows it. */
    directory?: string | null;
    onProgress?: Listener;
    /** Told whenever the destination begins to have only a part of the archive, or no longer does. */
    onUnfinished?: (isUnfinished: boolean) => void;
  };

export type TransferResult = Pick<
  TransferProgress,
  "phase" | "error" | "bytesDone" | "retries" | "refusals"
> & {
  ok: boolean;
  manifest: ArchiveManifest | null;
  /** The members that are complete, the manifest first. */
  members: string[];
};

export type ArchiveTransfer = ReturnType<typeof createArchiveTransfer>;

type Outcome = Pick<TransferProgress, "phase" | "error"> & { isSourceDamaged?: boolean };
type StartedRun = Run & { end: PromiseWithResolvers<Outcome> };

const CANCELLED: Outcome = { phase: "cancelled", error: null };

/** A cancelled run may hang in a call of the destination. After this time it counts as ended. */
const PATIENCE_MS = 2000;

export function createArchiveTransfer(transfer: TransferOptions) {
  const { directory = null, onProgress, onUnfinished, ...given } = transfer;
  const options = { ...DEFAULTS, ...given };
  for (const name of ["chunkBytes", "parallelism", "maxAttempts"] as const) {
    if (!Number.isSafeInteger(options[name]) || options[name] < 1) {
      throw new Error(`${name} can't be ${options[name]}`);
    }
  }
  const { sink } = options;
  const progress = createStore<TransferProgress>({ ...IDLE_PROGRESS, directory });
  const tell = (changes: Partial<TransferProgress>) => progress.write({ ...progress.read(), ...changes });
  const subscribe = (listener: Listener) => progress.subscribe(() => listener(progress.read()));
  if (onProgress) subscribe(onProgress);

  /** Whether the destination had the whole archive before the first run; null until that is known. */
  let wasComplete: boolean | null = null;
  let current: StartedRun | null = null;
  let cancelling: Promise<void> | null = null;

  async function run(): Promise<TransferResult> {
    if (current || cancelling) throw new Error("transfer already running");
    const thisRun: StartedRun = {
      abort: new AbortController(),
      end: Promise.withResolvers(),
      isCancelled: false,
      manifest: null,
      members: [],
      // The cancel itself tells how it went.
      tell(changes) {
        if (!thisRun.isCancelled) tell(changes);
      },
      foundComplete(isComplete) {
        wasComplete ??= isComplete;
      },
      tellComplete(isComplete) {
        if (!thisRun.isCancelled) onUnfinished?.(!isComplete);
      },
      count: (what, more) => thisRun.tell({ [what]: progress.read()[what] + more }),
    };
    current = thisRun;

    tell({
      ...{ phase: "planning", isKept: false, isNotCancelled: false, isSourceDamaged: false },
      ...{ error: null, bytesDone: 0, membersDone: 0 },
    });
    void attempt(thisRun).then(thisRun.end.resolve);
    const outcome = await thisRun.end.promise;
    current = null;
    thisRun.tell({ ...outcome, active: [], missing: null });
    const { manifest, members } = thisRun;
    const { bytesDone, retries, refusals } = progress.read();
    return { ...outcome, ok: outcome.phase === "done", manifest, members, bytesDone, retries, refusals };
  }

  async function attempt(run: Run): Promise<Outcome> {
    const failure = await moveArchive(options, run).then(
      () => null,
      (error: unknown) => error,
    );
    if (run.isCancelled) return CANCELLED;
    if (failure === null) return { phase: "done", error: null };
    if (run.abort.signal.aborted || isAbort(failure)) return { phase: "paused", error: null };
    return { phase: "error", error: messageOf(failure), isSourceDamaged: failure instanceof LostMember };
  }

  async function stopAndPurge(): Promise<void> {
    if (current) {
      const { abort, end } = current;
      current.isCancelled = true;
      abort.abort();
      setTimeout(() => end.resolve(CANCELLED), PATIENCE_MS);
      await end.promise;
    }
    try {
      wasComplete ??= mayBeComplete(await sink.readState(), options.jobId);
      if (!wasComplete) await sink.purge();
    } catch (error) {
      tell({ phase: "error", error: messageOf(error), isNotCancelled: true, active: [], missing: null });
      throw error;
    }
    onUnfinished?.(false);
    tell({
      ...{ phase: "cancelled", isKept: wasComplete, bytesDone: 0, membersDone: 0 },
      ...{ active: [], missing: null, error: null },
    });
  }

  return {
    get progress() {
      return progress.read();
    },
    subscribe,
    /** Moves what is missing. Every failure but that of a second run ends in a phase. */
    run,
    /** The destination keeps what it has. */
    pause: () => current?.abort.abort(),
    /** Throws away what was moved, and fails when that can't be done. What was complete before stays. */
    cancel(): Promise<void> {
      cancelling ??= stopAndPurge().finally(() => {
        cancelling = null;
      });
      return cancelling;
    },
  };
}
