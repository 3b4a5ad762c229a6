// Tells that something typed into a patient's file wasn't saved. Whoever has left the file meanwhile no longer sees it there,
// so they are told what it was and whose.
import type { Patient } from "../../data/records/patients.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { useIsHere } from "../../kit/use-is-here.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

const COPY = {
  en: { left: (name: string, text: string, why: string) => `${name}, “${text}”: ${why}` },
  ar: { left: (name: string, text: string, why: string) => `${name}، «${text}»: ${why}` },
};

export function useTellUnsaved(patient: Read<Patient>) {
  const { lang, isAr, showFailure } = useStaff();
  const isHere = useIsHere();
  return (text: string, why: string): void => {
    const { fullName, fullNameAr } = patient.last ?? {};
    const name = inLanguage(fullName, fullNameAr, isAr);
    showFailure(isHere.current ? why : COPY[lang].left(name, text, why));
  };
}
