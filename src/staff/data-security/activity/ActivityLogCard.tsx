// The activity log: who changed what in the clinic, with an undo where one is possible.
import { type ReactNode, useRef, useState } from "react";
import { flushSync } from "react-dom";
import type { ActivityEntry, Seat } from "../../../data/records/administration.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import type { Marks } from "../../../kit/marks.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { ReadFailure } from "../../workspace/reads/ReadFailure.tsx";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { DataCard } from "../DataCard.tsx";
import { ActivityFilterBar } from "./ActivityFilterBar.tsx";
import styles from "./ActivityLogCard.module.css";
import { ActivityRow } from "./ActivityRow.tsx";
import { ACTIVITY_TEXTS } from "./activity-texts.ts";
import { UndoConfirmDialog } from "./UndoConfirmDialog.tsx";
import { undoEntry } from "./undo-entry.ts";
import { NO_FILTERS, useActivityLog } from "./use-activity-log.ts";

/**
 * Shown only while there are no names at all. If they were read once and a later reading fails,
 * the old names stay in use and this message doesn't appear.
 */
const COPY = {
  en: "Your colleagues’ names could not be loaded. The filter lacks them.",
  ar: "تعذّر تحميل أسماء الزملاء، لذلك لا تظهر في التصفية.",
};

/**
 * Owns the chosen filters and the entry that is asked about, while the pages of the log are kept
 * by useActivityLog, which is given the filters on each render.
 */
export function ActivityLogCard() {
  const { lang, isAr, db, showToast, showFailure, refreshSession } = useStaff();
  const texts = ACTIVITY_TEXTS[lang];
  const [filters, setFilters] = useState(NO_FILTERS);
  const log = useActivityLog(filters);
  const seats = useClinicRead("getSeats");
  // Until the seats are read, or if that fails, the roster is empty: the filter offers nobody, and
  // the rows keep the names that the log itself gives.
  const roster = seats.value?.roster ?? [];
  const names = new Map(roster.map((seat) => [seat.id, nameOf(seat, isAr)]));
  // The entry whose undo awaits an answer. The dialog is open exactly while this isn't null.
  const [asked, ask] = useState<ActivityEntry | null>(null);
  const { busy, run } = useOneWrite();
  const content = useRef<HTMLDivElement>(null);
  const lostFocus = useLostFocus(content);

  // Every outcome closes the dialog, but only "done" reads the log again. An outcome that is none
  // of the three words is an object whose reason says why the undo was refused.
  async function undo(entry: ActivityEntry): Promise<void> {
    const outcome = await undoEntry(db, entry.id);
    // The page scrolls back to where it was when the dialog closes, for which the list must still be there.
    flushSync(() => ask(null));
    if (outcome === "done") {
      showToast(texts.undoOk);
      // Starts the log over, so that the list shows the entry as undone together with the new
      // entry that the undo left.
      log.beginAnew();
      // Names may have changed back: those in the roster, and the clinic's and the person's own around the screen.
      void seats.reload();
      // Neither this nor the seats are awaited, so the undo counts as finished without them.
      void refreshSession();
    } else if (outcome === "unclear") showFailure(texts.undoUnclear);
    else if (outcome === "failed") showFailure(texts.undoUnavailable);
    else {
      // Widened to plain strings because the reason may be one that the texts don't know. It is
      // then shown as it came: "locked" gives "Could not undo: locked".
      const reasons: Record<string, string> = texts.undoReasons;
      showFailure(texts.undoNotOk(reasons[outcome.reason] ?? outcome.reason));
    }
  }

  const { status } = log;
  // Only the actor's name is replaced, in a copy. The row passes this copy on when an undo is
  // requested, so the dialog names the same person as the list.
  const entries = log.entries.map((entry) => ({ ...entry, actorName: actorOf(entry, roster, isAr) }));
  // Tells the two empty lists apart: nothing recorded yet, or nothing that matches the filters.
  const isFiltered = Object.values(filters).some(Boolean);
  // The status decides what stands below the filters, which remain usable in each state. A failed
  // second reading leaves it at "ready", so its message appears above the old list instead of
  // replacing it. Only "unavailable" offers to try again; "denied" doesn't.
  return (
    <DataCard title={texts.title} data-ds-card="activity" data-activity-card="" data-activity-status={status}>
      <div ref={content} tabIndex={-1} className={styles.content} {...lostFocus}>
        <p className={styles.soft}>{texts.lede}</p>
        <ActivityFilterBar filters={filters} onChange={setFilters} names={names} actions={log.actions} />
        {status === "ready" && <ReadFailure reads={[log.read]} mark="data-activity-old" />}
        {status === "ready" && !seats.value && (
          <ReadFailure reads={[seats]} mark="data-activity-names">
            {COPY[lang]}
          </ReadFailure>
        )}
        {status === "ready" && (
          <p className={styles.soft} role="status" data-activity-count="">
            {texts.resultCount(entries.length)}
            {log.hasMore && "+"}
          </p>
        )}
        {status === "loading" && (
          <Note role="status" data-activity-loading="">
            {texts.loading}
          </Note>
        )}
        {status === "unavailable" && (
          <Note role="alert" title={texts.unavailableTitle} data-activity-unavailable="">
            {texts.unavailableBody}
            <button type="button" data-btn="back" onClick={log.beginAnew} data-activity-retry="">
              {texts.retry}
            </button>
          </Note>
        )}
        {status === "denied" && (
          <Note role="alert" title={texts.deniedTitle} data-activity-denied="">
            {texts.deniedBody}
          </Note>
        )}
        {status === "ready" && entries.length === 0 && (
          <Note
            title={isFiltered ? undefined : texts.emptyTitle}
            data-activity-empty=""
            data-activity-empty-reason={isFiltered ? "filtered" : "none"}
          >
            {isFiltered ? texts.noneMatchFilters : texts.emptyBody}
          </Note>
        )}
        {status === "ready" && entries.length > 0 && (
          <ul className={styles.list} data-activity-list="">
            {entries.map((entry) => (
              <ActivityRow key={entry.id} entry={entry} names={names} onRequestUndo={ask} />
            ))}
          </ul>
        )}
        {status === "ready" && log.hasMore && (
          <button
            type="button"
            className={styles.more}
            data-btn="back"
            disabled={log.isLoadingMore}
            onClick={log.loadMore}
            data-activity-loadmore=""
          >
            {log.isLoadingMore ? texts.loading : texts.loadMore}
          </button>
        )}
        {asked && (
          <UndoConfirmDialog
            entry={asked}
            names={names}
            busy={busy}
            onConfirm={() => run(() => undo(asked))}
            onCancel={() => ask(null)}
          />
        )}
      </div>
    </DataCard>
  );
}

/**
 * Serves both the filter and the rows, so that a person has the same name in both.
 */
const nameOf = ({ fullName, fullNameAr }: Seat, isAr: boolean) => inLanguage(fullName, fullNameAr, isAr);

/** The log itself names people in English. That stays if two of them share the name: their Arabic ones may differ. */
function actorOf({ actorName }: ActivityEntry, roster: Seat[], isAr: boolean): string | null {
  // With two seats named Ali Hasan, others holds one and the log's name stays. With no match, seat
  // is undefined and the name stays as well.
  const [seat, ...others] = roster.filter(({ fullName }) => fullName === actorName);
  return seat && others.length === 0 ? nameOf(seat, isAr) : actorName;
}

/**
 * The role travels with the marks to the div. The title is picked out, so it becomes a visible
 * heading and not the tooltip that the HTML attribute would give.
 */
type NoteProps = Marks & { role?: "status" | "alert"; title?: string; children: ReactNode };

/** Stands in place of the list. */
const Note = ({ title, children, ...marks }: NoteProps) => (
  <div className={styles.note} {...marks}>
    {title && <strong>{title}</strong>}
    {children}
  </div>
);
