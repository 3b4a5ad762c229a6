// The notes that colleagues have highlighted, in one row that scrolls sideways.
import type { Patient } from "../../data/records/patients.ts";

type HighlightedStripProps = { patients: Patient[]; onOpenAll: () => void };

export function HighlightedStrip(_props: HighlightedStripProps) {
  return null;
}
