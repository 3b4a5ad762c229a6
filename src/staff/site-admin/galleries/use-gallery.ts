// The pictures of a service or of a post, with everything that is written for them: one write at a time, while pictures may
// be uploaded beside it.
import { type ImageChanges, sendSiteContent, sitePath } from "../../../data/api/site-content.ts";
import type { Id } from "../../../data/records/session.ts";
import type { RevisionEntity, SiteGalleryImage } from "../../../data/records/site.ts";
import { withItem } from "../../../data/with-item.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { useMoves } from "../../staff-kit/order/use-moves.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { changeSiteRead, noteRevised, readSite, useSiteRead } from "../parts/site-reads.ts";
import { useChosenPictures } from "../parts/use-chosen-pictures.ts";
import { usePictures } from "../parts/use-pictures.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { useWhyNotSaved } from "../parts/use-why-not-saved.ts";

export type GalleryKind = {
  ownerId: Id;
  list: "services" | "posts";
  entity: RevisionEntity;
  patch: (ownerId: Id, items: ImageChanges[]) => Promise<unknown>;
};

export type Gallery = ReturnType<typeof useGallery>;

/**
 * Keeps one read of the pictures as the source for everything shown. A write that succeeds is
 * applied to that read directly, and one that fails leads to a reload. Uploads don't pass through
 * run, so they neither wait for a write nor block one.
 */
export function useGallery({ ownerId, list, entity, patch }: GalleryKind) {
  const { showToast } = useStaff();
  const t = useSiteTexts();
  const path = sitePath(list, ownerId, "images");
  const read = useSiteRead<SiteGalleryImage[]>(path);
  const pictures = usePictures();
  const { busy, run } = useOneWrite();
  const quick = useGuardedWrite();
  const tell = useWhyNotSaved();
  const images = read.value ?? [];

  // Caption changes, archiving, moves and added pictures all end here, so the shown list and the
  // note that this kind of content was revised can't drift apart.
  function show(update: (images: SiteGalleryImage[]) => SiteGalleryImage[]): void {
    changeSiteRead(path, update);
    noteRevised(entity);
  }

  // Throws when the patch fails, before anything is shown. Whoever calls it has to go through run
  // or write, since it doesn't check for another write itself.
  async function change(id: Id, changes: Partial<SiteGalleryImage> & { seen?: object }): Promise<void> {
    await patch(ownerId, [{ id, ...changes }]);
    // seen travels with the request but is no field of a picture, so it is kept out of the shown
    // one.
    const { seen: _, ...fields } = changes;
    show((all) => all.map((image) => (image.id === id ? { ...image, ...fields } : image)));
  }

  /** Unless something else is being written. Answers whether it was saved. */
  async function write(work: () => Promise<unknown>): Promise<boolean> {
    // False means the write was tried and failed. No value at all means that it didn't run, in
    // which case nothing can have changed and no reload is needed.
    const isSaved = await run(() => quick.save(work, tell));
    // Perhaps only the answer was lost.
    if (isSaved === false) void read.reload();
    return isSaved ?? false;
  }

  const { ordered, isMoving, move } = useMoves<SiteGalleryImage>({
    isMovable: ({ archived }) => !archived,
    // Reads the list at the moment of the move, not the one from the last render, which an upload
    // may have outdated.
    read: () => readSite<SiteGalleryImage[]>(path),
    store: (moved) =>
      patch(
        ownerId,
        moved.map(({ id, sortOrder }) => ({ id, sortOrder })),
      ),
    // What is passed here replaces the whole list, archived pictures included.
    show: (moved) => show(() => moved),
    write,
  });

  const chosen = useChosenPictures(path, pictures, async (mediaId, clientRef) => {
    const fields = { mediaId, captionEn: "", captionAr: "", clientRef };
    try {
      const made = await sendSiteContent<SiteGalleryImage>("POST", path, fields);
      // Without the stored picture there is no id to show it under, so an empty answer counts as a
      // failure.
      if (!made) throw new Error(`POST ${path} → no answer`);
      // Comes before show, so that the new row finds its preview under the new id as soon as it
      // appears.
      pictures.keepAs(made.id, mediaId);
      show((all) => withItem(all, made));
    } catch (error) {
      // The picture may have been stored all the same, so the list is read again. The error is
      // passed on for the chosen pictures to report.
      void read.reload();
      throw error;
    }
  });

  return {
    read,
    active: ordered(images),
    archived: images.filter(({ archived }) => archived),
    busy,
    isMoving,
    move,
    /** For a write that tells by itself when it fails, with the words of `tell`. */
    run,
    tell,
    change,
    // Also brings a picture back, with archived false. A failure is told inside write, so just the
    // success is left to tell here.
    async archive(id: Id, archived: boolean): Promise<void> {
      if (await write(() => change(id, { archived }))) showToast(t.webSaved);
    },
    chosen,
    previewOf: pictures.previewOf,
  };
}
