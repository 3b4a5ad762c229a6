// What visitors of the clinic's public site may see at this moment, and nothing else.
import type { Platform } from "../../core/platform.ts";
import { siteBrandOf } from "./brand-record.ts";
import { type Content, contentOf } from "./content-records.ts";

type Table = keyof Content;

export type PublicContent = ReturnType<typeof publicContentOf>;

export function publicContentOf(platform: Platform, clinicId: string) {
  const kept = <Name extends Table>(table: Name) =>
    contentOf(platform, clinicId, table).filter(({ archived }) => !archived);
  const images = kept("siteImages");
  const comments = kept("siteComments").filter(({ published }) => published);
  return {
    brand: siteBrandOf(platform, clinicId),
    services: kept("siteServices")
      .filter(({ siteVisible }) => siteVisible)
      .map((service) => ({ ...service, images: images.filter(({ serviceId }) => serviceId === service.id) })),
    posts: kept("sitePosts")
      .filter(({ published }) => published)
      .map((post) => ({ ...post, images: images.filter(({ postId }) => postId === post.id) })),
    team: kept("siteTeam")
      .filter(({ published }) => published)
      .map((member) => ({ ...member, comments: comments.filter(({ teamId }) => teamId === member.id) })),
    results: kept("siteResults").filter(({ published, consentConfirmed }) => published && consentConfirmed),
  };
}

/** The ids of all pictures in it. */
export function picturesIn({ brand, services, posts, team, results }: PublicContent): Set<string> {
  const { logoMediaId, heroMediaId, iconMedia, appGallery } = brand;
  const all = [
    ...[logoMediaId, heroMediaId, iconMedia?.i192, iconMedia?.i512, ...appGallery],
    ...[...services, ...posts].flatMap(({ images }) => images.map(({ mediaId }) => mediaId)),
    ...team.map(({ photoMediaId }) => photoMediaId),
    ...results.flatMap(({ beforeMediaId, afterMediaId }) => [beforeMediaId, afterMediaId]),
  ];
  return new Set(all.filter((id) => typeof id === "string"));
}
