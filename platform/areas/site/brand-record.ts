// The clinic's brand as its editors see it. Names and city are the clinic's own, the logo is that of the settings, and the
// rest is one value of the clinic.
import type { Clinic } from "../../../src/data/records/session.ts";
import type { SiteBrand } from "../../../src/data/records/site.ts";
import { readClinicValue, writeClinicValue } from "../../core/clinic-values.ts";
import type { Platform } from "../../core/platform.ts";
import { notFound } from "../../core/refusal.ts";
import { logoMediaId } from "../clinic/clinic-logo.ts";

/** What is stored as the clinic's value "siteBrand". */
export type BrandTexts = Omit<
  SiteBrand,
  | "clinicId"
  | "palette"
  | "brandGrade"
  | "nameEn"
  | "nameAr"
  | "city"
  | "cityAr"
  | "phone"
  | "logoMediaId"
  | "appGalleryUrls"
>;

const NOTHING: BrandTexts = {
  email: "",
  taglineEn: "",
  taglineAr: "",
  heroEn: "",
  heroAr: "",
  heroSubEn: "",
  heroSubAr: "",
  aboutEn: "",
  aboutAr: "",
  missionEn: "",
  missionAr: "",
  valuesList: [],
  stats: [],
  socials: {},
  addressEn: "",
  addressAr: "",
  hoursEn: "",
  hoursAr: "",
  mapUrl: "",
  heroMediaId: null,
  iconMedia: null,
  appGallery: [],
};

/** Without the addresses of the gallery's pictures, which only editors need. */
export function siteBrandOf(platform: Platform, clinicId: string): Omit<SiteBrand, "appGalleryUrls"> {
  const clinic = platform.store.get<
    Pick<Clinic, "name" | "nameAr" | "city" | "cityAr"> &
      Pick<SiteBrand, "palette" | "brandGrade"> & { phone: string | null }
  >(
    `select name, nameAr, city, cityAr, palette, brandGrade, phone
     from clinics left join siteBrands on clinicId = id where id = ?`,
    clinicId,
  );
  if (!clinic) throw notFound();
  const { name: nameEn, phone, ...known } = clinic;
  return {
    clinicId,
    ...known,
    nameEn,
    phone: phone ?? "",
    ...NOTHING,
    ...readClinicValue<Partial<BrandTexts>>(platform, clinicId, "siteBrand", {}),
    logoMediaId: logoMediaId(platform, clinicId),
  };
}

export function changeBrandTexts(platform: Platform, clinicId: string, changes: Partial<BrandTexts>): void {
  const before = readClinicValue<Partial<BrandTexts>>(platform, clinicId, "siteBrand", {});
  writeClinicValue(platform, clinicId, "siteBrand", { ...before, ...changes });
}
