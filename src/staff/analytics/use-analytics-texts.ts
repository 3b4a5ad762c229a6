// The texts of the analytics, which no other screen loads.
import { analytics as arabic } from "../workspace/dictionary/ar/analytics.ts";
import { analytics as english } from "../workspace/dictionary/en/analytics.ts";
import { useStaff } from "../workspace/staff-context.tsx";

const COPY = { en: english, ar: arabic };

export const useAnalyticsTexts = (): typeof english => COPY[useStaff().lang];
