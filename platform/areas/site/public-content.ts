// What visitors of the clinic's public site may see at this moment, and nothing else.
import type { Iso } from "../../../src/data/records/session.ts";
import { dayKeyInTz } from "../../../src/data/tables/clinic-days.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import type { Platform } from "../../core/platform.ts";
import { siteBrandOf } from "./brand-record.ts";
import { type Content, contentOf } from "./content-records.ts";

/** Which records visitors see, as conditions. */
const SHOWN: Record<keyof Content, string> = {
  siteServices: "siteVisible and not archived",
  sitePosts: "published and not archived",
  siteTeam: "published and not archived",
  siteComments: "published and not archived",
  siteResults: "published and consentConfirmed and not archived",
  siteImages: "not archived",
};

export type PublicContent = ReturnType<typeof publicContentOf>;

export function publicContentOf(platform: Platform, clinicId: string) {
  const shown = <Table extends keyof Content>(table: Table) =>
    contentOf(platform, clinicId, table, SHOWN[table]);
  const images = shown("siteImages");
  const comments = shown("siteComments");
  const published = firstPublished(platform, clinicId);
  const zone = clinicZone(platform, clinicId);
  return {
    brand: siteBrandOf(platform, clinicId),
    services: shown("siteServices").map((service) => ({
      ...service,
      images: images.filter(({ serviceId }) => serviceId === service.id),
    })),
    posts: shown("sitePosts")
      .map((post) => ({ ...post, publishedAt: published.get(post.id) ?? "" }))
      .sort((one, other) => other.publishedAt.localeCompare(one.publishedAt))
      .map(({ publishedAt, ...post }) => ({
        ...post,
        publishedOn: publishedAt && dayKeyInTz(publishedAt, zone),
        images: images.filter(({ postId }) => postId === post.id),
      })),
    team: shown("siteTeam").map((member) => ({
      ...member,
      comments: comments.filter(({ teamId }) => teamId === member.id),
    })),
    results: shown("siteResults"),
  };
}

/** Posts with the instant of their first publication, where that is known. */
function firstPublished({ store }: Platform, clinicId: string): Map<string, Iso> {
  const versions = store.all<{ recordId: string; createdAt: Iso; summary: string[] }>(
    `select recordId, createdAt, summary from siteRevisions
     where clinicId = ? and entity = 'post' and standing ->> 'published' order by createdAt desc, rowid desc`,
    clinicId,
  );
  // Of each post the earliest comes last, and counts. One in which nothing changed tells how an older post stood before its
  // first noted change, and not since when.
  return new Map(
    versions.map(({ recordId, createdAt, summary }) => [recordId, summary.length > 0 ? createdAt : ""]),
  );
}

/** Whether the site shows this picture of the clinic. Browsers ask for many at once, so it doesn't read all content. */
export function isPublicPicture(platform: Platform, clinicId: string, mediaId: string): boolean {
  const { logoMediaId, heroMediaId, iconMedia, appGallery } = siteBrandOf(platform, clinicId);
  const ofBrand = [logoMediaId, heroMediaId, iconMedia?.i192, iconMedia?.i512, ...appGallery];
  if (ofBrand.includes(mediaId)) return true;
  const shown = platform.store.get(
    `select 1 from siteImages where mediaId = :mediaId and ${SHOWN.siteImages} and (
       exists (select 1 from siteServices where id = serviceId and ${SHOWN.siteServices})
       or exists (select 1 from sitePosts where id = postId and ${SHOWN.sitePosts}))
     union all
     select 1 from siteTeam where photoMediaId = :mediaId and ${SHOWN.siteTeam}
     union all
     select 1 from siteResults where (beforeMediaId = :mediaId or afterMediaId = :mediaId) and ${SHOWN.siteResults}`,
    { mediaId },
  );
  return shown !== undefined;
}
