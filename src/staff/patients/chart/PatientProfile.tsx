// The chart of one patient: who they are, the summary, and three tabs of sections.
import { useEffect, useMemo, useState } from "react";
import { isPendingId } from "../../../data/offline/read-policy.ts";
import type { Id } from "../../../data/records/session.ts";
import { sectionInstances } from "../../../data/tables/section-instances.ts";
import { keepTypedPlace } from "../../../kit/keep-typed-place.ts";
import { restOnce, restPushedRows } from "../../../kit/moved-rows.ts";
import { ReadFailure } from "../../workspace/reads/ReadFailure.tsx";
import { useIsOnline } from "../../workspace/reads/use-sync-status.ts";
import { AllergyBanner } from "./advice/AllergyBanner.tsx";
import { ChartSkeleton } from "./ChartSkeleton.tsx";
import { CopyNotice } from "./CopyNotice.tsx";
import { ChartProvider, useChart } from "./chart-context.tsx";
import { areSettled, copiesIn } from "./chart-records.ts";
import { useHiddenSections } from "./examination/hidden-sections.ts";
import { FileUnavailable } from "./FileUnavailable.tsx";
import { ChartHead } from "./header/ChartHead.tsx";
import { useNameInFrame } from "./header/patient-name.ts";
import { ScrollTopButton } from "./header/ScrollTopButton.tsx";
import { usePlanCard } from "./header/use-plan-card.ts";
import { removeRetiredLayouts } from "./own-storage.ts";
import styles from "./PatientProfile.module.css";
import { FeaturedStrip } from "./pinned/FeaturedStrip.tsx";
import { usePinnedPlace } from "./pinned/pinned-place.ts";
import { usePinnedSections } from "./pinned/pinned-sections.ts";
import { SummaryCard } from "./plan/SummaryCard.tsx";
import { FIXED_SECTIONS, resolveSectionKey } from "./tabs/section-keys.ts";
import { TabbedSections } from "./tabs/TabbedSections.tsx";
import { scrollToPart, useChartTabs } from "./tabs/use-chart-tabs.ts";
import { useOpeningScroll } from "./use-opening-scroll.ts";

/**
 * The provider stands outermost because OpenProfile and what it draws take the patient from
 * useChart, so patientId is handed over only here.
 */
export const PatientProfile = ({ patientId }: { patientId: Id }) => (
  <ChartProvider patientId={patientId}>
    <Drawn />
  </ChartProvider>
);

/**
 * The clinic is asked first, and answers while a slow phone draws the chart. What else the chart reads is asked for when
 * this is drawn, because every further answer would begin the drawing anew.
 */
function Drawn() {
  const [isAsked, setAsked] = useState(false);
  // Effects run after the first commit, so the first pass draws nothing below the provider.
  // Setting the flag then mounts OpenProfile, whose hooks run for the first time in that second
  // pass.
  useEffect(() => setAsked(true), []);
  return isAsked && <OpenProfile />;
}

/**
 * All hooks stand above the two early returns, since React needs them in the same order on every
 * drawing. isAtOnce keeps the answer of the first drawing: a patient already there gives the
 * rising style, while one who comes later leaves it false for as long as this stays mounted.
 */
function OpenProfile() {
  const isOnline = useIsOnline();
  const { patientId, file, records } = useChart();
  const { patient, baseline, sectionLabels } = records;
  const hidden = useHiddenSections(patientId);
  const pinned = usePinnedSections();
  // The fallback for missing labels is made inside the callback. As a dependency, a new empty
  // array would differ on every drawing and undo the memo.
  const instances = useMemo(
    () =>
      sectionInstances({
        patient: patient.last,
        baseline: baseline.last,
        labels: sectionLabels.last ?? [],
        hidden: hidden.hidden,
      }),
    [patient.last, baseline.last, sectionLabels.last, hidden.hidden],
  );
  // The instances' keys come after the spread, so they replace whatever FIXED_SECTIONS holds under
  // exam. Instances keyed "a" and "b" give exam: ["a", "b"].
  const live = useMemo(() => ({ ...FIXED_SECTIONS, exam: instances.map(({ key }) => key) }), [instances]);
  // Until the records are settled the tabs get null instead of live, which may still be built from
  // incomplete records.
  const tabs = useChartTabs(patientId, areSettled(records) ? live : null);
  const plan = usePlanCard();
  const place = usePinnedPlace(pinned);
  useNameInFrame();
  useOpeningScroll();
  useEffect(removeRetiredLayouts, []);
  // What takes the place of the grey shapes doesn't move.
  const [isAtOnce] = useState(file.patient !== null);

  // Failure is asked about before the missing patient. The other way round, a failed first read
  // would leave the skeleton standing with no way to retry.
  if (file.failure) return <FileUnavailable failure={file.failure} retry={file.retry} />;
  if (!file.patient) return <ChartSkeleton />;

  // The summary lies outside the tabs, so it is scrolled to directly. Other keys are resolved
  // against the live sections first, and one that resolves to nothing leaves the chart as it is.
  function jumpTo(key: string): void {
    const section = resolveSectionKey(key, live);
    if (key === "summary") scrollToPart('[data-role="profile-summary"]');
    else if (section) tabs.reveal(section);
  }

  // Without a network the frame says it above every screen. There is nothing newer of a patient whom only this device knows.
  const copies = isOnline && !isPendingId(patientId) ? copiesIn(records) : [];
  // One failed read is enough to withhold the copy notice: with two copies of which one failed,
  // this is true and isCopy is false. ReadFailure gets the same list. Offline the list is empty,
  // so isCopy is false then too.
  const isRefused = copies.some(({ failure }) => failure !== undefined);
  // Built once and put in at most one of three spots, as place holds a single value. The "band"
  // spot lies outside the article, the other two within it.
  const strip = <FeaturedStrip place={place} sections={pinned} instances={instances} onJump={jumpTo} />;
  return (
    <>
      <article ref={restAtFirst} className={isAtOnce ? styles.rising : styles.chart} data-role="profile-root">
        <ReadFailure reads={copies} mark="data-chart" />
        <CopyNotice isCopy={copies.length > 0 && !isRefused} />
        <ChartHead plan={plan}>{place === "head" && strip}</ChartHead>
        {place === "below" && strip}
        <AllergyBanner />
        <div className={styles.summary} data-role="profile-summary" data-row="">
          <SummaryCard
            open
            hideToggle
            onToggleSection={() => {}}
            pinned={pinned.pinned.includes("summary")}
            onTogglePin={() => pinned.toggle("summary")}
            onAdd={plan.show}
          />
        </div>
        <TabbedSections instances={instances} live={live} tabs={tabs} hidden={hidden} pinned={pinned} />
      </article>
      <ScrollTopButton />
      {place === "band" && strip}
    </>
  );
}

/** Somebody may go on clicking where the patient's row was. */
function restAtFirst(chart: HTMLElement | null) {
  // Being declared outside the component, this ref keeps its identity, so React doesn't detach and
  // attach it again on every drawing. React runs the returned function when the article goes.
  restOnce(chart);
  const ends = [keepTypedPlace(chart), restPushedRows(chart)];
  return () => {
    // Either helper may have given back nothing to end, hence the optional call.
    for (const end of ends) end?.();
  };
}
