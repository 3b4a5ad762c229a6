/*
 * Joins the Arabic texts of all parts of the workspace into one flat object, the counterpart of
 * the one in en.ts. The type taken from there makes a missing key a compile error.
 */
import { addPatient } from "./ar/add-patient.ts";
import { analytics } from "./ar/analytics.ts";
import { bookingSheet } from "./ar/booking-sheet.ts";
import { chartCards } from "./ar/chart-cards.ts";
import { dataSecurity } from "./ar/data-security.ts";
import { finance } from "./ar/finance.ts";
import { home } from "./ar/home.ts";
import { invoices } from "./ar/invoices.ts";
import { messages } from "./ar/messages.ts";
import { operatorConsole } from "./ar/operator-console.ts";
import { patientChart } from "./ar/patient-chart.ts";
import { patientList } from "./ar/patient-list.ts";
import { prescriptions } from "./ar/prescriptions.ts";
import { priceList } from "./ar/price-list.ts";
import { reservations } from "./ar/reservations.ts";
import { settings } from "./ar/settings.ts";
import { siteBrand } from "./ar/site-brand.ts";
import { siteContent } from "./ar/site-content.ts";
import { toothChart } from "./ar/tooth-chart.ts";
import { workspace } from "./ar/workspace.ts";
import type { StaffTexts } from "./en.ts";

/**
 * Keep the parts in the same order as in en.ts: texts.test.ts compares the two lists of keys in
 * order, so a part moved in one language alone fails there.
 */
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
