import { addPatient } from "./ar/add-patient.ts";
import { bookingSheet } from "./ar/booking-sheet.ts";
import { chartCards } from "./ar/chart-cards.ts";
import { finance } from "./ar/finance.ts";
import { home } from "./ar/home.ts";
import { messages } from "./ar/messages.ts";
import { papers } from "./ar/papers.ts";
import { patientChart } from "./ar/patient-chart.ts";
import { patientList } from "./ar/patient-list.ts";
import { prescriptions } from "./ar/prescriptions.ts";
import { reservations } from "./ar/reservations.ts";
import { toothChart } from "./ar/tooth-chart.ts";
import { workspace } from "./ar/workspace.ts";
import type { StaffTexts } from "./en.ts";

export const texts: StaffTexts = {
  ...home,
  ...workspace,
  ...patientList,
  ...addPatient,
  ...toothChart,
  ...patientChart,
  ...reservations,
  ...messages,
  ...bookingSheet,
  ...prescriptions,
  ...papers,
  ...chartCards,
  ...finance,
};
