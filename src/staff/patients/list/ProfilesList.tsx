// The list in which staff find a patient and open the file. When they come back, the list is as they left it.

import { useCallback, useRef, useState } from "react";
import { useListRead } from "../../../data/offline/reads/list-read.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useListWindow } from "../../../kit/list-window/use-list-window.ts";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { FROM_LIST, useShellRouter } from "../../../shell/routes/router.ts";
import { SearchField } from "../../staff-kit/patient-search/SearchField.tsx";
import { useSearchKeys } from "../../staff-kit/patient-search/use-search-keys.ts";
import { ScreenHead } from "../../staff-kit/ScreenHead.tsx";
import { ListReadState } from "../../workspace/reads/ListReadState.tsx";
import { ReadFailure } from "../../workspace/reads/ReadFailure.tsx";
import { useIsOnline } from "../../workspace/reads/use-sync-status.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useKept } from "../../workspace/use-kept.ts";
import { beginTyping } from "../begin-typing.ts";
import { usePatientFilters } from "../filters/use-patient-filters.ts";
import { type PatientListSnapshot, putPatientsList, putPreview, takePatientsList } from "../list-cache.ts";
import { profileScrollTop } from "../profile-scroll.ts";
import { FilterBar } from "./FilterBar.tsx";
import {
  dateFilterRange,
  effectiveChoices,
  type ListChoices,
  NO_CHOICES,
  offeredSections,
  restoredChoices,
  selectionOf,
} from "./filter-choices.ts";
import { NewcomerBooking } from "./NewcomerBooking.tsx";
import { PatientRows } from "./PatientRows.tsx";
import styles from "./ProfilesList.module.css";
import { SectionRow } from "./SectionRow.tsx";
import { rowOf, useOpeningPlace } from "./use-opening-place.ts";
import { type Question, usePatientRows } from "./use-patient-rows.ts";

const COPY = {
  en: { more: "Loading more patients…", notAll: "The other patients could not be loaded" },
  ar: { more: "جارٍ تحميل بقية المرضى…", notAll: "تعذّر تحميل بقية المرضى" },
};

/**
 * Typed text and filter choices become a question, usePatientRows answers it with rows, and the
 * sex choice then narrows those rows on the device. Opening a patient stores the whole state as a
 * snapshot, and the next visit starts from it through left. Without one, each piece of state falls
 * back to its empty start.
 */
export function ProfilesList() {
  const { t, lang, isAr, db } = useStaff();
  const copy = COPY[lang];
  const router = useShellRouter();
  const { isPhone } = usePhoneTier();
  const left = useKept(takePatientsList);
  const pf = usePatientFilters();
  // Held in state so that the object keeps its identity over renders. choices starts as this very
  // object, and the check for an untouched list compares the two by reference.
  const [restored] = useState(() => (left ? restoredChoices(left) : NO_CHOICES));
  const [choices, setChoices] = useState(restored);
  const [search, setSearch] = useState(left?.search ?? "");
  const field = useRef<HTMLInputElement>(null);

  const sections = offeredSections(pf, isAr, t.sectionGeneral);
  // choices is what staff picked, effective is what still holds against the loaded filters and
  // sections. The question and the section row use effective, while the date range comes straight
  // from choices.
  const effective = effectiveChoices(choices, pf, sections);
  const selection = selectionOf(effective, dateFilterRange(choices.granularity, choices.dateValue));
  // Without a selection the question has one element, so a search for "ali" asks ["ali"]. The sex
  // choice isn't part of it, so changing sex alone asks nothing new.
  const question: Question = selection ? [search, selection] : [search];
  // Until the sections have loaded, a read would ignore the chosen one and replace the list with all patients.
  const isAsLeft = choices === restored && search === left?.search;
  // Any choice or a different search ends the wait, and so does a failed load of the filters,
  // because only the status "loading" holds the read back.
  const isWaiting = isAsLeft && restored.sectionKey !== null && pf.status === "loading";
  // A null question holds the read back. The second argument hands over the saved rows with the
  // question they answered, which the snapshot took from read.answered.
  const read = usePatientRows(
    isWaiting ? null : question,
    left && { question: left.rowsKey, value: left.rows },
  );
  // A string, so equal choices compare as equal although the objects differ. It holds choices
  // whole, so a change of sex alters it even though the question stays the same.
  const chosen = JSON.stringify([search, choices, read.isLoading]);
  const rendered = useListWindow(chosen, left?.windowSize);

  const { sex } = choices;
  // With 50 rows read and 20 matching the sex, shown has 20. PatientRows still gets all 50 as
  // known, and the snapshot stores all 50 too.
  const shown = sex ? read.rows.filter((patient) => patient.sex === sex) : read.rows;
  const isListed = shown.length > 0;
  // Somebody may be among those who aren't here yet. So "no results" waits for them, and for the answer to a corrected search.
  const isKnown = isListed || read.isWhole;
  // A failure takes over the verdict only when the answer is unknown, or when nothing is listed
  // and more rows could still come. If 30 rows are listed and the rest fail, the rows stay and the
  // line below them tells of it.
  const failure = read.isUnknown || !isKnown ? read.failure : undefined;
  const loaded = isKnown || failure !== undefined;
  const verdict = useListRead({ loaded, failure, count: shown.length, signals: read.signals });

  // Here the list is complete but a later read failed, so the notice goes above the rows instead
  // of replacing them.
  const isOld = isListed && read.isWhole && read.failure !== undefined;

  useOpeningPlace(left, field, isListed);

  // The spread makes a new object on every call, so even picking the same value again means
  // choices is no longer restored.
  const change = (next: Partial<ListChoices>) => setChoices((last) => ({ ...last, ...next }));

  // A function and not an object, because the width, the scroll position and the text in the field
  // must be read at the moment of opening. The field may already hold letters that search doesn't
  // have yet.
  const snapshot = (openedId: string): PatientListSnapshot => ({
    ...{ openedId, width: innerWidth },
    rows: read.rows,
    rowsKey: read.answered,
    search: field.current?.value ?? search,
    sexFilter: sex,
    activeFilterId: effective.filterId,
    // Until the sections have loaded, nobody knows whether the chosen one still exists.
    activeSectionKey: pf.status === "ready" ? (effective.section?.key ?? null) : choices.sectionKey,
    dateGranularity: choices.granularity,
    dateValue: choices.dateValue,
    windowSize: rendered.size,
    scrollTop: profileScrollTop(),
  });
  const latest = useRef(snapshot);
  // open is memoized and would otherwise keep the snapshot of an early render, with its old rows
  // and choices. Reassigning the ref on each render gives it the current one.
  latest.current = snapshot;
  const open = useCallback(
    (patient: Patient) => {
      putPreview(patient);
      // Must run before the route changes, while the field and the scroll position still belong to
      // this list.
      putPatientsList(latest.current(patient.id));
      // The chart joins these reads. They are sent first, because drawing the chart keeps a phone busy for a while.
      for (const read of [db.getPatient, db.getBaseline]) read(patient.id).catch(() => {});
      // The timeout moves the navigation to a later task, after the reads above have been started.
      setTimeout(() => router.push(`/app/profiles/${patient.id}`, FROM_LIST));
    },
    [router, db],
  );

  const isOnline = useIsOnline();
  // The keys act on shown, the rows left after the sex filter. Hits count as a copy when they come
  // from the cache while online, or while the list is incomplete.
  const onKey = useSearchKeys({
    ...{ field, hits: shown, isLoading: read.isLoading, onOpen: open },
    isCopy: (read.signals.servedFromCache && isOnline) || !read.isWhole,
    onEnterList: ({ id }) => rowOf(id)?.focus(),
  });

  return (
    <div className={styles.screen}>
      <ScreenHead lede={!isPhone && t.profilesLede} />
      <div className={styles.search}>
        <SearchField
          field={field}
          initial={search}
          label={t.searchPatients}
          mark="data-profiles-search"
          onSearch={setSearch}
          onKey={onKey}
        />
        <button
          type="button"
          className={styles.add}
          data-btn="solid"
          data-profiles-add=""
          aria-label={t.addPatient}
          onClick={() => router.push("/app/add")}
        >
          <Icon name="newPatient" />
          {!isPhone && t.addPatient}
        </button>
      </div>
      <FilterBar
        {...{ choices, pf, sections, effective }}
        onChange={change}
        onManaged={() => (effective.filterId || effective.section) && read.reload()}
        isWithoutDates={read.isWithoutDates}
      />
      {effective.section && (
        <SectionRow
          key={effective.section.key}
          section={effective.section}
          choices={choices}
          onChange={change}
        />
      )}
      {isOld && (
        <ListReadState
          verdict={{ kind: "rows", cached: false, isOld }}
          scope="profiles-news"
          isAr={isAr}
          onRetry={read.retry}
          compact
        />
      )}
      {isListed && (
        <PatientRows
          patients={shown}
          known={read.rows}
          windowSize={rendered.size}
          onNearEnd={rendered.grow}
          onOpen={open}
          isBehind={read.isLoading}
          chosen={chosen}
          isPushed={isOld}
          openedId={left?.openedId}
          onLeave={() => {
            // Selecting the text lets the next typed letter replace the old search.
            field.current?.focus();
            field.current?.select();
          }}
        />
      )}
      {isListed && !read.isLoading && !read.isWhole && rendered.size >= shown.length && (
        <>
          {read.failure === undefined && <p className={styles.more}>{copy.more}</p>}
          <ReadFailure reads={[read]} mark="data-profiles-more">
            {copy.notAll}
          </ReadFailure>
        </>
      )}
      <p role="status" className={styles.heard}>
        {isListed && read.isWhole && t.invPatientsWord(shown.length)}
      </p>
      <span hidden data-profiles-empty={isListed ? "rows" : verdict.kind} />
      <ListReadState
        verdict={verdict}
        scope="profiles-list"
        isAr={isAr}
        loadingText={t.skLoading}
        emptyText={search.trim() || selection || sex ? t.noResults : t.noPatients}
        onRetry={() => {
          read.retry();
          beginTyping(field.current); // the pressed button is gone
        }}
      />
      {/* Without a network too: then the device doesn't know whether there is a file, but it has the bookings. */}
      {loaded && !isListed && search.trim() && <NewcomerBooking search={search} />}
    </div>
  );
}
