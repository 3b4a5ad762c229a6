import type { PlanStep } from "../../../../data/records/patients.ts";
import type { Lang } from "../../../../shell/boot/language.ts";

const UNTITLED = { en: "(untitled)", ar: "(بلا عنوان)" };

/** A step may have nothing but notes. */
export const stepTitle = ({ title }: Pick<PlanStep, "title">, lang: Lang): string =>
  title.trim() || UNTITLED[lang];
