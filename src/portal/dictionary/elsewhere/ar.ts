/*
 * Gathers the Arabic texts of five topic groups into one flat `texts` object, keyed by text name.
 */
import { manageBooking } from "./ar/manage-booking.ts";
import { patientApp } from "./ar/patient-app.ts";
import { siteEditor } from "./ar/site-editor.ts";
import { webBooking } from "./ar/web-booking.ts";
import { webPages } from "./ar/web-pages.ts";

/**
 * If two groups held the same key, the later spread would win and the compiler would not complain.
 */
export const texts = { ...patientApp, ...webPages, ...webBooking, ...manageBooking, ...siteEditor };
