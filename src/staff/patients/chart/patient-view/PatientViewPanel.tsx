// The patient's file as their own app shows it. Dentists decide here what the patient sees.
import { useId, useState } from "react";
import { isPendingId } from "../../../../data/offline/read-policy.ts";
import type { PatientView } from "../../../../data/records/portal.ts";
import type { Id } from "../../../../data/records/session.ts";
import { TabStrip } from "../../../../kit/TabStrip.tsx";
import { useClinicReadWhen } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { PortalAccessCard } from "../portal-access/PortalAccessCard.tsx";
import { type AdviceEdits, AdvicePart, useAdviceEdits } from "./AdvicePart.tsx";
import { useViewCopy } from "./copy.ts";
import { MedicinesPart } from "./MedicinesPart.tsx";
import styles from "./PatientViewPanel.module.css";
import { PhotosPart } from "./PhotosPart.tsx";
import { ReportsPart } from "./ReportsPart.tsx";
import { SeenNow } from "./SeenNow.tsx";
import { useViewChanges, type ViewChanges } from "./use-view-changes.ts";
import { PlanPart, VisitsPart } from "./VisitsAndPlan.tsx";

/**
 * The literal types from `as const` give Tab below, so a name added here must also get its label
 * in `copy.tabs`. A name other than "access" leads to the sections, because the body tests for
 * that one alone.
 */
const TABS = ["view", "edit", "access"] as const;
type Tab = (typeof TABS)[number];

/**
 * One reading of the view, one set of changes and one set of advice edits are held here and handed
 * down to the sections. Switching between "view" and "edit" keeps the same Sections mounted and
 * flips only `isEditing`; "access" unmounts them and shows the card instead.
 */
export function PatientViewPanel({ patientId }: { patientId: Id }) {
  const { role } = useStaff();
  const copy = useViewCopy();
  const id = useId();
  // Called here and not in the advice section, because that section unmounts on the "access" tab.
  const edits = useAdviceEdits();
  // The panel may have been closed by mistake while somebody was typing.
  const [tab, setTab] = useState<Tab>(edits.open ? "edit" : "view");
  // A patient with a pending id gets no reading, so `view` has nothing to show and the body
  // carries the note `onlyHere` in place of the sections.
  const isOnlyHere = isPendingId(patientId);
  // The condition goes in as an argument because React needs the hook to be called in each render.
  const read = useClinicReadWhen(!isOnlyHere, "getPatientView", patientId);
  // It gets the same `read` that fills `view`, so a saved change written through `read.change`
  // shows up in the sections below.
  const changes = useViewChanges(patientId, read);
  const view = read.value;
  // The owner may, but not while they look at the app as a receptionist.
  const mayEdit = view?.canEdit === true && role !== "receptionist";
  // An absent view is not a refusal. Otherwise the edit tab would be marked as refused while the
  // first reading is still under way.
  const isRefused = view !== undefined && !mayEdit;
  // The tab strip and `aria-labelledby` both take their ids from this function, which keeps the
  // panel tied to its tab.
  const idOf = (key: Tab) => `${id}-${key}`;

  // Loading, failure and view are separate conditions and not a chain, so a failure can stand
  // above a view that is still held.
  return (
    <div className={styles.panel} data-screen-label="Patient view" data-patient-view="">
      <div>
        <h3>{copy.title}</h3>
        <p className={styles.sub}>{copy.sub}</p>
      </div>
      <TabStrip
        tabs={TABS}
        tab={tab}
        onSelect={setTab}
        labels={copy.tabs}
        idOf={idOf}
        panelId={id}
        ariaLabel={copy.title}
        data-pv-tabs=""
        marksOf={(key) => ({
          "data-pv-tab": key,
          // Not `disabled`: a press says why, also where there is no pointer for the tooltip.
          ...(key === "edit" && isRefused && { "aria-disabled": true, title: copy.noEdit }),
        })}
      />
      <div id={id} role="tabpanel" aria-labelledby={idOf(tab)} className={styles.body}>
        {tab === "access" ? (
          <PortalAccessCard patientId={patientId} />
        ) : (
          <>
            {tab === "edit" && isRefused && (
              <p role="alert" className={styles.warning} data-refusal="">
                {copy.noEdit}
              </p>
            )}
            {isOnlyHere && <p className={styles.note}>{copy.onlyHere}</p>}
            {read.isLoading && (
              <p role="status" className={styles.note}>
                {copy.loading}
              </p>
            )}
            {read.failure !== undefined && (
              <div role="alert" className={styles.warning}>
                {copy.error}
                <button type="button" data-btn="back" onClick={read.retry}>
                  {copy.retry}
                </button>
              </div>
            )}
            {view && (
              <Sections
                patientId={patientId}
                view={view}
                changes={changes}
                edits={edits}
                isEditing={tab === "edit" && mayEdit}
              />
            )}
          </>
        )}
      </div>
    </div>
  );
}

type SectionsProps = {
  patientId: Id;
  view: PatientView;
  changes: ViewChanges;
  edits: AdviceEdits;
  /**
   * True only on the edit tab and with permission. On a refused edit tab the sections stay
   * readable under the warning.
   */
  isEditing: boolean;
};

/**
 * What remains in `part` is `view`, `changes` and `isEditing`, the props that the sections share.
 * `patientId` and `edits` are taken out because only some of them need these.
 */
function Sections({ patientId, edits, ...part }: SectionsProps) {
  const copy = useViewCopy();
  const { partial, partialSections } = part.view;
  return (
    <>
      {partial && (
        <p role="alert" className={styles.warning} data-pv-partial="">
          {copy.partial} {partialSections.map((name) => copy.sections[name] ?? name).join(copy.comma)}
        </p>
      )}
      <VisitsPart {...part} />
      <PlanPart {...part} />
      <AdvicePart {...part} patientId={patientId} edits={edits} />
      <MedicinesPart {...part} />
      <PhotosPart {...part} patientId={patientId} />
      <ReportsPart {...part} />
      <SeenNow view={part.view} />
    </>
  );
}
