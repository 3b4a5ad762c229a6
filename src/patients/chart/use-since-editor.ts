// The date on which the patient first came.
import { localInputToISO, toDateTimeInputInTz } from "../../data/tables/clinic-days.ts";
import type { SinceEditor } from "../../staff-kit/history/BaselineCard.tsx";
import { useDraft } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { useChart } from "./chart-context.tsx";

const COPY = { en: { updated: "Date updated" }, ar: { updated: "تم تحديث التاريخ" } };

export function useSinceEditor(): SinceEditor {
  const { db, lang, showToast } = useStaff();
  const { patientId, records } = useChart();
  const zone = useClinicZone();
  const [day, setDay] = useDraft<string | null>("since", null);
  const { save } = useGuardedWrite();

  async function saveDay(): Promise<void> {
    const firstArrivedAt = day ? localInputToISO(`${day}T09:00`, zone) : null;
    const isSaved = await save(async () => {
      const saved = await db.updatePatient(patientId, { firstArrivedAt });
      records.patient.change((known) => ({ ...known, firstArrivedAt: saved.firstArrivedAt }));
    });
    if (!isSaved) return;
    setDay((now) => (now === day ? null : now));
    showToast(COPY[lang].updated);
  }

  return {
    editDateVal: day,
    setEditDateVal: setDay,
    onEditSince: () =>
      setDay(toDateTimeInputInTz(records.patient.last?.firstArrivedAt ?? "", zone).slice(0, 10)),
    onSaveEditDate: () => void saveDay(),
    onCancelEditDate: () => setDay(null),
  };
}
