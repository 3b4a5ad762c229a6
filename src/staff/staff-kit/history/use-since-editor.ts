// The date on which the patient first came.
import type { Patient } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { dayOf, instantOf } from "../date-picker/days-as-instants.ts";
import type { SinceEditor } from "./HistoryHead.tsx";

const COPY = { en: { updated: "Date updated" }, ar: { updated: "تم تحديث التاريخ" } };

export function useSinceEditor(patientId: Id, patient: Read<Patient>): SinceEditor {
  const { db, lang, showToast } = useStaff();
  const zone = useClinicZone();
  const [day, setDay] = useDraft<string | null>("since", null);
  const { save } = useGuardedWrite();

  async function saveDay(): Promise<void> {
    // A falsy result of `instantOf` is stored as null, which is how a patient's first day is taken
    // off the file again.
    const firstArrivedAt = instantOf(day ?? "", zone) || null;
    const isSaved = await save(async () => {
      const saved = await db.updatePatient(patientId, { firstArrivedAt });
      // This runs inside the guarded write, so the patient on screen changes only after the clinic
      // has answered, and to the date in its answer.
      patient.change((known) => ({ ...known, firstArrivedAt: saved.firstArrivedAt }));
    });
    if (!isSaved) return;
    // Someone may pick another day while the save runs. If 5 March was sent and the draft now says
    // 6 March, the two differ and the draft stays; clearing it outright would lose the newer
    // choice.
    setDay((now) => (now === day ? null : now));
    showToast(COPY[lang].updated);
  }

  return {
    editDateVal: day,
    setEditDateVal: setDay,
    onEditSince: () => setDay(dayOf(patient.last?.firstArrivedAt ?? "", zone)),
    onSaveEditDate: () => void saveDay(),
    onCancelEditDate: () => setDay(null),
  };
}
