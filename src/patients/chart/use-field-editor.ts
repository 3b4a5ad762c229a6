// The chart's one text editor, and where each text is stored. The key of a field says where it belongs:
//   "id:fullName"            the patient's file
//   "sp:ortho::v2.overjet"   a field of one examination
//   "drugAllergy"            the history sheet
import { useEffect, useRef } from "react";
import { changeSpecialtyField } from "../../data/clinic-data/specialty-changes.ts";
import type { Baseline, Patient } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { latinDigits } from "../../data/tables/latin-digits.ts";
import { parsePhone } from "../../data/tables/phones.ts";
import type { FieldEditor } from "../../staff-kit/sections/field-editor.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import type { ChartRecords } from "./chart-records.ts";

const COPY = {
  en: {
    saved: "Saved",
    phone: "Not a valid number — an Iraqi mobile is 07 followed by 9 digits.",
    name: "Enter a name",
    age: "Enter the age in years, such as 34",
  },
  ar: {
    saved: "تم الحفظ",
    phone: "رقم غير صحيح — رقم عراقي يبدأ بـ 07 ويتكوّن من 11 رقماً.",
    name: "اكتب الاسم",
    age: "اكتب العمر بالسنوات، مثل 34",
  },
};

const MAX_AGE = 150;

/**
 * `from` is the text that the field had when it was opened, and `stored` what the record said then. `isTyped` stays true
 * when somebody types `from` again: another text may have been sent meanwhile.
 */
type Open = { key: string; text: string; from: string; stored: unknown; isTyped: boolean };

/** By field: what was typed but neither saved nor cancelled when another field was opened. */
type Unsaved = Record<string, string>;

export function useFieldEditor(patientId: Id, { patient, baseline }: ChartRecords): FieldEditor {
  const { db, t, lang, showToast } = useStaff();
  const [open, setOpen] = useDraft<Open | null>("field", null);
  const [unsaved, setUnsaved] = useDraft<Unsaved>("unsaved fields", {});
  const { busy, save } = useGuardedWrite(open?.key);
  /** By field: what is being saved. */
  const sent = useRef<Unsaved>({});

  const storedIn = (key: string): unknown => {
    const { record, field, instance } = placeOf(key);
    if (record === "patient") return patient.last?.[field as keyof Patient];
    const sheet = baseline.last;
    return instance ? sheet?.specialty?.[instance]?.[field] : sheet?.[field as keyof Baseline];
  };

  // The field may have been opened on this device's copy. While nothing is typed, it shows what a colleague has written.
  const stored = open && storedIn(open.key);
  useEffect(() => {
    setOpen((now) => {
      if (!now || now.isTyped || now.stored === stored || stored === undefined) return now;
      const from = String(stored ?? "");
      return { ...now, text: from, from, stored };
    });
  }, [stored, setOpen]);

  /** Shows only the changed field: the answers to two fields may come in the wrong order. */
  async function write({ key, text }: Open): Promise<void> {
    const { record, field, instance } = placeOf(key);
    if (record === "patient") {
      const saved = await db.updatePatient(patientId, { [field]: field === "age" ? ageOf(text) : text });
      patient.change((known) => ({ ...known, [field]: saved[field as keyof Patient] }));
    } else if (instance) {
      const { specialty } = await changeSpecialtyField(patientId, { instance, field, text });
      baseline.change((known) => ({ ...known, specialty }));
    } else {
      const saved = await db.updateBaseline(patientId, { [field]: text });
      baseline.change((known) => ({ ...known, [field]: saved[field as keyof Baseline] }));
    }
  }

  async function saveEdit(): Promise<void> {
    if (!open) return;
    const { key, text } = open;
    // Sent again, it would undo what a colleague has written since.
    if (!open.isTyped) return setOpen(null);
    const fault = faultOf(open);
    if (fault) return showToast(COPY[lang][fault]);
    const isSaved = await save(() => {
      sent.current[key] = text;
      return write(open).finally(() => delete sent.current[key]);
    });
    if (!isSaved) return;
    // Another field may have been opened meanwhile, or more typed into this one.
    setOpen((now) => (now?.key === key && now.text === text ? null : now));
    setUnsaved(({ [key]: left, ...others }) =>
      left === undefined || left === text ? others : { ...others, [key]: left },
    );
    showToast(COPY[lang].saved);
  }

  function openOn(next: Omit<Open, "stored">): void {
    const isLeft = open !== null && open.key !== next.key && open.text !== open.from;
    if (isLeft && open.text !== sent.current[open.key]) showToast(t.editDiscarded);
    setUnsaved(({ [next.key]: _opened, ...others }) =>
      isLeft ? { ...others, [open.key]: open.text } : others,
    );
    setOpen({ ...next, stored: storedIn(next.key) });
  }

  const startEdit: FieldEditor["startEdit"] = (key, value) => {
    const from = String(value ?? "");
    openOn({ key, from, text: unsaved[key] ?? from, isTyped: unsaved[key] !== undefined });
  };

  return {
    editing: (key) => open?.key === key,
    startEdit,
    toggleEditField(key, value) {
      if (open?.key !== key) return startEdit(key, value);
      setOpen(null);
      if (open.text !== open.from) showToast(t.editDiscarded);
    },
    fillIn: (key, text) => openOn({ key, text, from: "", isTyped: true }),
    cancelEdit: () => setOpen(null),
    saveEdit: () => void saveEdit(),
    editVal: open?.text ?? "",
    setEditVal: (text) => setOpen((now) => now && { ...now, text, isTyped: true }),
    isSaving: busy,
  };
}

/** The record that has the field, and for a finding the examination. */
function placeOf(key: string): { record: "patient" | "baseline"; field: string; instance?: string } {
  if (key.startsWith("id:")) return { record: "patient", field: key.slice(3) };
  if (key === "cc:chip") return { record: "baseline", field: "chiefComplaint" };
  if (!key.startsWith("sp:")) return { record: "baseline", field: key };
  const end = key.indexOf(".");
  return { record: "baseline", field: key.slice(end + 1), instance: key.slice(3, end) };
}

/** Null for no age, and for a text that is none. */
function ageOf(text: string): number | null {
  const typed = latinDigits(text).trim();
  const age = Number(typed);
  return typed !== "" && age >= 0 && age <= MAX_AGE ? Math.floor(age) : null;
}

function faultOf({ key, text }: Open): "name" | "phone" | "age" | null {
  const isBlank = text.trim() === "";
  if (key === "id:fullName") return isBlank ? "name" : null;
  if (key === "id:mobilePhone") return isBlank || parsePhone(text).ok ? null : "phone";
  if (key === "id:age") return isBlank || ageOf(text) !== null ? null : "age";
  return null;
}
