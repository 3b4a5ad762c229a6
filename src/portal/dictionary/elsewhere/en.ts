/*
 * Gathers the English texts of five topic groups into one flat `texts` object, keyed by text name.
 */
import { manageBooking } from "./en/manage-booking.ts";
import { patientApp } from "./en/patient-app.ts";
import { siteEditor } from "./en/site-editor.ts";
import { webBooking } from "./en/web-booking.ts";
import { webPages } from "./en/web-pages.ts";

/**
 * The groups are spread in the same order as in Arabic, so a shared key would resolve to the same
 * group in both languages.
 */
export const texts = { ...patientApp, ...webPages, ...webBooking, ...manageBooking, ...siteEditor };
