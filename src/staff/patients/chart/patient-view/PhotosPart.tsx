// The patient's photos with their marks, album by album, in the order in which the patient sees them.

import { useState } from "react";
import type { PatientViewImage } from "../../../../data/records/portal.ts";
import type { Id } from "../../../../data/records/session.ts";
import { inLanguage } from "../../../../data/tables/in-language.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { openedIntoView } from "../../../../kit/into-view.ts";
import { AnnotatedImage } from "../../../../shell/images/AnnotatedImage.tsx";
import { MoveButtons } from "../../../staff-kit/order/MoveButtons.tsx";
import { useClinicReadWhen } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { captionOf } from "../media/gallery/stored-media.ts";
import { MediaLightbox } from "../media/lightbox/MediaLightbox.tsx";
import { SEEN_ELSEWHERE } from "../media/seen-elsewhere.ts";
import { MediaUploader } from "../media/upload/MediaUploader.tsx";
import { useViewCopy } from "./copy.ts";
import styles from "./PhotosPart.module.css";
import { ItemList, ViewItem, type ViewPart, ViewSection } from "./ViewSection.tsx";

/**
 * The gallery is one flat list that is grouped by album for the screen. Readers get the visible
 * photos, editors get the hidden ones too, in their places. The lightbox hangs below the list and
 * not inside a row, so it can outlive the row that opened it.
 */
export function PhotosPart({ patientId, ...part }: ViewPart & { patientId: Id }) {
  const { lang, isAr } = useStaff();
  const copy = useViewCopy();
  const [isUploading, setUploading] = useState(false);
  // The whole photo is kept and not just its id, so that there is something to fall back on when a
  // later gallery no longer has it.
  const [opened, setOpened] = useState<PatientViewImage | null>(null);
  const { gallery } = part.view.sections;
  // Only the file's own list says when a photo was added.
  const isOfFile = opened?.albumId === "media";
  // Until the file's list has arrived, or when it lacks the photo, this is undefined and the
  // lightbox gets no `addedAt`. With nothing opened, `isOfFile` is false and the list is not asked
  // for.
  const file = useClinicReadWhen(isOfFile, "getMedia", patientId).last?.find(({ id }) => id === opened?.id);
  // It stays open, with what is being drawn on it, when a later reading lacks the gallery.
  const open = gallery.find(({ id }) => id === opened?.id) ?? opened;
  // Counts single entries, so a photo that is visible in two albums counts twice in the section's
  // number.
  const seen = gallery.filter(({ visible }) => visible);
  // Compares by `src` and not by id, because the same photo has a separate entry in each album. If
  // the entry in "media" is hidden and one in a series is visible, both answer true here. The
  // lightbox takes its `mediaShared` from this as well.
  const isSeen = ({ src }: PatientViewImage) => seen.some((image) => image.src === src);
  // The same photo may stand in the gallery and in a series.
  const hidden = new Set(gallery.filter((image) => !isSeen(image)).map(({ src }) => src)).size;
  // Hidden photos stay among the others while editing, because a move sends the ids of the whole
  // album. With only the visible ones listed, the new order would lack the rest.
  const listed = part.isEditing ? gallery : seen;
  // Photos keep the gallery's order within their group, and a group exists only if it has a photo.
  // The cast drops the `undefined` that the type of `groupBy` allows for absent keys.
  const albums = Object.values(Object.groupBy(listed, ({ albumId }) => albumId)) as PatientViewImage[][];
  return (
    <ViewSection
      {...part}
      name="gallery"
      count={seen.length}
      isEmpty={listed.length === 0}
      list={albums.map((album) => {
        // The first photo is there for certain, since groups are never empty. It speaks for the
        // album: each photo carries the titles of its album. The heading is left out when there is
        // just one album.
        const [{ albumId, albumTitle, albumTitleAr }] = album as [PatientViewImage];
        return (
          <div key={albumId} className={styles.album} data-pv-album={albumId}>
            {albums.length > 1 && (
              <h4>
                <bdi>{inLanguage(albumTitle, albumTitleAr, isAr)}</bdi>
              </h4>
            )}
            <ItemList>
              {album.map((image) => (
                <Photo
                  key={image.id}
                  {...part}
                  image={image}
                  album={album}
                  isSeen={isSeen(image)}
                  onOpen={() => setOpened(image)}
                />
              ))}
            </ItemList>
          </div>
        );
      })}
    >
      {part.isEditing && (
        <>
          {hidden > 0 && (
            <p className={styles.hidden}>
              {copy.hiddenTray}: {hidden}
            </p>
          )}
          <button
            type="button"
            data-btn="back"
            className={styles.upload}
            data-pv-action="toggle-upload"
            aria-expanded={isUploading}
            onClick={() => setUploading(!isUploading)}
          >
            <Icon name="upload" /> {isUploading ? copy.closeUpload : copy.upload}
          </button>
          {isUploading && (
            <div ref={openedIntoView} className={styles.uploader}>
              <MediaUploader patientId={patientId} />
            </div>
          )}
        </>
      )}
      {open && (
        <MediaLightbox
          // A photo of a progress series has no record of its own for marks. It shows those that the patient sees.
          {...(open.albumId === "media" ? { mediaId: open.id } : { mediaId: null, marks: open.annotations })}
          src={open.src}
          alt={captionOf(open, lang) || copy.gallery}
          mediaShared={isSeen(open)}
          addedAt={file?.createdAt}
          onClose={() => setOpened(null)}
        />
      )}
    </ViewSection>
  );
}

type PhotoProps = ViewPart & {
  image: PatientViewImage;
  /**
   * The photos as listed. While editing that is the complete album, which `changes.move` relies
   * on; in reading mode hidden ones are missing, but then ViewItem doesn't render the move
   * buttons.
   */
  album: PatientViewImage[];
  /** By the patient, here or in another album. */
  isSeen: boolean;
  onOpen: () => void;
};

/**
 * Two kinds of visibility meet here. `image.visible` belongs to this entry and decides what the
 * button does, while `isSeen` asks whether the picture reaches the patient by any entry. When the
 * first is false and the second true, a line says that the patient still sees the picture
 * elsewhere, so hiding this entry alone did not take it away.
 */
function Photo({ image, album, isSeen, onOpen, ...part }: PhotoProps) {
  const { lang } = useStaff();
  const copy = useViewCopy();
  const { view, changes } = part;
  const elsewhere = SEEN_ELSEWHERE[lang];
  // May be empty. Then the alternative text and the label for opening use the gallery's name, so
  // that a screen reader has something to say, and the visible line shows a dash.
  const caption = captionOf(image, lang);
  // The turn belongs to the album and not to the photo. While one photo moves, the buttons of its
  // neighbours rest too, since their next order has to start from the result of this one.
  const isMoving = changes.isMoving(image.albumId);
  // An order is made of all photos of the album.
  const isKnown = !view.partialSections.includes("gallery");
  // `onMove` passes `follow` on to `changes.move`, which calls it after the save and just before
  // the list changes.
  return (
    <ViewItem
      {...part}
      shelf="gallery"
      item={image}
      marks={{ "data-pv-image": image.id, "data-pv-visible": image.visible ? "1" : "0" }}
      actions={
        <MoveButtons
          item={image}
          among={album}
          isResting={!isKnown || isMoving}
          onMove={(by, _, follow) => changes.move(album, image, by, follow)}
          look="plain"
          names={copy}
          upMarks={{ "data-pv-action": "move-up" }}
          downMarks={{ "data-pv-action": "move-down" }}
        />
      }
    >
      <div className={styles.photo}>
        <span data-pv-action="open-image">
          <AnnotatedImage
            src={image.src}
            alt={caption || copy.gallery}
            annotations={image.annotations ?? []}
            className={styles.picture}
            onActivate={onOpen}
            activateLabel={`${copy.open}: ${caption || copy.gallery}`}
          />
        </span>
        <div>
          <bdi>{caption || "—"}</bdi>
          {isSeen && !image.visible && (
            <p className={styles.elsewhere}>
              {image.albumId === "media" ? elsewhere.inSeries : elsewhere.inGallery}
            </p>
          )}
        </div>
      </div>
    </ViewItem>
  );
}
