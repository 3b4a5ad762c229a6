// The patient's active medicines on the prescription, and what somebody changes in them there. The changes belong to the
// patient's file, so they are saved before anything is printed.
import { useState } from "react";
import { patchRegimenDurable } from "../../../../../data/clinic-data/durable-writes.ts";
import type { Regimen } from "../../../../../data/records/chart.ts";
import type { Id } from "../../../../../data/records/session.ts";
import { whyNotSaved } from "../../../../workspace/form-reference.ts";
import {
  keyOfRead,
  type Read,
  reloadAnswersTo,
  useClinicRead,
} from "../../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../../workspace/use-guarded-write.ts";
import { changesIn, hasDetails, type MedicineEdit, typedSince } from "./medicine-edits.ts";

export type Medicines = {
  read: Read<Regimen[]>;
  active: Regimen[];
  /** Something was changed that isn't on the patient's file yet: nothing may be printed. */
  isPending: boolean;
  /** Names, strengths, doses and durations are shown as fields. */
  isEdited: boolean;
  startEditing: () => void;
  /** Shows finished entries again. What isn't saved is dropped. */
  finishEditing: () => void;
  editOf: (id: Id) => MedicineEdit;
  type: (id: Id, typed: MedicineEdit) => void;
  save: () => Promise<void>;
  isSaving: boolean;
};

export function useMedicines(patientId: Id): Medicines {
  const { db, t, lang, showToast } = useStaff();
  const read = useClinicRead("getRegimens", patientId);
  const write = useGuardedWrite();
  const [edits, setEdits] = useState<Record<Id, MedicineEdit>>({});
  const [isOpen, setOpen] = useState(false);
  const active = (read.value ?? []).filter(({ status, archivedAt }) => status === "active" && !archivedAt);
  const editOf = (id: Id): MedicineEdit => edits[id] ?? {};
  const pending = active
    .map((regimen) => ({ id: regimen.id, changes: changesIn(editOf(regimen.id), regimen) }))
    .filter(({ changes }) => Object.keys(changes).length > 0);

  async function saveOne(id: Id, changes: Partial<Regimen>): Promise<void> {
    const saved = await patchRegimenDurable(db, id, changes);
    if (!saved) throw new Error("the medicine no longer exists → 404");
    read.change((all) => all.map((row) => (row.id === id ? { ...row, ...saved } : row)));
    forget(id);
  }

  /** Keeps what somebody has typed since the save began. */
  const forget = (id: Id) => setEdits((now) => ({ ...now, [id]: typedSince(editOf(id), now[id] ?? {}) }));

  async function save(): Promise<void> {
    if (pending.length === 0) return;
    const isSaved = await write.save(
      async () => {
        for (const { id, changes } of pending) await saveOne(id, changes);
      },
      (error) => whyNotSaved(error, lang, t.printEditFailed),
    );
    // The chart behind the paper lists the medicines too. After a failure, one of them may be gone.
    reloadAnswersTo(keyOfRead("getRegimens", patientId));
    if (!isSaved) return;
    for (const id of Object.keys(edits)) forget(id);
    setOpen(false);
    showToast(t.printEditSaved);
  }

  return {
    read,
    active,
    isPending: pending.length > 0 || write.busy,
    isEdited: isOpen || pending.some(({ changes }) => hasDetails(changes)),
    startEditing: () => setOpen(true),
    finishEditing() {
      setOpen(false);
      setEdits({});
    },
    editOf,
    type: (id, typed) => setEdits((now) => ({ ...now, [id]: { ...now[id], ...typed } })),
    save,
    isSaving: write.busy,
  };
}
