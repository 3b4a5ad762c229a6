// Two patients may have one name, and even one phone number: a grandmother and the girl who is called like her. So that nobody
// takes one for the other, a list also says how old they are, or else since when they have a file.
import { startTransition, useEffect, useMemo, useState } from "react";
import { nextTask } from "../../../data/next-task.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { fmtClock, fmtDMY } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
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

/** Comparing more names at once would hold up somebody who is typing. */
const NAMES_AT_ONCE = 500;

/**
 * The function answers null for a patient whose name nobody else among these has. Of thousands the first are compared at
 * once, and all others soon after.
 */
export function useTellApart(patients: Patient[]): (patient: Patient) => string | null {
  const { t, lang, isAr } = useStaff();
  const zone = useClinicZone();
  const sinceOf = useFileSince();
  const namesakes = useNamesakes(patients, isAr);
  return (patient) => {
    const others = namesakes.get(nameOf(patient, isAr))?.filter(({ id }) => id !== patient.id) ?? [];
    if (others.length === 0) return null;
    const { age, createdAt } = patient;
    if (age !== null && others.every((other) => other.age !== age)) return t.patientAge(age);
    const since = sinceOf(patient);
    // Families come for the first time together.
    const isOneDay = others.some((other) => sinceOf(other) === since);
    return isOneDay ? `${since} · ${fmtClock(lang, createdAt, zone)}` : since;
  };
}

/** Patients by their names, as these are compared. */
type ByName = Map<string, Patient[]>;

const nameOf = ({ fullName, fullNameAr }: Patient, isAr: boolean) =>
  foldName(inLanguage(fullName, fullNameAr, isAr));

function addByName(all: ByName, patients: Patient[], isAr: boolean): ByName {
  for (const patient of patients) {
    const name = nameOf(patient, isAr);
    const same = all.get(name);
    if (same) same.push(patient);
    else all.set(name, [patient]);
  }
  return all;
}

function useNamesakes(patients: Patient[], isAr: boolean): ByName {
  const first = useMemo(() => addByName(new Map(), patients.slice(0, NAMES_AT_ONCE), isAr), [patients, isAr]);
  const [all, setAll] = useState<ByName | null>(null);
  const isLong = patients.length > NAMES_AT_ONCE;
  useEffect(() => {
    if (!isLong) return;
    let isOver = false;
    const compareAll = async () => {
      const found: ByName = new Map();
      for (let from = 0; from < patients.length && !isOver; from += NAMES_AT_ONCE) {
        await nextTask();
        addByName(found, patients.slice(from, from + NAMES_AT_ONCE), isAr);
      }
      if (!isOver) startTransition(() => setAll(found));
    };
    void compareAll();
    return () => {
      isOver = true;
    };
  }, [patients, isAr, isLong]);
  // While a long list is compared anew, what is known of it stays.
  return (isLong && all) || first;
}
