// Two patients may have one name and one phone number: a grandmother and the girl who is called like her. So that nobody takes
// one for the other, a list also says how old they are, or else since when they have a file.
import { useMemo } from "react";
import type { Patient } from "../../../data/records/patients.ts";
import { fmtClock, fmtDMY } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { phoneKey } from "../../../data/tables/phones.ts";
import { foldName } from "../../../data/tables/search-text.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";

const COPY = {
  en: { since: (day: string) => `File since ${day}` },
  ar: { since: (day: string) => `ملف منذ ${day}` },
};

export function useFileSince(): (file: Pick<Patient, "createdAt">) => string {
  const { lang } = useStaff();
  const zone = useClinicZone();
  return ({ createdAt }) => COPY[lang].since(fmtDMY(createdAt, zone));
}

/** The function answers null for a patient who looks like nobody else among these. */
export function useTellApart(patients: Patient[]): (patient: Patient) => string | null {
  const { t, lang, isAr } = useStaff();
  const zone = useClinicZone();
  const sinceOf = useFileSince();
  const lookOf = ({ fullName, fullNameAr, mobilePhone }: Patient) =>
    `${foldName(inLanguage(fullName, fullNameAr, isAr))} ${phoneKey(mobilePhone)}`;
  // biome-ignore lint/correctness/useExhaustiveDependencies: thousands may be in a list, so they are compared once
  const alike = useMemo(() => {
    const groups = new Map<string, Patient[]>();
    for (const patient of patients) {
      const look = lookOf(patient);
      groups.set(look, [...(groups.get(look) ?? []), patient]);
    }
    return groups;
  }, [patients, isAr]);
  return (patient) => {
    const others = alike.get(lookOf(patient))?.filter(({ id }) => id !== patient.id) ?? [];
    if (others.length === 0) return null;
    const { age, createdAt } = patient;
    if (age !== null && others.every((other) => other.age !== age)) return t.patientAge(age);
    const since = sinceOf(patient);
    // Families come for the first time together.
    const isOneDay = others.some((other) => sinceOf(other) === since);
    return isOneDay ? `${since} · ${fmtClock(lang, createdAt, zone)}` : since;
  };
}
