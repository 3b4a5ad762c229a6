// Which texts of the brand the editor shows, and where.
import type { SiteBrand, SocialSite } from "../../../data/records/site.ts";
import { BRAND_TEXTS } from "../../../data/tables/site-limits.ts";
import type { useSiteTexts } from "../parts/use-site-texts.ts";

/**
 * Taken from the table of limits, so a text added there joins the form's type and `FORM_FIELDS` by
 * itself.
 */
type BrandText = keyof typeof BRAND_TEXTS;

/** What is saved together. Pictures are saved by themselves. */
export type BrandForm = Pick<SiteBrand, BrandText | "valuesList" | "stats" | "socials">;

/**
 * `Object.keys` answers plain strings, hence the cast. The three fields that aren't texts are
 * listed by hand and must match `BrandForm`, as the compiler won't notice one that is left out.
 */
const FORM_FIELDS = [...Object.keys(BRAND_TEXTS), "valuesList", "stats", "socials"] as (keyof BrandForm)[];

/**
 * Narrows a brand to what the form may change, so picture ids count neither as edits nor as
 * changes to send. The copy is shallow: lists and `socials` are still the brand's own objects.
 */
export const formOf = (brand: SiteBrand): BrandForm =>
  Object.fromEntries(FORM_FIELDS.map((name) => [name, brand[name]])) as BrandForm;

type Label = keyof ReturnType<typeof useSiteTexts>;

/**
 * Labels are keys of the site's texts and not the words themselves, so one row serves both
 * languages of the editor.
 */
export type TextRow = {
  label: Label;
  names: readonly [english: BrandText, arabic: BrandText];
  placeholder?: Label;
  /** For longer texts: it is at least so high. */
  rows?: number;
  /** Stands below the fields. */
  hint?: Label;
};

export const NAME: TextRow = { label: "wbName", names: ["nameEn", "nameAr"] };
export const CITY: TextRow = { label: "wbCity", names: ["city", "cityAr"] };

export const HERO: TextRow[] = [
  { label: "wbTagline", names: ["taglineEn", "taglineAr"] },
  { label: "wbHero", names: ["heroEn", "heroAr"] },
  { label: "wbHeroSub", names: ["heroSubEn", "heroSubAr"], rows: 2 },
  { label: "wbAbout", names: ["aboutEn", "aboutAr"], rows: 5 },
];

export const MISSION: TextRow[] = [
  { label: "wbMission", names: ["missionEn", "missionAr"], rows: 4, placeholder: "wbMissionPh" },
];

export const ADDRESS: TextRow[] = [
  { label: "wbAddress", names: ["addressEn", "addressAr"], rows: 2 },
  { label: "wbHours", names: ["hoursEn", "hoursAr"], hint: "wbHoursHint" },
];

/**
 * As a `Record`, it fails to compile when a site is added to `SocialSite` without a label.
 */
export const SOCIALS: Record<SocialSite, Label> = {
  facebook: "wbSocialFacebook",
  instagram: "wbSocialInstagram",
  whatsapp: "wbSocialWhatsapp",
  tiktok: "wbSocialTiktok",
  x: "wbSocialX",
};
