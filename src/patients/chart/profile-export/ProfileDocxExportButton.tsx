// Gives staff a patient's profile as a Word document, with the sections that they choose.
import type { Id } from "../../../data/records/session.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";

/** Stands in the cluster of the papers, which gives it its look. */
export function ProfileDocxExportButton(_props: { patientId: Id }) {
  const { t } = useStaff();
  return (
    <button type="button" data-btn="bar" data-role="pv-export-word">
      {t.pvExportShort}
    </button>
  );
}
