// The chart's tabs, and the sections of the one that is shown.

import { useRef } from "react";
import type { SectionInstance } from "../../../../data/tables/section-instances.ts";
import { useLostFocus } from "../../../../kit/use-lost-focus.ts";
import { WhenRead } from "../../../staff-kit/sections/SectionCard.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import { areSettled } from "../chart-records.ts";
import type { useHiddenSections } from "../examination/hidden-sections.ts";
import { SectionPicker } from "../examination/SectionPicker.tsx";
import type { PinnedSections } from "../pinned/pinned-sections.ts";
import { idOfTab, ProfileTabStrip } from "./ProfileTabStrip.tsx";
import { SectionRouter } from "./SectionRouter.tsx";
import { type LiveSections, sectionOfField, tabOfSection } from "./section-keys.ts";
import styles from "./TabbedSections.module.css";
import type { ChartTabs } from "./use-chart-tabs.ts";

const COPY = {
  en: {
    sections: "Patient file sections",
    tabs: { info: "Information", exam: "Examination & diagnosis", care: "Treatment & follow-up" },
    empty: "No examination sections are enabled for this patient — add one from “Sections”.",
    unsaved: "Not saved yet",
  },
  ar: {
    sections: "أقسام ملف المريض",
    tabs: { info: "المعلومات", exam: "الفحص والتشخيص", care: "العلاج والمتابعة" },
    empty: "لا توجد أقسام فحص مفعّلة لهذا المريض — أضِف قسمًا من «الأقسام».",
    unsaved: "لم يُحفظ بعد",
  },
};

/**
 * Shared by the strip, as panelId, and by the panel's own id; the two must stay equal for the tabs
 * to point at the panel.
 */
const PANEL = "profile-tabpanel";

/**
 * What the router needs is passed through whole: TabbedSections spreads these props onto each
 * SectionRouter and adds only the section key.
 */
export type TabbedSectionsProps = {
  instances: SectionInstance[];
  live: LiveSections;
  tabs: ChartTabs;
  hidden: ReturnType<typeof useHiddenSections>;
  pinned: PinnedSections;
};

/**
 * Draws the strip, the picker on the examination tab, and one panel whose sections are the keys
 * that live lists for the current tab. The panel element stays the same when the tab changes; only
 * its label and its sections do. An unsaved text is announced twice, on the tab that holds its
 * section and below the section itself, so it can be found from another tab as well as from a
 * folded card. The message for an empty tab sits inside WhenRead, and only the examination tab
 * gives it records to wait for.
 */
export function TabbedSections(props: TabbedSectionsProps) {
  const { instances, live, tabs, hidden } = props;
  const { lang } = useStaff();
  const { records, editor } = useChart();
  const copy = COPY[lang];
  const { tab, pulse } = tabs;
  /** Which examinations there are follows from these. */
  const needed = tab === "exam" ? [records.patient, records.baseline, records.sectionLabels] : [];
  const panel = useRef<HTMLDivElement>(null);
  const lostFocus = useLostFocus(panel);
  /** Sections with a text that isn't saved and is out of sight. */
  const unsaved = editor.unsaved.map(sectionOfField).filter((key) => key && key !== tabs.openKey);
  return (
    <div
      className={styles.workspace}
      data-role="profile-workspace"
      data-loading={areSettled(records) ? undefined : "1"}
      data-tab={tab}
    >
      <ProfileTabStrip
        tab={tab}
        onSelect={tabs.select}
        labels={copy.tabs}
        panelId={PANEL}
        ariaLabel={copy.sections}
        notices={Object.fromEntries(unsaved.map((key) => [tabOfSection(key), copy.unsaved]))}
      />
      {tab === "exam" && <SectionPicker instances={instances} hidden={hidden} onReveal={tabs.reveal} />}
      <div
        ref={panel}
        id={PANEL}
        className={styles.panel}
        role="tabpanel"
        aria-labelledby={idOfTab(tab)}
        tabIndex={-1}
        {...lostFocus}
      >
        {live[tab].map((key) => (
          <div
            key={key}
            className={styles.section}
            data-acc-section={key}
            data-row=""
            data-pulse={key === pulse || undefined}
          >
            <SectionRouter sectionKey={key} {...props} />
            {unsaved.includes(key) && <small className={styles.unsaved}>{copy.unsaved}</small>}
          </div>
        ))}
        <WhenRead reads={needed}>
          {live[tab].length === 0 && <p className={styles.empty}>{copy.empty}</p>}
        </WhenRead>
      </div>
    </div>
  );
}
