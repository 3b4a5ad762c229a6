// Finds a patient and shows their file below.
import { useSearch } from "wouter";
import type { Id } from "../../data/records/session.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import { RECORDS_PATH } from "../../shell/routes/routes.ts";
import { PatientPicker } from "../../staff/staff-kit/patient-picker/PatientPicker.tsx";
import { PatientFile } from "./PatientFile.tsx";
import { useRecordsPage } from "./page-context.ts";

const COPY = {
  en: { search: "Search by name or phone" },
  ar: { search: "بحث بالاسم أو رقم الهاتف" },
};

/**
 * The address holds the chosen patient, not a state here, so a reload or the browser's back button
 * shows the right file.
 */
export function Patients() {
  const { lang } = useRecordsPage();
  const router = useShellRouter();
  // Without the parameter this is an empty string, which leaves the picker without a value and
  // renders no file.
  const patientId = new URLSearchParams(useSearch()).get("patient") ?? "";
  // Replaces the whole query, so a "part" in it is dropped and RecordsPage falls back to the
  // patients.
  const open = (id: Id) => router.push(`${RECORDS_PATH}?${new URLSearchParams({ patient: id })}`);
  // The file is keyed by patient, so picking another one mounts it anew and a half-written note
  // can't carry over.
  return (
    <>
      <PatientPicker
        value={patientId}
        onPick={({ id }) => open(id)}
        onClear={() => router.push(RECORDS_PATH)}
        label={COPY[lang].search}
        inputAttr="data-records-patient"
        clearAttr="data-records-patient-clear"
        optionAttr="data-records-patient-option"
        listboxId="records-patients"
      />
      {patientId && <PatientFile key={patientId} id={patientId} />}
    </>
  );
}
