// Before the tooth chart, findings on teeth were typed as one text into the examination. Nobody can write there any
// more; the chart still shows what was written.
import type { Baseline } from "../records/patients.ts";

export type LegacyChartingNote = {
  /** The instance of the examination that holds the text. */
  instKey: string;
  visitNo: number | null;
  text: string;
};

/** By visit, the first examination before all others. */
export function legacyChartingNotes(specialty: Baseline["specialty"]): LegacyChartingNote[] {
  return Object.entries(specialty ?? {})
    .filter(([instKey]) => instKey.split("::", 1)[0] === "exam")
    .map(([instKey, values]) => {
      const visit = /::v(\d+)$/.exec(instKey)?.[1];
      return { instKey, visitNo: visit ? Number(visit) : null, text: values.charting?.trim() ?? "" };
    })
    .filter(({ text }) => text !== "")
    .sort((a, b) => (a.visitNo ?? 0) - (b.visitNo ?? 0));
}
