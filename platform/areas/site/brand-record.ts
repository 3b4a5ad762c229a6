// The clinic's brand as its editors see it. Names and city are the clinic's own, the phone stands with the site's colours,
// and the rest are values of the clinic. `brand.ts` changes it.
import type { Clinic } from "../../../src/data/records/session.ts";
import type { BrandDraft, SiteBrand } from "../../../src/data/records/site.ts";
import { readClinicValue, writeClinicValue } from "../../core/clinic-values.ts";
import type { Platform } from "../../core/platform.ts";
import { notFound } from "../../core/refusal.ts";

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
  | "iconMedia"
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
  const logo = logoMediaId(platform, clinicId);
  return {
    clinicId,
    ...known,
    nameEn,
    phone: phone ?? "",
    ...NOTHING,
    ...readClinicValue<Partial<BrandTexts>>(platform, clinicId, "siteBrand", {}),
    logoMediaId: logo,
    iconMedia: appIcons(platform, clinicId)[logo ?? ""] ?? null,
  };
}

export function changeBrandTexts(platform: Platform, clinicId: string, changes: Partial<BrandTexts>): void {
  const before = readClinicValue<Partial<BrandTexts>>(platform, clinicId, "siteBrand", {});
  writeClinicValue(platform, clinicId, "siteBrand", { ...before, ...changes });
}

/** The id of the logo's file; null when the clinic has none. */
export const logoMediaId = (platform: Platform, clinicId: string): string | null =>
  readClinicValue<string | null>(platform, clinicId, "logo", null);

export const setLogo = (platform: Platform, clinicId: string, mediaId: string | null): void =>
  writeClinicValue(platform, clinicId, "logo", mediaId);

type Icons = NonNullable<SiteBrand["iconMedia"]>;

/** By the logo that they were drawn from: another logo never shows them, and they come back with their own. */
const appIcons = (platform: Platform, clinicId: string): Record<string, Icons> =>
  readClinicValue(platform, clinicId, "appIcons", {});

/** Of the present logo. Without one there is nothing to make icons of. */
export function setAppIcons(platform: Platform, clinicId: string, icons: Icons): void {
  const logo = logoMediaId(platform, clinicId);
  if (!logo) return;
  writeClinicValue(platform, clinicId, "appIcons", { ...appIcons(platform, clinicId), [logo]: icons });
}

/** Changes that visitors don't see yet. */
export const brandDraftOf = (platform: Platform, clinicId: string): BrandDraft | null =>
  readClinicValue<BrandDraft | null>(platform, clinicId, "siteBrandDraft", null);

export const setBrandDraft = (platform: Platform, clinicId: string, draft: BrandDraft | null): void =>
  writeClinicValue(platform, clinicId, "siteBrandDraft", draft);
