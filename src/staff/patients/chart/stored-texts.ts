// Where each text of a chart is stored, and what may be stored there. The key of a field says where it belongs:
//   "id:fullName"            the patient's file
//   "sp:ortho::v2.overjet"   a field of one examination
//   "drugAllergy"            the history sheet
import { changeSpecialtyField } from "../../../data/clinic-data/specialty-changes.ts";
import { getSyncSnapshot } from "../../../data/offline/sync-status.ts";
import { type Baseline, MAX_AGE, type Patient } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { changedMeanwhile, isSameText, withSeen } from "../../../data/seen.ts";
import { latinDigits } from "../../../data/tables/latin-digits.ts";
import { parsePhone, phoneKey } from "../../../data/tables/phones.ts";
import type { FieldNotice } from "../../staff-kit/sections/field-editor.ts";
import type { StoredTexts } from "../../staff-kit/sections/use-field-editor.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { useChartFile } from "./chart-file.ts";
import type { ChartRecords } from "./chart-records.ts";

const FAULTS = {
  en: {
    phone: "Not a valid number — an Iraqi mobile is 07 followed by 9 digits.",
    name: "Enter a name",
    age: "Enter the age in years, such as 34",
  },
  ar: {
    phone: "رقم غير صحيح — رقم عراقي يبدأ بـ 07 ويتكوّن من 11 رقماً.",
    name: "اكتب الاسم",
    age: "اكتب العمر بالسنوات، مثل 34",
  },
};

/** Patients sign in to their app with the phone number in their file. */
const SIGNS_IN = {
  en: {
    withThis: "Saved. The patient now signs in to the patient app with this number.",
    noMore: "Saved. Without a phone number, the patient can’t sign in to the patient app.",
  },
  ar: {
    withThis: "تم الحفظ. من الآن يسجّل المريض دخوله إلى تطبيقه بهذا الرقم.",
    noMore: "تم الحفظ. لا يستطيع المريض الدخول إلى تطبيقه ما دام ملفه بلا رقم هاتف.",
  },
};

/** How long "Saved" waits at most for the answer whether the patient has access to their app. */
const ACCESS_MS = 2000;

export function useStoredTexts(
  patientId: Id,
  { patient, baseline }: ChartRecords,
  file: ReturnType<typeof useChartFile>,
): StoredTexts {
  const { db, lang } = useStaff();

  /** After a write only the changed field is shown: the answers to two fields may come in the wrong order. */
  const write: StoredTexts["save"] = async (key, text, known) => {
    const { record, field, instance } = placeOf(key);
    if (instance) {
      let unseen: FieldNotice | null = null;
      const mayReplace = (present: string): boolean => {
        if (known.some((seen) => isSameText(seen, present))) return true;
        unseen = { kind: "theirs", text: present };
        return false;
      };
      const sheet = { db, known: baseline.last ?? { patientId } };
      const { specialty } = await changeSpecialtyField(sheet, { instance, field, text }, mayReplace);
      baseline.change((known) => ({ ...known, specialty }));
      return unseen;
    }
    const asChange = (text: string): Pick<Partial<Patient & Baseline>, "age" | "duration"> => ({
      [field]: field === "age" ? ageOf(text) : text,
    });
    const change = withSeen(asChange(text), known.map(asChange));
    if (record === "patient") {
      const isOtherNumber = field === "mobilePhone" && phoneKey(text) !== phoneKey(file.patient?.mobilePhone);
      const access = isOtherNumber ? db.getPortalUser(patientId).catch(() => null) : null;
      const { queuedPulse } = getSyncSnapshot();
      const saved = await db.updatePatient(patientId, change);
      file.changePatient((known) => ({ ...known, [field]: saved[field as keyof Patient] }));
      // As long as the number waits on this device, patients sign in with the one before.
      const isWaiting = getSyncSnapshot().queuedPulse !== queuedPulse;
      if (!access || isWaiting) return null;
      const user = await withinTime(access, ACCESS_MS).catch(() => null);
      if (user?.status !== "active") return null;
      return SIGNS_IN[lang][phoneKey(text) ? "withThis" : "noMore"];
    }
    const saved = await db.updateBaseline(patientId, change);
    const stored = asText(saved[field as keyof Baseline]);
    baseline.change((known) => ({ ...known, [field]: stored }));
    return isSameText(stored, text) ? null : { kind: "both" };
  };

  const save: StoredTexts["save"] = async (key, text, known) => {
    try {
      return await write(key, text, known);
    } catch (error) {
      const present = changedMeanwhile<Patient | Baseline>(error);
      if (!present) throw error;
      const { record, field } = placeOf(key);
      void (record === "patient" ? patient : baseline).reload();
      return { kind: "theirs", text: asText(present[field as never]) };
    }
  };

  return {
    textOf(key) {
      const { record, field, instance } = placeOf(key);
      // The header shows the patient before they are read, and what it shows is what people have seen.
      if (record === "patient")
        return file.patient ? asText(file.patient[field as keyof Patient]) : undefined;
      const sheet = baseline.last;
      if (!sheet) return undefined;
      return asText(instance ? sheet.specialty?.[instance]?.[field] : sheet[field as keyof Baseline]);
    },

    faultOf(key, text) {
      const fault = faultOf(key, text);
      return fault && { why: FAULTS[lang][fault] };
    },

    save,
  };
}

const asText = (value: unknown) => String(value ?? "");

/** The record that has the field, and for a finding the examination. */
function placeOf(key: string): { record: "patient" | "baseline"; field: string; instance?: string } {
  if (key.startsWith("id:")) return { record: "patient", field: key.slice(3) };
  if (key === "cc:chip") return { record: "baseline", field: "chiefComplaint" };
  if (!key.startsWith("sp:")) return { record: "baseline", field: key };
  const end = key.indexOf(".");
  return { record: "baseline", field: key.slice(end + 1), instance: key.slice(3, end) };
}

/** Null for no age, and for a text that is none. */
export function ageOf(text: string): number | null {
  const typed = latinDigits(text).trim();
  const age = Number(typed);
  return typed !== "" && age >= 0 && age <= MAX_AGE ? Math.floor(age) : null;
}

/** Why the text can't be stored in this field; null when it can. */
function faultOf(key: string, text: string): "name" | "phone" | "age" | null {
  const isBlank = text.trim() === "";
  if (key === "id:fullName" || key === "id:fullNameAr") return isBlank ? "name" : null;
  if (key === "id:mobilePhone") return isBlank || parsePhone(text).ok ? null : "phone";
  if (key === "id:age") return isBlank || ageOf(text) !== null ? null : "age";
  return null;
}
