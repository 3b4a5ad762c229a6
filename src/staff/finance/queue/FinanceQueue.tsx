// The list of patients to bill, with its search. A row opens the patient.
import { useRef, useState } from "react";
import type { Patient } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import card from "../../../kit/card.module.css";
import { ListEnd } from "../../../kit/list-window/ListEnd.tsx";
import { useListWindow } from "../../../kit/list-window/use-list-window.ts";
import { restMovedRows } from "../../../kit/moved-rows.ts";
import { StaffRowStyle } from "../../../kit/staff-row/staff-row.tsx";
import { SearchField } from "../../staff-kit/patient-search/SearchField.tsx";
import { useSearchKeys } from "../../staff-kit/patient-search/use-search-keys.ts";
import { ListReadState } from "../../workspace/reads/ListReadState.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./FinanceQueue.module.css";
import { QueueRow } from "./QueueRow.tsx";
import { useFinanceQueue } from "./use-finance-queue.ts";

/**
 * The first text stands above the recent visits when they take the place of today's arrivals, the
 * second where the list is empty though the clinic has patients.
 */
const COPY = {
  en: {
    recent:
      "Nobody has arrived today — these are the most recent visits. Search by name to reach any patient.",
    nobodyRecent: "Nobody has come in the last 30 days. Search by name to reach any patient.",
  },
  ar: {
    recent: "لم يصل أحد اليوم — هؤلاء آخر من زار العيادة. ابحث بالاسم للوصول إلى أي مريض.",
    nobodyRecent: "لم يزر العيادة أحد خلال آخر 30 يوماً. ابحث عن أي مريض بالاسم.",
  },
};

type FinanceQueueProps = {
  openedId: Id | null;
  /** Must be a stable function, or every row renders again. */
  onOpen: (patient: Patient) => void;
  /** While the patient takes its place. The search and the rows stay as they are. */
  isHidden: boolean;
};

/**
 * The search text decides the rows, and the rows feed both the list and the search field's keys.
 * Hiding sets only the hidden attribute and unmounts nothing, so FinanceScreen can still find the
 * row to focus when the patient is closed.
 */
export function FinanceQueue({ openedId, onOpen, isHidden }: FinanceQueueProps) {
  const { t, lang, isAr } = useStaff();
  const field = useRef<HTMLInputElement>(null);
  const list = useRef<HTMLUListElement>(null);
  const [search, setSearch] = useState("");
  const queue = useFinanceQueue(search);
  const { rows, isLoading, verdict } = queue;
  // Limits how many rows are drawn. With a size of 50 and 120 rows, the first 50 are drawn and an
  // end mark follows, which asks for more when it comes near. The mark's key holds the size, so
  // each growth mounts a new one that can ask again.
  const rendered = useListWindow(search);
  // Spaces alone are no search, so an empty list then speaks of the clinic's patients and not of
  // missing results.
  const isSearch = search.trim() !== "";
  const nobody = queue.hasPatients ? COPY[lang].nobodyRecent : t.noPatients;
  // The keys work on all the rows found, not just on those drawn so far.
  const onKey = useSearchKeys({
    ...{ field, isLoading, onOpen },
    hits: rows.map(({ patient }) => patient),
    isCopy: queue.isCopy,
    // The list isn't rendered while there are no rows, and then the focus stays where it is.
    onEnterList: () => list.current?.querySelector("button")?.focus(),
  });
  return (
    <section
      ref={restMovedRows}
      className={`${card.card} ${styles.queue}`}
      data-fin-queue=""
      hidden={isHidden}
    >
      <SearchField
        {...{ field, onKey }}
        initial=""
        label={t.finSearchPh}
        mark="data-fin-search"
        onSearch={setSearch}
      />
      {queue.isRecent && (
        <p className={styles.note} data-fin-queue-recent="1">
          {COPY[lang].recent}
        </p>
      )}
      {rows.length > 0 && (
        <ul ref={list} className={styles.rows} data-fin-queue-rows="" aria-busy={isLoading}>
          <StaffRowStyle />
          {rows.slice(0, rendered.size).map((row) => (
            <QueueRow key={row.patient.id} {...row} isOpened={row.patient.id === openedId} onOpen={onOpen} />
          ))}
          {rows.length > rendered.size && (
            <li key={`end ${rendered.size}`}>
              <ListEnd onNear={rendered.grow} />
            </li>
          )}
        </ul>
      )}
      <span hidden data-fin-queue-empty={verdict.kind === "empty" && isSearch ? "no-match" : verdict.kind} />
      <ListReadState
        verdict={verdict}
        scope="finance-queue"
        isAr={isAr}
        loadingText={t.skLoading}
        emptyText={isSearch ? t.noResults : nobody}
        onRetry={queue.retry}
        compact
      />
    </section>
  );
}
