// How long the texts of the public site may be. Forms keep to it, and the platform refuses what is longer.

export const BRAND_TEXTS = {
  nameEn: 120,
  nameAr: 120,
  city: 80,
  cityAr: 80,
  phone: 40,
  email: 200,
  taglineEn: 200,
  taglineAr: 200,
  heroEn: 200,
  heroAr: 200,
  heroSubEn: 400,
  heroSubAr: 400,
  aboutEn: 4000,
  aboutAr: 4000,
  missionEn: 4000,
  missionAr: 4000,
  addressEn: 300,
  addressAr: 300,
  hoursEn: 200,
  hoursAr: 200,
  mapUrl: 600,
} as const;

/** Of each value, each stat and each social link. */
export const VALUE_TEXT = 200;
export const STAT_TEXT = 60;
export const SOCIAL_LINK = 300;

export const MAX_VALUES = 12;
export const MAX_STATS = 6;
export const MAX_APP_GALLERY = 24;

export const SERVICE_TEXTS = { nameEn: 120, nameAr: 120, descEn: 1000, descAr: 1000 } as const;
export const POST_TEXTS = { titleEn: 200, titleAr: 200, bodyEn: 8000, bodyAr: 8000 } as const;
export const CAPTION_TEXT = 300;
export const TEAM_TEXTS = {
  nameEn: 120,
  nameAr: 120,
  titleEn: 160,
  titleAr: 160,
  bioEn: 6000,
  bioAr: 6000,
  credentialsEn: 300,
  credentialsAr: 300,
} as const;
export const MAX_YEARS = 90;
export const COMMENT_TEXTS = { authorName: 120, bodyEn: 2000, bodyAr: 2000 } as const;
export const RESULT_TEXTS = { titleEn: 160, titleAr: 160, captionEn: 600, captionAr: 600 } as const;
