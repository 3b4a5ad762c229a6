// The patient's active medicines on the prescription, and what somebody changes in them there. The changes belong to the
// patient's file, so they are saved before anything is printed.
import { useState } from "react";
import { patchRegimenDurable } from "../../../../../data/clinic-data/durable-writes.ts";
import type { Regimen } from "../../../../../data/records/chart.ts";
import type { Id, Iso } from "../../../../../data/records/session.ts";
import { isTimeOver, sinceText } from "../../../../../data/tables/regimens-time-over.ts";
import { whyNotSaved } from "../../../../workspace/form-reference.ts";
import {
  keyOfRead,
  type Read,
  reloadAnswersTo,
  useClinicRead,
} from "../../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../../workspace/use-clinic-zone.ts";
import { useGuardedWrite } from "../../../../workspace/use-guarded-write.ts";
import { changesIn, hasDetails, type MedicineEdit, typedSince } from "./medicine-edits.ts";

export type Medicines = {
  read: Read<Regimen[]>;
  active: Regimen[];
  /** Left off the paper are those whose written time is over, until somebody puts them on it, and whatever they take off. */
  isOnPaper: (regimen: Regimen) => boolean;
  putOnPaper: (id: Id, isOn: boolean) => void;
  /** It is taken on the day of the paper, also when it was left off. */
  isCurrent: (regimen: Regimen) => boolean;
  /** Since when it is taken, as of the day on the paper. */
  sinceOf: (regimen: Regimen) => string;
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

/** `checkAllergies`: of `useAllergyCheck`. `sheetDate` is today when absent. */
export function useMedicines(patientId: Id, checkAllergies: () => Promise<void>, sheetDate?: Iso): Medicines {
  const { db, t, lang, showToast } = useStaff();
  const read = useClinicRead("getRegimens", patientId);
  const write = useGuardedWrite();
  const [edits, setEdits] = useState<Record<Id, MedicineEdit>>({});
  const [isOpen, setOpen] = useState(false);
  const [chosen, setChosen] = useState<Record<Id, boolean>>({});
  const zone = useClinicZone();
  // The paper of an earlier visit has what was taken then. On that of a later one, nothing is over that isn't today.
  const day = Math.min(Date.now(), sheetDate ? Date.parse(sheetDate) : Number.POSITIVE_INFINITY);
  const active = (read.value ?? []).filter(({ status, archivedAt }) => status === "active" && !archivedAt);
  const editOf = (id: Id): MedicineEdit => edits[id] ?? {};
  const pending = active
    .map((regimen) => ({ id: regimen.id, changes: changesIn(editOf(regimen.id), regimen) }))
    .filter(({ changes }) => Object.keys(changes).length > 0);

  /** Another medicine, dose or duration begins anew once it is saved. */
  const isCurrent = (regimen: Regimen): boolean =>
    !isTimeOver(regimen, zone, day) || hasDetails(changesIn(editOf(regimen.id), regimen));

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
        await checkAllergies();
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
    isOnPaper: (regimen) => chosen[regimen.id] ?? isCurrent(regimen),
    putOnPaper: (id, isOn) => setChosen((now) => ({ ...now, [id]: isOn })),
    isCurrent,
    sinceOf: (regimen) => sinceText(regimen, lang, zone, day),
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
