// The chart's one text editor, and where each text is stored. The key of a field says where it belongs:
//   "id:fullName"            the patient's file
//   "sp:ortho::v2.overjet"   a field of one examination
//   "drugAllergy"            the history sheet
import type { BaselineChanges, PatientChanges } from "../../data/api/clinic/patients.ts";
import { changeSpecialtyField } from "../../data/clinic-data/specialty-changes.ts";
import { getRawSource } from "../../data/offline/writes/replay-lanes.ts";
import type { Id } from "../../data/records/session.ts";
import type { FieldEditor } from "../../staff-kit/sections/field-editor.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import type { ChartRecords } from "./chart-records.ts";

const COPY = { en: { saved: "Saved" }, ar: { saved: "تم الحفظ" } };

type Open = { key: string; text: string } | null;

export function useFieldEditor(patientId: Id, { patient, baseline }: ChartRecords): FieldEditor {
  const { db, t, lang, showToast } = useStaff();
  const [open, setOpen] = useDraft<Open>("field", null);
  const { busy, save } = useGuardedWrite();

  async function write({ key, text }: NonNullable<Open>): Promise<void> {
    if (key.startsWith("id:")) {
      const changes: PatientChanges = { [key.slice(3)]: text };
      const saved = await db.updatePatient(patientId, changes);
      patient.change(() => saved);
    } else if (key.startsWith("sp:")) {
      const end = key.indexOf(".");
      const change = { instance: key.slice(3, end), field: key.slice(end + 1), text };
      const saved = await changeSpecialtyField(getRawSource() ?? db, patientId, change);
      baseline.change(() => saved);
    } else {
      const changes: BaselineChanges = { [key === "cc:chip" ? "chiefComplaint" : key]: text };
      const saved = await db.updateBaseline(patientId, changes);
      baseline.change(() => saved);
    }
  }

  async function saveEdit(): Promise<void> {
    if (!open || !(await save(() => write(open)))) return;
    // Another field may have been opened meanwhile, or more typed into this one.
    setOpen((now) => (now?.key === open.key && now.text === open.text ? null : now));
    showToast(COPY[lang].saved);
  }

  const startEdit: FieldEditor["startEdit"] = (key, value) => setOpen({ key, text: String(value ?? "") });
  return {
    editing: (key) => open?.key === key,
    startEdit,
    toggleEditField(key, value) {
      if (open?.key !== key) return startEdit(key, value);
      setOpen(null);
      if (open.text !== String(value ?? "")) showToast(t.editDiscarded);
    },
    cancelEdit: () => setOpen(null),
    saveEdit: () => void saveEdit(),
    editVal: open?.text ?? "",
    setEditVal: (text) => setOpen((now) => now && { ...now, text }),
    isSaving: busy,
  };
}
