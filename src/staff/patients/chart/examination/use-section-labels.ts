// The fields that dentists add to an examination: for all patients, or for the one whose chart is open.
import type { SectionLabel } from "../../../../data/records/patients.ts";
import type { Id } from "../../../../data/records/session.ts";
import type { FormReference } from "../../../workspace/form-reference.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";

const COPY = {
  en: { added: "Added", saved: "Saved", removed: "Panel removed — values kept" },
  ar: { added: "تمت الإضافة", saved: "تم الحفظ", removed: "أُزيل الحقل — القيم محفوظة" },
};

export type LabelText = Pick<SectionLabel, "label" | "scope">;

/** Each of these fails when the clinic doesn't take the change. */
export function useSectionLabels() {
  const { db, lang, showToast } = useStaff();
  const { patientId, records } = useChart();
  const { change } = records.sectionLabels;
  // The patient's id goes along only with the scope "patient"; a label for everybody is sent with
  // null, also when it belonged to one patient before.
  const ofPatient = (text: LabelText) => ({
    ...text,
    patientId: text.scope === "patient" ? patientId : null,
  });
  // Replaces the label with the same id or adds a new one. Either way it ends up last in the list.
  const show = (saved: SectionLabel) =>
    change((labels) => [...labels.filter(({ id }) => id !== saved.id), saved]);

  return {
    async add(sectionKey: string, text: LabelText, reference: FormReference): Promise<void> {
      const fields = { sectionKey, ...ofPatient(text) };
      const saved = await reference.save(fields, db.createSectionLabel, db.updateSectionLabel);
      if (saved) show(saved);
      showToast(COPY[lang].added);
    },
    async rename(id: Id, text: LabelText): Promise<void> {
      // If the clinic refuses, the await throws, so neither the list nor the message claims a
      // change.
      show(await db.updateSectionLabel(id, ofPatient(text)));
      showToast(COPY[lang].saved);
    },
    async archive(id: Id): Promise<void> {
      await db.archiveSectionLabel(id);
      // The label stays in the list with a time from this device, rather than being dropped,
      // because a finding written under it must still be shown with its name.
      const archivedAt = new Date().toISOString();
      change((labels) => labels.map((label) => (label.id === id ? { ...label, archivedAt } : label)));
      showToast(COPY[lang].removed);
    },
  };
}
