/*
 * Joins the English texts of all parts into one flat object and derives from it the type that the
 * Arabic ones must satisfy. English thus decides which keys exist.
 */
import { addPatient } from "./en/add-patient.ts";
import { analytics } from "./en/analytics.ts";
import { bookingSheet } from "./en/booking-sheet.ts";
import { chartCards } from "./en/chart-cards.ts";
import { dataSecurity } from "./en/data-security.ts";
import { finance } from "./en/finance.ts";
import { home } from "./en/home.ts";
import { invoices } from "./en/invoices.ts";
import { messages } from "./en/messages.ts";
import { operatorConsole } from "./en/operator-console.ts";
import { patientChart } from "./en/patient-chart.ts";
import { patientList } from "./en/patient-list.ts";
import { prescriptions } from "./en/prescriptions.ts";
import { priceList } from "./en/price-list.ts";
import { reservations } from "./en/reservations.ts";
import { settings } from "./en/settings.ts";
import { siteBrand } from "./en/site-brand.ts";
import { siteContent } from "./en/site-content.ts";
import { toothChart } from "./en/tooth-chart.ts";
import { workspace } from "./en/workspace.ts";

/**
 * A key found in two parts would silently take the later one's text, which is why texts.test.ts
 * looks for duplicates. The same test fails when a file in the en folder is not spread here.
 */
export const texts = {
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
  ...chartCards,
  ...invoices,
  ...analytics,
  ...finance,
  ...dataSecurity,
  ...priceList,
  ...settings,
  ...operatorConsole,
  ...siteBrand,
  ...siteContent,
};

/** Every other language has exactly these keys. */
export type StaffTexts = typeof texts;
