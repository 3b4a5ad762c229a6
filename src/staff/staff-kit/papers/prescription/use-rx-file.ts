// What a prescription or report needs of the patient's file, and the texts that are made of it.
import type { Id } from "../../../../data/records/session.ts";
import { type AnyRead, useClinicRead } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import { prescriberOf } from "../../last-dentist.ts";
import type { Letterhead } from "../letterhead/use-letterhead.ts";
import { HISTORY_TEXTS } from "./ReportSections.tsx";
import { adviceText, doctorLine, examinationSections, nextVisitText, visitsSection } from "./seeds.ts";
import { FILE_FIELDS, storedIn } from "./use-save-to-file.ts";

/** `bookedWith`: the dentist of the booking that is printed. */
export function useRxFile(
  patientId: Id,
  letterhead: Letterhead,
  isReport: boolean,
  bookedWith: Id | null | undefined,
) {
  const { session, isAr } = useStaff();
  const zone = useClinicZone();
  const patient = useClinicRead("getPatient", patientId);
  const baseline = useClinicRead("getBaseline", patientId);
  const advice = useClinicRead("getAdvice", patientId);
  const bookings = useClinicRead("listReservations", { patientId });
  const visits = useClinicRead("getVisits", patientId);
  // A prescription doesn't wait for these, but has them when it becomes a report without a network.
  const mx = useClinicRead("getMx", patientId);
  const labels = useClinicRead("listSectionLabels");
  // Without this list the doctor's name is left to whoever prints.
  const staff = useClinicRead("getStaff");

  const sections = [
    ...(baseline.value && labels.value ? examinationSections(baseline.value, labels.value, isAr) : []),
    (visits.value && mx.value && visitsSection(visits.value, mx.value, isAr, zone)) || [],
  ].flat();
  const known = {
    visits: visits.value ?? [],
    bookings: bookings.value ?? [],
    staff: [session.clinician, ...(staff.value ?? [])],
    me: session.clinician.id,
    zone,
  };
  const doctor = prescriberOf(known, bookedWith);
  const { rxSignatureDefault = "", rxNextVisitDefault = "" } = letterhead.header.value ?? {};
  const seeds: Record<string, string> = {
    // While the staff can't be read, the clinic's usual signature may be somebody else's.
    doctor: doctorLine(doctor, isAr) || (staff.value ? rxSignatureDefault : ""),
    advice: adviceText(advice.value ?? [], isAr),
    nextVisit: nextVisitText(bookings.value ?? [], zone) || rxNextVisitDefault,
    ...Object.fromEntries(sections.flatMap(({ texts }) => texts.map(({ name, text }) => [name, text]))),
  };
  for (const field of FILE_FIELDS) seeds[field] = storedIn(baseline.value, field);
  for (const [name, field] of Object.entries(HISTORY_TEXTS)) {
    seeds[name] = baseline.value?.[field]?.trim() ?? "";
  }
  const needed: AnyRead[] = [patient, baseline, advice, bookings, visits, ...(isReport ? [mx, labels] : [])];
  return {
    patient: patient.value,
    baseline,
    sections,
    seeds,
    /** Nothing is shown or printed without these. */
    needed,
    others: [staff, letterhead.header] as AnyRead[],
    isReady: !staff.isLoading && letterhead.isReady,
  };
}
