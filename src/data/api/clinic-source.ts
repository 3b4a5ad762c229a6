// Every call about the clinic's records, as the server takes and answers it. Screens use `getClinicData()` instead:
// the same methods, with this device's copies and waiting writes.
import type { UploadTarget } from "../records/media.ts";
import type { GlyphCategory } from "../tables/glyphs.ts";
import type { SpecialtySection } from "../tables/specialty-sections.ts";
import { addPatient } from "./clinic/add-patient.ts";
import { administrationMethods } from "./clinic/administration.ts";
import { alertMethods } from "./clinic/alerts.ts";
import { analyticsMethods } from "./clinic/analytics.ts";
import { bookingMethods } from "./clinic/bookings.ts";
import { chartMethods } from "./clinic/chart.ts";
import { mediaMethods } from "./clinic/media.ts";
import { patientMethods } from "./clinic/patients.ts";
import { portalAccessMethods } from "./clinic/portal-access.ts";
import { priceMethods } from "./clinic/prices.ts";
import { roomAndStockMethods } from "./clinic/rooms-and-stock.ts";
import type { UploadRequest } from "./clinic/sign-upload.ts";

export function createClinicSource() {
  return {
    ...patientMethods,
    addPatient,
    ...chartMethods,
    ...bookingMethods,
    ...alertMethods,
    ...roomAndStockMethods,
    ...mediaMethods,
    /** With its words for every refusal it is big, so it is only loaded for an upload. */
    async signUpload(request: UploadRequest): Promise<UploadTarget> {
      const { signUpload } = await import("./clinic/sign-upload.ts");
      return signUpload(request);
    },
    ...portalAccessMethods,
    ...analyticsMethods,
    ...administrationMethods,
    ...priceMethods,
    /** Returns a copy that the caller may change. The table is big, so it is only loaded when asked for. */
    async getGlyphCategories(): Promise<GlyphCategory[]> {
      const { GLYPH_CATEGORIES } = await import("../tables/glyphs.ts");
      return structuredClone([...GLYPH_CATEGORIES]);
    },
    async getSpecialtySections(): Promise<SpecialtySection[]> {
      const { SPECIALTY_SECTIONS } = await import("../tables/specialty-sections.ts");
      return structuredClone([...SPECIALTY_SECTIONS]);
    },
  };
}

export type ClinicData = ReturnType<typeof createClinicSource>;
