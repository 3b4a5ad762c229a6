// Where a note about any patient is written, and the newest notes under it.
import type { Patient } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";

type NotePanelProps = {
  patients: Patient[];
  /** Whose conversation is open, or empty. */
  patientId: Id | "";
  onClose: () => void;
};

export function NotePanel(_props: NotePanelProps) {
  return null;
}
