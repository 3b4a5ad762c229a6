// The texts of the data-security screen, which no other screen loads.
import { dataSecurity as textsAr } from "../workspace/dictionary/ar/data-security.ts";
import { dataSecurity } from "../workspace/dictionary/en/data-security.ts";
import { useStaff } from "../workspace/staff-context.tsx";

const TEXTS = { en: dataSecurity, ar: textsAr };

export type DataSecurityTexts = typeof dataSecurity;

export const useDataSecurityTexts = (): DataSecurityTexts => TEXTS[useStaff().lang];
