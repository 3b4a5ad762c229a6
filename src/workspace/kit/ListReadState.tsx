// What a list says of itself, under its rows or in their place: still loading, empty, unknown, or this device's copy.
import type { ListReadVerdict } from "../../data/offline/list-read.ts";
import styles from "./ListReadState.module.css";
import { useSyncStatus } from "./use-sync-status.ts";

/**
 * Both languages need the same keys, since the component picks one table and reads from it
 * blindly. The failure texts insist on "unknown, not empty", so that nobody takes a failed read
 * for an empty list.
 */
const TEXTS = {
  ar: {
    offTitle: "تعذّر تحميل هذه القائمة دون اتصال",
    offBody: "لم تستجب الشبكة ولا توجد نسخة محفوظة على هذا الجهاز — القائمة غير معروفة، وليست فارغة.",
    errTitle: "تعذّر تحميل هذه القائمة",
    errBody: "ردّ الخادم برفض. القائمة غير معروفة، وليست فارغة.",
    retry: "أعد المحاولة",
    cached: "دون اتصال — تُعرض آخر نسخة محفوظة على هذا الجهاز.",
    cachedSlow: "الاتصال بطيء — تُعرض آخر نسخة محفوظة على هذا الجهاز، ويجري التحديث…",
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
  },
};

type ListReadStateProps = {
  /**
   * Its `cached` flag outranks its `kind`.
   */
  verdict: ListReadVerdict;
  /**
   * Without it no button is drawn. Rows, loading and empty never offer one.
   */
  onRetry?: () => void;
  /** Without it an empty list says nothing here. */
  emptyText?: string;
  /**
   * Without it a loading list says nothing here.
   */
  loadingText?: string;
  isAr: boolean;
  /** Tighter, for lists inside cards. */
  compact?: boolean;
  /** The list's own word, by which tests and measurements find it. */
  scope: string;
};

export function ListReadState(props: ListReadStateProps) {
  const { verdict, onRetry, emptyText, loadingText, isAr, compact = false, scope } = props;
  // Matters only for a cached copy: whatever connectivity is not "offline" is told as slow.
  const why = useSyncStatus().connectivity === "offline" ? "offline" : "slow";
  const t = TEXTS[isAr ? "ar" : "en"];
  // A verdict of kind "rows" that is cached becomes "cached", so a scope "patients" is marked
  // `patients:cached`.
  const state = verdict.cached ? "cached" : verdict.kind;
  // `undefined` leaves `data-compact` out altogether; React would write `false` as the text
  // "false", which a selector for the bare attribute still matches.
  const marks = {
    className: styles.state,
    "data-compact": compact || undefined,
    "data-list-read": `${scope}:${state}`,
    "data-list-read-kind": state,
  };
  // The arrow keeps the click event from reaching `onRetry`.
  const retry = onRetry && (
    <button type="button" data-btn="back" data-list-read-retry={scope} onClick={() => onRetry()}>
      {t.retry}
    </button>
  );

  // Rows are still on show, so this is a polite status; the failures below interrupt as an alert.
  if (state === "cached") {
    return (
      <div role="status" {...marks} data-list-read-cached-why={why}>
        <p>{why === "offline" ? t.cached : t.cachedSlow}</p>
        {retry}
      </div>
    );
  }
  if (state === "offline" || state === "error") {
    return (
      <div role="alert" {...marks}>
        <p className={styles.title}>{state === "offline" ? t.offTitle : t.errTitle}</p>
        <p>{state === "offline" ? t.offBody : t.errBody}</p>
        {retry}
      </div>
    );
  }
  // Only rows, loading and empty get this far. Rows speak for themselves, so they have no text and
  // nothing is drawn.
  const text = { rows: undefined, loading: loadingText, empty: emptyText }[state];
  return text ? <p {...marks}>{text}</p> : null;
}
