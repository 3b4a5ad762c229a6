// The texts that the other screens share. They load together with the code of whichever is opened first. A subject that is
// missing here, such as `en/analytics.ts`, is imported by its own screen, so that nobody else waits for it.
import { addPatient } from "./en/add-patient.ts";
import { bookingSheet } from "./en/booking-sheet.ts";
import { chartCards } from "./en/chart-cards.ts";
import { finance } from "./en/finance.ts";
import { messages } from "./en/messages.ts";
import { papers } from "./en/papers.ts";
import { patientChart } from "./en/patient-chart.ts";
import { patientList } from "./en/patient-list.ts";
import { prescriptions } from "./en/prescriptions.ts";
import { reservations } from "./en/reservations.ts";
import { toothChart } from "./en/tooth-chart.ts";

export const texts = {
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

/** Every other language has exactly these keys. */
export type ScreenTexts = typeof texts;
