// Whether the server answers, how many writes wait, and which of them need a decision.
import { useEffect, useState } from "react";
import type { AttentionEntry, AttentionReason } from "../../data/offline/queued-write.ts";
import type { SyncSnapshot } from "../../data/offline/sync-status.ts";
import { dismissAttention, listAttention, retryAttention } from "../../data/offline/writes/write-queue.ts";
import { fmtTime } from "../../data/tables/dates.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { useSyncStatus } from "../../staff/workspace/reads/use-sync-status.ts";
import { refusalOf, WHY_REFUSED } from "../../staff/workspace/why-refused.ts";
import { useWrite } from "./Form.tsx";
import { useRecordsPage } from "./page-context.ts";
import styles from "./records.module.css";

/**
 * The check demands a text for each attention reason, since a row falls back to the text of its
 * reason when the refusal isn't a known one.
 */
const COPY = {
  en: {
    online: "Connected",
    offline: "No connection",
    disputed: "Network up, server unreachable",
    syncing: "sending now",
    waiting: (count: number) => `${count} waiting to be sent`,
    timeout: "This device’s storage did not answer in time — offline work is off for now; it will retry",
    refusedStore: "This browser is blocking local storage — offline work is not possible here",
    attention: "These need you",
    refused: "The server refused it",
    exhausted: "Given up after repeated attempts",
    stuck: "No answer for a long time. It is saved here and still being tried.",
    retry: "Try again",
    dismiss: "Dismiss",
    confirm: "Discard for good?",
  },
  ar: {
    online: "متصل",
    offline: "لا يوجد اتصال",
    disputed: "الشبكة موجودة لكن الخادم لا يستجيب",
    syncing: "جارٍ الإرسال",
    waiting: (count: number) => `بانتظار الإرسال: ${count}`,
    timeout: "لم يستجب مخزن هذا الجهاز في الوقت المحدد — العمل دون اتصال متوقف مؤقتاً، وستُعاد المحاولة",
    refusedStore: "هذا المتصفح يمنع التخزين المحلي — لا يمكن العمل دون اتصال هنا",
    attention: "تحتاج انتباهك",
    refused: "رفضها الخادم",
    exhausted: "تعذّر الإرسال بعد محاولات متكررة",
    stuck: "لا رد منذ وقت طويل. محفوظة هنا وما زالت المحاولة جارية.",
    retry: "إعادة المحاولة",
    dismiss: "تجاهل",
    confirm: "تأكيد الحذف؟",
  },
} satisfies Record<string, Record<AttentionReason, string> & Record<string, unknown>>;

/**
 * Puts the connection, the size of the queue and the entries that need a decision in one place.
 * The status comes from a snapshot, while the entries themselves are read separately.
 */
export function SyncPanel() {
  const { lang } = useRecordsPage();
  const sync = useSyncStatus();
  const entries = useAttention(sync);
  const t = COPY[lang];
  // A dispute comes before the connectivity, because the network can be up while the server
  // doesn't answer. The data attribute below still carries the plain connectivity.
  const state = sync.disputed ? "disputed" : sync.connectivity;
  // Parts that don't apply are false and are filtered out before joining. Connected with 3 queued
  // writes while sending gives "Connected · 3 waiting to be sent · sending now"; with an empty
  // queue and nothing being sent, only "Connected" is left.
  const parts = [t[state], sync.queued > 0 && t.waiting(sync.queued), sync.syncing && t.syncing];
  // A blocked store is told apart by its cause: a timeout is described as passing, and any other
  // cause as a browser that refuses storage.
  return (
    <section className={styles.panel} aria-label={t[state]}>
      <p role="status" className={styles.sync} data-connectivity={sync.connectivity}>
        {parts.filter(Boolean).join(" · ")}
      </p>
      {sync.storeBlocked && (
        <p role="alert" className={styles.failure}>
          {sync.storeBlocked === "timeout" ? t.timeout : t.refusedStore}
        </p>
      )}
      {entries.length > 0 && (
        <div className={styles.card}>
          <h2>{t.attention}</h2>
          <ul className={styles.list}>
            {entries.map((entry) => (
              <Attention key={entry.id} entry={entry} />
            ))}
          </ul>
        </div>
      )}
    </section>
  );
}

/**
 * Lists the entries again when their count changes, and also when the page's round does. The round
 * is needed because a retry or a dismissal ends in readAgain, and the entries may differ although
 * their count is the same.
 */
function useAttention({ attention }: SyncSnapshot): AttentionEntry[] {
  const { round } = useRecordsPage();
  const [entries, setEntries] = useState<AttentionEntry[]>([]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list is another one when its count changes
  useEffect(() => {
    // An answer may arrive after a newer listing has begun or the panel is gone. The cleanup
    // clears this flag, so that a late list can't overwrite a newer one.
    let isWanted = true;
    void listAttention().then((list) => isWanted && setEntries(list));
    return () => {
      isWanted = false;
    };
  }, [attention, round]);
  return entries;
}

/**
 * One write that needs a decision. A stuck one is still being tried, so it has no retry button and
 * is dismissed with one click; the others take two, as dismissing them loses the write.
 */
function Attention({ entry }: { entry: AttentionEntry }) {
  const { lang, zone } = useRecordsPage();
  // Retrying and dismissing share one busy flag, so neither can be started from this row while the
  // other is running.
  const { write, isBusy } = useWrite();
  // The first click on dismiss only sets this and changes the label to the question; the second
  // one dismisses. The state belongs to the row, so arming one entry leaves the others alone.
  const [isArmed, setIsArmed] = useState(false);
  const { id, reason, message } = entry;
  const t = COPY[lang];
  // Only the message is kept with the entry, so it is wrapped in an Error again for refusalOf,
  // which also gets the operation. When this finds a known refusal its explanation is shown,
  // otherwise the text for the reason. The raw message is printed below in both cases.
  const why = refusalOf(entry.write.op, new Error(message));
  // A dismissed write is lost for good, except a stuck one, which is still being tried.
  const mustConfirm = reason !== "stuck" && !isArmed;
  return (
    <li>
      <p {...AUTO_DIR}>
        <b>{entry.write.label}</b>
      </p>
      <p>
        {fmtTime(lang, entry.write.createdAt, zone)} · {why ? WHY_REFUSED[lang][why] : t[reason]}
      </p>
      <p className={styles.quiet} dir="ltr">
        {message}
      </p>
      <div className={styles.row}>
        {reason !== "stuck" && (
          <button
            type="button"
            data-btn="solid"
            disabled={isBusy}
            onClick={() => write(() => retryAttention(id))}
          >
            {t.retry}
          </button>
        )}
        <button
          type="button"
          data-btn="danger"
          disabled={isBusy}
          onClick={() => (mustConfirm ? setIsArmed(true) : write(() => dismissAttention(id)))}
        >
          {isArmed ? t.confirm : t.dismiss}
        </button>
      </div>
    </li>
  );
}
