// The photos of the patient's file that the clinic has shared.
import { useId } from "react";
import type { SharedImage } from "../../data/records/portal.ts";
import { mediaSrc } from "../../data/requests/addresses.ts";
import { Spinner } from "../../kit/Spinner.tsx";
import type { PortalTexts } from "../dictionary/en.ts";
import { RetryButton } from "../look/NoticeBox.tsx";
import { ppEmpty, ppType } from "../look/style-tokens.ts";
import styles from "./Gallery.module.css";
import { galleryAlt } from "./plan-rows.ts";
import { type OpenPhotos, SharedPhoto } from "./SharedPhoto.tsx";

/**
 * Shown however many albums failed; their number goes only into a data attribute.
 */
const INCOMPLETE = {
  en: "Some photos could not be loaded right now — what you see here is complete; the rest will appear on refresh",
  ar: "تعذّر تحميل بعض الصور الآن — ما ظهر هنا مكتمل، والباقي سيظهر عند التحديث",
};

type GalleryProps = {
  isAr: boolean;
  t: PortalTexts;
  /**
   * Each `id` is the key of its tile, so no two may be the same.
   */
  images: SharedImage[];
  /** How many albums could not be read. */
  failedReads: number;
  /**
   * Meanwhile a spinner takes the place of the retry button, so nobody can ask twice. It has no
   * effect while `failedReads` is 0.
   */
  isReading: boolean;
  onReadAgain: () => void;
  onZoom: OpenPhotos;
};

/**
 * The notice and the tiles are independent: with one album unread and five photos, both show. The
 * words for an empty gallery need no photos and no failed reads, because after a failure nobody
 * knows whether there are photos. Then the notice stands alone.
 */
export function Gallery(props: GalleryProps) {
  const { isAr, t, images, failedReads, isReading, onReadAgain, onZoom } = props;
  // Lets the heading name the section, with an id that stays unique on the page.
  const titleId = useId();
  // In the same order as `images`, so one `place` fits both lists. A press hands over the whole
  // list and where to begin: the third tile calls `onZoom(photos, 2)`, and the other photos are at
  // hand there too.
  const photos = images.map((image) => ({ src: mediaSrc(image.r2Url), alt: galleryAlt(image, isAr, t) }));
  return (
    <section className={styles.gallery} aria-labelledby={titleId} data-role="patient-gallery">
      <h2 id={titleId} style={ppType.h2}>
        {t.galleryTitle}
      </h2>
      {failedReads > 0 && (
        <div className={styles.incomplete}>
          <p role="status" style={ppType.small} data-portal-photos-partial={failedReads}>
            {isAr ? INCOMPLETE.ar : INCOMPLETE.en}
          </p>
          {isReading ? <Spinner isAr={isAr} size={26} /> : <RetryButton isAr={isAr} onPress={onReadAgain} />}
        </div>
      )}
      {images.length > 0 && (
        <ul className={styles.tiles}>
          {images.map((image, place) => (
            <li key={image.id} data-gallery-item={image.id}>
              <SharedPhoto
                image={image}
                alt={photos[place]?.alt ?? ""}
                label={t.zoomOpen}
                onOpen={() => onZoom(photos, place)}
              />
            </li>
          ))}
        </ul>
      )}
      {images.length === 0 && failedReads === 0 && (
        <p style={{ ...ppEmpty(), ...ppType.body }}>{t.galleryEmpty}</p>
      )}
    </section>
  );
}
