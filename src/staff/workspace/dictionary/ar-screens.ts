/*
 * Merges the Arabic texts of the shared screens into one flat object, which `dictionary.ts`
 * imports on demand and copies into the language's entry in `STR`.
 */
import { addPatient } from "./ar/add-patient.ts";
import { bookingSheet } from "./ar/booking-sheet.ts";
import { chartCards } from "./ar/chart-cards.ts";
import { finance } from "./ar/finance.ts";
import { messages } from "./ar/messages.ts";
import { papers } from "./ar/papers.ts";
import { patientChart } from "./ar/patient-chart.ts";
import { patientList } from "./ar/patient-list.ts";
import { prescriptions } from "./ar/prescriptions.ts";
import { reservations } from "./ar/reservations.ts";
import { toothChart } from "./ar/tooth-chart.ts";
import type { ScreenTexts } from "./en-screens.ts";

/**
 * The subjects share one set of keys: if two had the same key, the later spread would win. The
 * type demands each key that English has.
 */
export const texts: ScreenTexts = {
  ...addPatient,
  ...bookingSheet,
  ...chartCards,
  ...finance,
  ...messages,
  ...papers,
  ...patientChart,
  ...patientList,
  ...prescriptions,
  ...reservations,
  ...toothChart,
};
