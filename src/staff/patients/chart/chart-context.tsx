// What every card of the chart works with: the patient's records, the text editor, and who may write what.
import { createContext, type ReactNode, useContext, useEffect } from "react";
import { isPendingId } from "../../../data/offline/read-policy.ts";
import { watchServerId } from "../../../data/offline/server-id.ts";
import type { Id } from "../../../data/records/session.ts";
import type { FieldEditor } from "../../staff-kit/sections/field-editor.ts";
import { useFieldEditor } from "../../staff-kit/sections/use-field-editor.ts";
import { DraftKeeper, useDraftsOf } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { profileScrollTop } from "../profile-scroll.ts";
import { useChartFile } from "./chart-file.ts";
import { type ChartRecords, useChartRecords } from "./chart-records.ts";
import { draftName, renameChart } from "./own-storage.ts";
import { useStoredTexts } from "./stored-texts.ts";

export type Chart = {
  patientId: Id;
  file: ReturnType<typeof useChartFile>;
  records: ChartRecords;
  editor: FieldEditor;
  /** Dentists and the clinic's owner chart teeth and name fields, whichever role the owner looks through. */
  isWriter: boolean;
};

const Context = createContext<Chart | null>(null);

export function useChart(): Chart {
  const chart = useContext(Context);
  if (!chart) throw new Error("useChart must be used inside <ChartProvider>");
  return chart;
}

type ChartProviderProps = { patientId: Id; children: ReactNode };

export function ChartProvider(props: ChartProviderProps) {
  const { patientId } = props;
  useEffect(() => {
    // Goes on when the chart is left, so that what is half typed in it is found under the new id.
    if (isPendingId(patientId)) watchServerId(patientId, (id) => renameChart(patientId, id));
  }, [patientId]);
  return (
    <DraftKeeper name={draftName(patientId)} placeOf={profileScrollTop}>
      <OpenChart {...props} />
    </DraftKeeper>
  );
}

function OpenChart({ patientId, children }: ChartProviderProps) {
  const { session } = useStaff();
  const records = useChartRecords(patientId);
  useDraftsOf(records.patient.value);
  const file = useChartFile(patientId, records);
  const editor = useFieldEditor(patientId, records.patient, useStoredTexts(patientId, records, file));
  const isWriter = session.role === "clinician" || session.isSuperAdmin;
  return <Context value={{ patientId, file, records, editor, isWriter }}>{children}</Context>;
}
