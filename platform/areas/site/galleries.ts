// The pictures of services and posts, with their captions.
import { CAPTION_TEXT } from "../../../src/data/tables/site-limits.ts";
import { anyObject, flag, listOf, readFields, readGiven, text } from "../../core/fields.ts";
import type { Platform } from "../../core/platform.ts";
import { notFound } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { besideUnseen } from "../../core/seen-texts.ts";
import type { Staff } from "../staff/staff-access.ts";
import { order } from "./content-kinds.ts";
import { type Content, contentColumns } from "./content-records.ts";
import { recordSitePicture } from "./site-media.ts";

export type GalleryImage = Pick<
  Content["siteImages"],
  "id" | "mediaId" | "captionEn" | "captionAr" | "archived" | "sortOrder"
>;

/** The column that names the gallery's owner. */
const OWNER = { siteServices: "serviceId", sitePosts: "postId" } as const;

/** Of a service or of a post. */
export const galleryOf = ({ store }: Platform, ownerId: string): GalleryImage[] =>
  store
    .all<Content["siteImages"]>(
      `select ${contentColumns.siteImages.join(", ")} from siteImages
       where serviceId = :ownerId or postId = :ownerId order by sortOrder, rowid`,
      { ownerId },
    )
    .map(({ serviceId: _service, postId: _post, ...image }) => image);

const captions = { captionEn: text(CAPTION_TEXT), captionAr: text(CAPTION_TEXT) };

/** Answers the new picture's id. */
export function makeImage(
  { platform, who, path, body }: Call<Staff, `${string}/:id/images`>,
  table: keyof typeof OWNER,
): string {
  const { id: ownerId } = path;
  const { mediaId, ...texts } = readFields(body, { mediaId: text(100), ...captions });
  const id = crypto.randomUUID();
  // Archived pictures count too, so a restored one doesn't share its place with a newer one. An
  // empty gallery gives 0, and the first picture gets place 1.
  const last = Math.max(0, ...galleryOf(platform, ownerId).map(({ sortOrder }) => sortOrder));
  // Only the column of the gallery's owner is filled, chosen by the table. That the owner belongs
  // to the clinic isn't checked here: the caller has to do it, as `revise` does.
  platform.store.insert("siteImages", {
    ...texts,
    id,
    clinicId: who.clinicId,
    mediaId: recordSitePicture(platform, who.clinicId, mediaId),
    [OWNER[table]]: ownerId,
    sortOrder: last + 1,
  });
  return id;
}

/**
 * The picture itself isn't among them, so a change can't swap it. Replacing one means archiving it
 * and adding another.
 */
const changes = { ...captions, archived: flag, ...order };

/** Answers the whole gallery. */
export function changeGallery({
  platform,
  path,
  body,
  isRepeated,
}: Call<Staff, `${string}/:id/images`>): GalleryImage[] {
  const { id: ownerId } = path;
  // A repetition is treated as a list without items, so it writes nothing and still answers the
  // present gallery.
  const { items } = isRepeated ? { items: [] } : readFields(body, { items: listOf(anyObject, 1) });
  const images = galleryOf(platform, ownerId);
  for (const item of items) {
    // Searched only within this gallery, so a picture of another post isn't found even if its id
    // exists.
    const image = images.find(({ id }) => id === item.id);
    if (!image) throw notFound();
    // Each item carries its own seen texts, so one outdated caption is noticed without regard to
    // the others.
    platform.store.update("siteImages", image.id, besideUnseen(item, image, readGiven(item, changes)));
  }
  return galleryOf(platform, ownerId);
}

/** Puts the gallery back as it was in an older version. Pictures that came later are archived. */
export function bringBackGallery(platform: Platform, ownerId: string, images: GalleryImage[]): void {
  const { store } = platform;
  // Collected before anything is written, as the list of pictures that may be touched.
  const ids = galleryOf(platform, ownerId).map(({ id }) => id);
  // Archives all first; the loop then gives the pictures of the version their own state again.
  // With First and Second in the version and Third added later, only Third stays archived, and its
  // row is kept so that a later version can bring it back.
  store.run("update siteImages set archived = true where serviceId = :ownerId or postId = :ownerId", {
    ownerId,
  });
  for (const { id, captionEn, captionAr, archived, sortOrder } of images) {
    // A version out of an archive may name any.
    if (ids.includes(id)) store.update("siteImages", id, { captionEn, captionAr, archived, sortOrder });
  }
}
