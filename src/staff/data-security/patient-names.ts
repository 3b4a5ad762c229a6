// The patients' names where an export or a restore has to say who is meant.
import type { Patient } from "../../data/records/patients.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { formatPhoneDisplay } from "../../data/tables/phones.ts";

/** Namesakes have their phone number too, so that nobody gets the file of another patient. */
export function namesOf(patients: Patient[], isAr: boolean): [id: string, name: string][] {
  const names = patients.map((patient) => inLanguage(patient.fullName, patient.fullNameAr, isAr));
  const counts = new Map<string, number>();
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1);
  return patients.map(({ id, mobilePhone }, place) => {
    const name = names[place] ?? "";
    const isShared = (counts.get(name) ?? 0) > 1 && mobilePhone;
    // The marks keep the number from left to right in an Arabic line.
    return [id, isShared ? `${name} · \u2066${formatPhoneDisplay(mobilePhone)}\u2069` : name];
  });
}
