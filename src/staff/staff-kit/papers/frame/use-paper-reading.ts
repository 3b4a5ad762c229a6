// How the reads of a paper are going, taken together. Nothing is printed before all of them are done.
import { isOfflineReadFailure } from "../../../../data/offline/reads/read-signals.ts";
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
};

export function usePaperReading(reads: AnyRead[]): PaperReading {
  const isOnline = useIsOnline();
  // What was on the screen can be printed without a network too, but not when the clinic refuses to say what is new.
  const failed = reads.find(
    ({ value, failure }) => failure !== undefined && (value === undefined || !isOfflineReadFailure(failure)),
  );
  const copied = reads.find(({ signals }) => signals.servedFromCache);
  const isLoading = !failed && reads.some((read) => read.isLoading);
  return {
    isLoading,
    // With a network, a copy is about to be replaced.
    isDone: !isLoading && !failed && !(copied && isOnline),
    failed,
    copied,
    retry: () => {
      for (const read of reads) if (read.failure !== undefined || read === copied) read.retry();
    },
  };
}
