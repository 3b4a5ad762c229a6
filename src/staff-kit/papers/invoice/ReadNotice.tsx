// How the reads behind an invoice are going, as one, and what is said when it can't be printed because of them.
import { isOfflineReadFailure } from "../../../data/offline/reads/read-signals.ts";
import { ListReadState } from "../../../workspace/reads/ListReadState.tsx";
import { type AnyRead, verdictOf } from "../../../workspace/reads/use-read.ts";
import { useIsOnline } from "../../../workspace/reads/use-sync-status.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./ReadNotice.module.css";

const COPY = {
  en: "This invoice couldn’t be read completely, so it can’t be printed now. Check the connection and try again.",
  ar: "لم تكتمل قراءة هذه الفاتورة، لذلك لا يمكن طباعتها الآن. تحقّق من الاتصال وأعد المحاولة.",
};

export type Reading = ReturnType<typeof useReading>;

export function useReading(reads: AnyRead[]) {
  const isOnline = useIsOnline();
  const isMissing = ({ value }: AnyRead) => value === undefined;
  // Without a network, what is on the screen already can still be printed.
  const failed = reads.find(
    (read) => read.failure !== undefined && (isMissing(read) || !isOfflineReadFailure(read.failure)),
  );
  /** With a network, the device's copy is about to be replaced. */
  const copied = reads.find(({ signals }) => signals.servedFromCache);
  return {
    hasFailed: failed !== undefined,
    isDone: !failed && !reads.some(isMissing) && !(copied && isOnline),
    copied,
    retry: () => {
      for (const read of reads) if (read.failure !== undefined || read.signals.servedFromCache) read.retry();
    },
  };
}

/** Shows nothing while all goes well. */
export function ReadNotice({ reading }: { reading: Reading }) {
  const { t, lang, isAr } = useStaff();
  const { hasFailed, copied, retry } = reading;
  if (hasFailed) {
    return (
      <div className={styles.failed} role="alert">
        <p>{COPY[lang]}</p>
        <button type="button" data-btn="back" onClick={retry}>
          {t.invRetry}
        </button>
      </div>
    );
  }
  return copied ? (
    <ListReadState verdict={verdictOf(copied, 1)} scope="invoice" isAr={isAr} onRetry={retry} compact />
  ) : null;
}
