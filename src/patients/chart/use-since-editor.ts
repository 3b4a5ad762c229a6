// The date on which the patient first came.
import type { SinceEditor } from "../../staff-kit/history/BaselineCard.tsx";
import { useDraft } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { useChart } from "./chart-context.tsx";
import { dayOf, instantOf } from "./visits/visit-pages.ts";

const COPY = { en: { updated: "Date updated" }, ar: { updated: "تم تحديث التاريخ" } };

export function useSinceEditor(): SinceEditor {
  const { db, lang, showToast } = useStaff();
  const { patientId, records } = useChart();
  const zone = useClinicZone();
  // Null means that no date is being edited. Cancelling and a finished save both bring it back to
  // null.
  const [day, setDay] = useDraft<string | null>("since", null);
  const { save } = useGuardedWrite();

  async function saveDay(): Promise<void> {
    // An empty result is sent as null, not as an empty string.
    const firstArrivedAt = instantOf(day ?? "", zone) || null;
    const isSaved = await save(async () => {
      const saved = await db.updatePatient(patientId, { firstArrivedAt });
      // Only this field is taken from the answer, so the rest of the known record stays as it is.
      records.patient.change((known) => ({ ...known, firstArrivedAt: saved.firstArrivedAt }));
    });
    // After a failed save the draft is kept, and the chosen day can be saved again.
    if (!isSaved) return;
    // The day may have been changed while the save ran. It then differs from the one that was
    // sent, and the editor stays open with the newer day.
    setDay((now) => (now === day ? null : now));
    showToast(COPY[lang].updated);
  }

  return {
    editDateVal: day,
    setEditDateVal: setDay,
    onEditSince: () => setDay(dayOf(records.patient.last?.firstArrivedAt ?? "", zone)),
    onSaveEditDate: () => void saveDay(),
    onCancelEditDate: () => setDay(null),
  };
}
