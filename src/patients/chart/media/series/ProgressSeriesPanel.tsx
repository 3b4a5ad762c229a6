// The dated photos that show how a treatment progresses, in the order in which the patient sees them.
import type { Id } from "../../../../data/records/session.ts";

export const ProgressSeriesPanel = (_props: { patientId: Id }) => (
  <section data-role="progress-series-panel" />
);
