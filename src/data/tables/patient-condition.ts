/*
 * Gives the dental condition in the reader's language, or a fixed label where that text is empty,
 * so a list has something to show.
 */
import type { Patient } from "../records/patients.ts";
import { inLanguage, type Lang } from "./in-language.ts";

const UNCATEGORISED = { en: "Uncategorised", ar: "بدون فئة" };

/** What lists say of a patient's dental condition. */
export const conditionOf = (
  patient: Pick<Patient, "dentalConditionCategory" | "dentalConditionCategoryAr">,
  lang: Lang,
): string =>
  inLanguage(patient.dentalConditionCategory, patient.dentalConditionCategoryAr, lang === "ar") ||
  UNCATEGORISED[lang];
