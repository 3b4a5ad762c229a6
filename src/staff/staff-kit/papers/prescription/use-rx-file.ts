// What a prescription or report needs of the patient's file, and the texts that are made of it.
import type { Id } from "../../../../data/records/session.ts";
import { type AnyRead, useClinicRead, useClinicReadWhen } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import type { Letterhead } from "../letterhead/use-letterhead.ts";
import { HISTORY_TEXTS } from "./ReportSections.tsx";
import {
  adviceText,
  doctorLine,
  examinationSections,
  nextVisitText,
  prescriberOf,
  visitsSection,
} from "./seeds.ts";
import { FILE_FIELDS, storedIn } from "./use-save-to-file.ts";

export function useRxFile(patientId: Id, letterhead: Letterhead, isReport: boolean) {
  const { session, isAr } = useStaff();
  const zone = useClinicZone();
  const patient = useClinicRead("getPatient", patientId);
  const baseline = useClinicRead("getBaseline", patientId);
  const advice = useClinicRead("getAdvice", patientId);
  const bookings = useClinicRead("listReservations", { patientId });
  // A prescription doesn't wait for these, but has them when it becomes a report without a network.
  const visits = useClinicRead("getVisits", patientId);
  const mx = useClinicRead("getMx", patientId);
  const labels = useClinicRead("listSectionLabels");
  // Without this list the doctor's name is left to whoever prints.
  const staff = useClinicReadWhen(session.role === "receptionist", "getStaff");

  const sections = [
    ...(baseline.value && labels.value ? examinationSections(baseline.value, labels.value, isAr) : []),
    (visits.value && mx.value && visitsSection(visits.value, mx.value, isAr, zone)) || [],
  ].flat();
  const doctor = prescriberOf(session, staff.value ?? [], bookings.value ?? []);
  const { rxSignatureDefault = "", rxNextVisitDefault = "" } = letterhead.header.value ?? {};
  const seeds: Record<string, string> = {
    doctor: doctorLine(doctor, isAr) || rxSignatureDefault,
    advice: adviceText(advice.value ?? [], isAr),
    nextVisit: nextVisitText(bookings.value ?? [], zone) || rxNextVisitDefault,
    ...Object.fromEntries(sections.map(({ id, text }) => [id, text])),
  };
  for (const field of FILE_FIELDS) seeds[field] = storedIn(baseline.value, field);
  for (const [name, field] of Object.entries(HISTORY_TEXTS)) {
    seeds[name] = baseline.value?.[field]?.trim() ?? "";
  }
  const needed: AnyRead[] = [patient, baseline, advice, bookings, ...(isReport ? [visits, mx, labels] : [])];
  return {
    patient: patient.value,
    baseline,
    sections,
    seeds,
    /** Nothing is shown or printed without these. */
    needed,
    isReady: !staff.isLoading && letterhead.isReady,
  };
}
