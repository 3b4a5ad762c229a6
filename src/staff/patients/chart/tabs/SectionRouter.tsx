// The card of each section.
import { BaselineCard, type SinceEditor } from "../../../staff-kit/history/BaselineCard.tsx";
import { useSinceEditor } from "../../../staff-kit/history/use-since-editor.ts";
import { MxCard } from "../../../staff-kit/ledger/MxCard.tsx";
import type { SectionFold } from "../../../staff-kit/sections/SectionCard.tsx";
import { useDraft } from "../../../workspace/drafts.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { AdviceRxCard } from "../advice/AdviceRxCard.tsx";
import { useChart } from "../chart-context.tsx";
import { SpecialtySectionCard } from "../examination/SpecialtySectionCard.tsx";
import { NotesCard } from "../notes/NotesCard.tsx";
import { VisitsCard } from "../visits/VisitsCard.tsx";
import type { TabbedSectionsProps } from "./TabbedSections.tsx";

/**
 * Turns a section key into its card. The fixed keys are matched first; what remains is taken for
 * the key of an examination and looked up among the instances.
 */
export function SectionRouter(props: TabbedSectionsProps & { sectionKey: string }) {
  const { sectionKey: key, instances, tabs, pinned } = props;
  const { t } = useStaff();
  const { patientId, records } = useChart();
  // Fold and pin state live outside the cards. Comparing with a single openKey means that at most
  // one key counts as open, while pinned holds a list.
  const fold = {
    open: tabs.openKey === key,
    onToggleSection: () => tabs.toggle(key),
    pinned: pinned.pinned.includes(key),
    onTogglePin: () => pinned.toggle(key),
  };
  switch (key) {
    case "baseline":
      return <WholeHistory {...fold} />;
    case "bl:med":
      return <History {...fold} part={key} only={["med"]} subTitle={t.blGroupMedical} />;
    case "bl:fsh":
      return <History {...fold} part={key} only={["fsh"]} subTitle={t.blGroupFamSoc} />;
    case "notes":
      return <NotesCard {...fold} />;
    case "advice":
      return <AdviceRxCard {...fold} />;
    case "mx":
      return <MxCard {...fold} ledger={{ patientId, ...records }} />;
    case "visits":
      // A visit's link leads into another section: reveal gets the section key and a selector
      // built from the visit's id, so visit 7 gives [data-mx-visit="7"].
      return <VisitsCard {...fold} onOpenMx={(id) => tabs.reveal("mx", `[data-mx-visit="${id}"]`)} />;
  }
  // A key that no instance has gives undefined, so no card is drawn.
  const instance = instances.find((shown) => shown.key === key);
  return instance && <SpecialtySectionCard {...fold} instance={instance} onReveal={tabs.reveal} />;
}

type HistoryProps = SectionFold & {
  part: string;
  since?: SinceEditor;
  only?: ("med" | "fsh")[];
  subTitle?: string;
};

/**
 * A component of its own because useSinceEditor is a hook, which can't be called inside one case
 * of the router's switch. The two partial histories go without it.
 */
function WholeHistory(fold: SectionFold) {
  const { patientId, records } = useChart();
  return <History {...fold} part="baseline" since={useSinceEditor(patientId, records.patient)} />;
}

function History({ part, ...card }: HistoryProps) {
  const { records, editor } = useChart();
  // The draft is named after the part, as in "bl:med is edited", so edit mode in one part doesn't
  // switch it on in another.
  const [isEditing, setEditing] = useDraft(`${part} is edited`, false);
  return (
    <BaselineCard
      {...card}
      patient={records.patient}
      baseline={records.baseline}
      editor={editor}
      baselineEditMode={isEditing}
      onToggleBaselineEdit={() => setEditing(!isEditing)}
    />
  );
}
