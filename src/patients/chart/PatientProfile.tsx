// The chart of one patient: who they are, the summary, and three tabs of sections.
import { useMemo } from "react";
import type { Id } from "../../data/records/session.ts";
import { AllergyBanner } from "./advice/AllergyBanner.tsx";
import { ChartProvider, useChart } from "./chart-context.tsx";
import { useHiddenSections } from "./examination/hidden-sections.ts";
import { sectionInstances } from "./examination/section-instances.ts";
import { FileUnavailable } from "./FileUnavailable.tsx";
import { ChartHead, ChartHeadSkeleton } from "./header/ChartHead.tsx";
import styles from "./PatientProfile.module.css";
import { usePinnedSections } from "./pinned/pinned-sections.ts";
import { SummaryCard } from "./plan/SummaryCard.tsx";
import { FIXED_SECTIONS } from "./tabs/section-keys.ts";
import { useChartTabs } from "./tabs/use-chart-tabs.ts";
import { Workspace } from "./tabs/Workspace.tsx";
import { useOpeningScroll } from "./use-opening-scroll.ts";

/**
 * Two components are needed, because useChart can't read a context from a provider that the same
 * component renders.
 */
export const PatientProfile = ({ patientId }: { patientId: Id }) => (
  <ChartProvider patientId={patientId}>
    <OpenProfile />
  </ChartProvider>
);

function OpenProfile() {
  const { patientId, file, records } = useChart();
  const { patient, baseline, sectionLabels } = records;
  const hidden = useHiddenSections(patientId);
  const pinned = usePinnedSections();
  // Worked out from whatever has arrived so far, with no labels standing for labels not yet read.
  // The memo keeps the same list between renders, on which the memo of the live sections depends.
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
  // Compares with undefined, so a null answer also counts as known. With patient and baseline
  // there but the labels still missing, instances are already computed, yet the tabs get null
  // instead of section keys that may be incomplete.
  const isKnown =
    patient.last !== undefined && baseline.last !== undefined && sectionLabels.last !== undefined;
  // Adds the keys of the current examination sections to the fixed ones. It must follow the
  // instances whenever they change, for example when a section is hidden.
  const live = useMemo(() => ({ ...FIXED_SECTIONS, exam: instances.map(({ key }) => key) }), [instances]);
  const tabs = useChartTabs(patientId, isKnown ? live : null);
  useOpeningScroll();

  // Stands after the hooks, since React needs the same hooks in the same order on every render. A
  // failure takes the place of the whole chart, while a patient who is merely missing so far only
  // turns the head into a skeleton.
  if (file.failure) return <FileUnavailable failure={file.failure} retry={file.retry} />;
  return (
    <article className={styles.chart} data-role="profile-root">
      {file.patient ? <ChartHead patient={file.patient} /> : <ChartHeadSkeleton />}
      <AllergyBanner />
      <div className={styles.summary} data-role="profile-summary">
        <SummaryCard
          open
          hideToggle
          onToggleSection={() => {}}
          pinned={pinned.pinned.includes("summary")}
          onTogglePin={() => pinned.toggle("summary")}
          onAdd={() => {}}
        />
      </div>
      <Workspace instances={instances} live={live} tabs={tabs} hidden={hidden} pinned={pinned} />
    </article>
  );
}
