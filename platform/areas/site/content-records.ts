// What a clinic's editors write for its public site: services, posts, team, patients' opinions, cases before and after, and
// the pictures of services and posts. Here are the tables and how they are read; `content.ts` changes them.
import type {
  SiteGalleryImage,
  SitePost,
  SiteResult,
  SiteService,
  SiteTeamMember,
  TeamComment,
} from "../../../src/data/records/site.ts";
import type { Platform } from "../../core/platform.ts";

/**
 * `if not exists` leaves a table that is already there as it is, so a column added to this text
 * doesn't reach a database that was created before. Columns that are `not null` without a default,
 * such as `sortOrder`, must be given with every insert. Services are visible from the start, while
 * posts, team, opinions and cases stay hidden until `published` is set. The four indexes are on
 * the columns that hold an upload's key, so that the records using a picture can be found without
 * reading whole tables.
 */
export const contentTables = `
  create table if not exists siteServices (
    id text primary key, clinicId text not null references clinics (id), nameEn text not null, nameAr text not null,
    descEn text not null default '', descAr text not null default '', mins integer not null, priceIqd integer,
    siteVisible boolean not null default true, archived boolean not null default false, sortOrder integer not null
  );
  create table if not exists siteTeam (
    id text primary key, clinicId text not null references clinics (id), staffId text references seats (id),
    nameEn text not null, nameAr text not null, serviceIds json, availability json,
    titleEn text not null default '', titleAr text not null default '', bioEn text not null default '',
    bioAr text not null default '', credentialsEn text not null default '', credentialsAr text not null default '',
    yearsExperience integer, photoMediaId text references uploads (key),
    published boolean not null default false, archived boolean not null default false, sortOrder integer not null
  );
  create table if not exists sitePosts (
    id text primary key, clinicId text not null references clinics (id), kind text not null, titleEn text not null,
    titleAr text not null, bodyEn text not null, bodyAr text not null,
    published boolean not null default false, archived boolean not null default false, sortOrder integer not null
  );
  create table if not exists siteComments (
    id text primary key, clinicId text not null references clinics (id), teamId text not null references siteTeam (id),
    authorName text not null, bodyEn text not null, bodyAr text not null, rating integer,
    featured boolean not null default false,
    published boolean not null default false, archived boolean not null default false, sortOrder integer not null
  );
  create table if not exists siteResults (
    id text primary key, clinicId text not null references clinics (id), titleEn text not null, titleAr text not null,
    captionEn text not null, captionAr text not null, serviceId text references siteServices (id),
    beforeMediaId text references uploads (key), afterMediaId text references uploads (key),
    consentConfirmed boolean not null default false,
    published boolean not null default false, archived boolean not null default false, sortOrder integer not null
  );
  -- Of a service or of a post.
  create table if not exists siteImages (
    id text primary key, clinicId text not null references clinics (id), serviceId text references siteServices (id),
    postId text references sitePosts (id), mediaId text not null references uploads (key),
    captionEn text not null, captionAr text not null,
    archived boolean not null default false, sortOrder integer not null
  );
  create index if not exists sitePictures on siteImages (mediaId);
  create index if not exists sitePortraits on siteTeam (photoMediaId);
  create index if not exists picturesBefore on siteResults (beforeMediaId);
  create index if not exists picturesAfter on siteResults (afterMediaId);
`;

/** The records by their tables. `clinicId` and, for opinions and pictures, what they belong to, are columns too. */
export type Content = {
  /**
   * Has `siteVisible` where the other listed kinds have `published`.
   */
  siteServices: SiteService;
  /**
   * One title may be an empty string but not null; `settle` in `content-kinds.ts` refuses a post
   * that has neither.
   */
  sitePosts: SitePost;
  /**
   * The table also has `staffId`, `serviceIds` and `availability`, which `contentColumns` leaves
   * out, so `contentOf` doesn't return them.
   */
  siteTeam: SiteTeamMember;
  /**
   * Needed to tell whose opinion it is, since `contentOf` reads the opinions on all of a clinic's
   * team together.
   */
  siteComments: TeamComment & { teamId: string };
  /**
   * A case is stored as published only with consent: when `settle` finds none that covers the
   * photos, it refuses to publish or sets both flags to false.
   */
  siteResults: SiteResult;
  /**
   * Pictures are left out of `ListTable`, so they have no entry among the content kinds and no
   * `settle`.
   */
  siteImages: SiteGalleryImage & {
    /**
     * The key of the upload, not the id of this record: one upload can be used by several records.
     */
    mediaId: string;
    /**
     * Null for a picture of a post, as `postId` is for one of a service. The table itself doesn't
     * enforce that exactly one of them is set.
     */
    serviceId: string | null;
    postId: string | null;
  };
};

/**
 * `contentOf` joins these names into its select, so they must be columns of the table and may
 * never come from a request. The type refuses a name that the record doesn't have, but it doesn't
 * notice one that is left out: that field would be undefined when read, although its type says
 * otherwise. A new field therefore needs its place in the record's type, in `contentTables` and
 * here.
 */
export const contentColumns: { [Table in keyof Content]: (keyof Content[Table] & string)[] } = {
  siteServices: [
    ...(["id", "nameEn", "nameAr", "descEn", "descAr", "mins", "priceIqd"] as const),
    ...(["siteVisible", "archived", "sortOrder"] as const),
  ],
  sitePosts: [
    ...(["id", "kind", "titleEn", "titleAr", "bodyEn", "bodyAr"] as const),
    ...(["published", "archived", "sortOrder"] as const),
  ],
  siteTeam: [
    ...(["id", "nameEn", "nameAr", "titleEn", "titleAr", "bioEn", "bioAr", "credentialsEn"] as const),
    ...(["credentialsAr", "yearsExperience", "photoMediaId", "published", "archived", "sortOrder"] as const),
  ],
  siteComments: [
    ...(["id", "teamId", "authorName", "bodyEn", "bodyAr", "rating", "featured"] as const),
    ...(["published", "archived", "sortOrder"] as const),
  ],
  siteResults: [
    ...(["id", "titleEn", "titleAr", "captionEn", "captionAr", "serviceId", "beforeMediaId"] as const),
    ...(["afterMediaId", "consentConfirmed", "published", "archived", "sortOrder"] as const),
  ],
  siteImages: [
    ...(["id", "mediaId", "serviceId", "postId", "captionEn", "captionAr"] as const),
    ...(["archived", "sortOrder"] as const),
  ],
};

/** The clinic's records in this table by their order, archived ones too unless a condition leaves them out. */
export const contentOf = <Table extends keyof Content>(
  { store }: Pick<Platform, "store">,
  clinicId: string,
  table: Table,
  condition = "true",
): Content[Table][] =>
  store.all<Content[Table]>(
    `select ${contentColumns[table].join(", ")} from ${table}
     where clinicId = ? and ${condition} order by sortOrder, rowid`,
    clinicId,
  );
