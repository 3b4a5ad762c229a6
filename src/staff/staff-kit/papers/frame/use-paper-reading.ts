// How the reads of a paper are going, taken together. Nothing is printed before all of them are done.
import { useState } from "react";
import { isOfflineReadFailure } from "../../../../data/offline/reads/read-signals.ts";
import { forgetRunningReads } from "../../../../data/requests/shared-reads.ts";
import { withinTime } from "../../../../data/requests/within-time.ts";
import type { AnyRead } from "../../../workspace/reads/use-read.ts";
import { useIsOnline } from "../../../workspace/reads/use-sync-status.ts";

export type PaperReading = {
  isLoading: boolean;
  /** What the paper shows is all there and up to date, or as new as it can be without a network. */
  isDone: boolean;
  /** The read that has to be repeated before anything is printed. */
  failed: AnyRead | undefined;
  /** A read that this device's copy answered. */
  copied: AnyRead | undefined;
  retry: () => void;
  /** Shows what the clinic has now. When it doesn't answer in time, the paper stays as it is. */
  readAgain: () => Promise<void>;
};

/** Nobody waits longer at the printer. */
const PATIENCE_MS = 5000;

async function readAgain(reads: AnyRead[]): Promise<void> {
  // The clinic may have answered those before a colleague's change.
  forgetRunningReads();
  await withinTime(Promise.all(reads.map(({ reload }) => reload(true))), PATIENCE_MS).catch(() => {});
}

/** `others` are on the paper too, but it can be printed without them. */
export function usePaperReading(reads: AnyRead[], others: AnyRead[]): PaperReading {
  const isOnline = useIsOnline();
  // What was on the screen can be printed without a network too, but not when the clinic refuses to say what is new.
  const failed = reads.find(
    ({ value, failure }) => failure !== undefined && (value === undefined || !isOfflineReadFailure(failure)),
  );
  const copied = reads.find(({ signals }) => signals.servedFromCache);
  const isLoading = !failed && reads.some((read) => read.isLoading);
  const [wasFresh, setFresh] = useState(false);
  if (!wasFresh && !isLoading && !failed && !copied) setFresh(true);
  return {
    isLoading,
    // With a network, a copy is about to be replaced. One that shows later is as new as what somebody has seen.
    isDone: !isLoading && !failed && (wasFresh || !(copied && isOnline)),
    failed,
    copied,
    retry: () => {
      for (const read of reads) if (read.failure !== undefined || read === copied) read.retry();
    },
    readAgain: () => readAgain([...reads, ...others]),
  };
}
