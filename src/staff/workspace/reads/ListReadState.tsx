// Shown under or instead of a list that is not simply fresh. Says that the list is a copy, still loading, empty, or
// unknown.
import type { ReactNode } from "react";
import type { ListReadVerdict } from "../../../data/offline/reads/list-read.ts";
import { useLasting } from "../../../kit/use-lasting.ts";
import styles from "./ListReadState.module.css";
import { useIsOnline } from "./use-sync-status.ts";

const COPY = {
  ar: {
    offTitle: "تعذّر تحميل هذه القائمة دون اتصال",
    offBody: "لم تستجب الشبكة ولا توجد نسخة محفوظة على هذا الجهاز — القائمة غير معروفة، وليست فارغة.",
    errTitle: "تعذّر تحميل هذه القائمة",
    errBody: "ردّ الخادم برفض. القائمة غير معروفة، وليست فارغة.",
    retry: "أعد المحاولة",
    cached: "دون اتصال — تُعرض آخر نسخة محفوظة على هذا الجهاز.",
    cachedSlow: "الاتصال بطيء — تُعرض آخر نسخة محفوظة على هذا الجهاز، ويجري التحديث…",
    old: "تعذّر تحديث هذه القائمة، وقد تكون تغيّرت.",
  },
  en: {
    offTitle: "This list could not be loaded offline",
    offBody:
      "The network did not answer and this device has no cached copy — the list is unknown, not empty.",
    errTitle: "This list could not be loaded",
    errBody: "The server refused. The list is unknown, not empty.",
    retry: "Try again",
    cached: "Offline — showing the last copy saved on this device.",
    cachedSlow: "Slow connection — showing the last copy saved on this device, updating…",
    old: "This list could not be read again, and may have changed.",
  },
};

/** The fresh list usually comes sooner than this. Nothing is then said about the copy. */
export const SLOW_MS = 1_000;

type ListReadStateProps = {
  verdict: ListReadVerdict;
  /** Names the list in the data attributes. */
  scope: string;
  isAr: boolean;
  /** Without it there is no button. */
  onRetry?: () => void;
  /** Without it nothing is shown for an empty list. */
  emptyText?: ReactNode;
  /** Without it nothing is shown while loading. */
  loadingText?: string;
  /** For lists inside cards. */
  compact?: boolean;
};

export function ListReadState(props: ListReadStateProps) {
  const { verdict, scope, isAr, onRetry, emptyText, loadingText, compact } = props;
  const isOnline = useIsOnline();
  const isSlow = useLasting(verdict.cached, SLOW_MS);
  const t = COPY[isAr ? "ar" : "en"];
  const isCopy = verdict.cached && (isSlow || !isOnline);
  const whyOld = isCopy && !isOnline ? "offline" : verdict.isOld ? "failed" : isCopy ? "slow" : null;
  const mark = (state: string) => ({
    "data-list-read": `${scope}:${state}`,
    "data-list-read-kind": state,
    "data-compact": compact || undefined,
  });
  const retry = onRetry && (
    <button
      type="button"
      className={styles.retry}
      data-btn="back"
      data-list-read-retry={scope}
      onClick={() => onRetry()}
    >
      {t.retry}
    </button>
  );

  if (verdict.kind === "rows" || verdict.kind === "loading" || verdict.kind === "empty") {
    const text = { rows: undefined, loading: loadingText, empty: emptyText }[verdict.kind];
    return (
      <>
        {text && (
          <p className={styles.line} {...mark(verdict.kind)}>
            {text}
          </p>
        )}
        {whyOld && (
          <div role="status" className={styles.cached} data-list-read-cached-why={whyOld} {...mark("cached")}>
            <span>{{ offline: t.cached, failed: t.old, slow: t.cachedSlow }[whyOld]}</span>
            {retry}
          </div>
        )}
      </>
    );
  }
  const isOffline = verdict.kind === "offline";
  return (
    <div role="alert" className={styles.unknown} {...mark(verdict.kind)}>
      <strong>{isOffline ? t.offTitle : t.errTitle}</strong>
      <p>{isOffline ? t.offBody : t.errBody}</p>
      {retry}
    </div>
  );
}
