// What the clinic shows on its public site and offers for booking.
import type { Area } from "../core/platform.ts";

/**
 * With `clinicId` as its key, `siteBrands` has at most one row for a clinic. A service needs its
 * minutes but may have no price, and a member of the team needs no seat. The defaults differ: a
 * new service is visible on the site, while a new member of the team is unpublished until somebody
 * changes that.
 */
export const publicSite: Area = {
  name: "public-site",
  tables: `
    create table if not exists siteBrands (
      clinicId text primary key references clinics (id), palette text, brandGrade json,
      phone text not null default '', enDisabled boolean not null default false
    ) without rowid;
    create table if not exists siteServices (
      id text primary key, clinicId text not null references clinics (id), nameEn text not null, nameAr text not null,
      descEn text not null default '', descAr text not null default '', mins integer not null, priceIqd integer,
      siteVisible boolean not null default true, archived boolean not null default false, sortOrder integer not null
    );
    create table if not exists siteTeam (
      id text primary key, clinicId text not null references clinics (id), staffId text references seats (id),
      nameEn text not null, nameAr text not null, serviceIds json, availability json,
      published boolean not null default false, archived boolean not null default false, sortOrder integer not null
    );
  `,
};
