// What a clinic publishes on its public site, as its editors see it. All texts come in two languages.
import type { BrandGrade, Palette } from "./portal.ts";
import type { Id, Iso, Role } from "./session.ts";

export type SiteBrand = {
  clinicId: Id;
  palette: Palette | null;
  brandGrade?: BrandGrade | null;
  nameEn: string;
  nameAr: string;
  city: string;
  cityAr: string;
  phone: string;
  email: string;
  taglineEn: string;
  taglineAr: string;
  heroEn: string;
  heroAr: string;
  heroSubEn: string;
  heroSubAr: string;
  aboutEn: string;
  aboutAr: string;
  missionEn: string;
  missionAr: string;
  valuesList: BrandValue[];
  stats: BrandStat[];
  socials: Partial<Record<SocialSite, string>>;
  addressEn: string;
  addressAr: string;
  hoursEn: string;
  hoursAr: string;
  mapUrl: string;
  logoMediaId: Id | null;
  heroMediaId: Id | null;
  /** The logo as an app's icon, 192 and 512 pixels wide. */
  iconMedia: { i192: Id; i512: Id } | null;
  appGallery: Id[];
  /** Where editors see the gallery's pictures, also those that aren't published yet. */
  appGalleryUrls: Record<Id, string>;
};

export type BrandValue = { title_en: string; title_ar: string; desc_en: string; desc_ar: string };
export type BrandStat = { value: string; label_en: string; label_ar: string };

export const SOCIAL_SITES = ["facebook", "instagram", "whatsapp", "tiktok", "x"] as const;
export type SocialSite = (typeof SOCIAL_SITES)[number];

/** Changes of the brand that visitors don't see yet. Other clients may have staged more than the gallery. */
export type BrandDraft = { app_gallery?: Id[] | null; [other: string]: unknown };

type Listed = { id: Id; archived: boolean; sortOrder: number };

export type SiteService = Listed & {
  nameEn: string;
  nameAr: string;
  descEn: string;
  descAr: string;
  mins: number;
  /** Null: on request. */
  priceIqd: number | null;
  siteVisible: boolean;
};

/** A picture of a service or of a post. */
export type SiteGalleryImage = Listed & {
  mediaId?: Id;
  captionEn: string;
  captionAr: string;
};

export const POST_KINDS = ["post", "event", "procedure", "achievement"] as const;

export type SitePost = Listed & {
  kind: (typeof POST_KINDS)[number];
  titleEn: string;
  titleAr: string;
  bodyEn: string;
  bodyAr: string;
  published: boolean;
};

export type SiteTeamMember = Listed & {
  nameEn: string;
  nameAr: string;
  titleEn: string;
  titleAr: string;
  bioEn: string;
  bioAr: string;
  credentialsEn: string;
  credentialsAr: string;
  yearsExperience: number | null;
  photoMediaId?: Id | null;
  published: boolean;
};

/** In stars. */
export const RATINGS = [1, 2, 3, 4, 5] as const;

/** What a patient says about a member of the team. */
export type TeamComment = Listed & {
  authorName: string;
  bodyEn: string;
  bodyAr: string;
  rating: (typeof RATINGS)[number] | null;
  /** Also shown on the site's home page. */
  featured: boolean;
  published: boolean;
};

/** A case, before and after its treatment. */
export type SiteResult = Listed & {
  titleEn: string;
  titleAr: string;
  captionEn: string;
  captionAr: string;
  serviceId: Id | null;
  beforeMediaId: Id | null;
  afterMediaId: Id | null;
  /** The patient agrees that the photos are published. */
  consentConfirmed: boolean;
  published: boolean;
};

export const REVISION_ENTITIES = ["brand", "post", "team", "result", "service", "comment"] as const;
export type RevisionEntity = (typeof REVISION_ENTITIES)[number];

/** An earlier version of a record. */
export type SiteRevision = {
  id: Id;
  /** Of the service, post or person; empty for the brand. */
  name: string;
  nameAr: string;
  changedByName: string;
  changedByNameAr: string;
  createdAt: Iso;
  /** The changed fields, in snake case. */
  summary: string[];
  /** The record says the same today, so there is nothing to bring back. */
  standsNow?: boolean;
};

/** Somebody of the staff, and whether they may edit the site. */
export type ContentAdmin = {
  id: Id;
  fullName: string;
  fullNameAr: string;
  role: Role;
  /** Owns the clinic, and may always edit. */
  isSuperAdmin: boolean;
  flagOn: boolean;
  isContentAdmin: boolean;
};
