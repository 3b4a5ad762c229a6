// The images that the patient sees in their app at this moment, with the marks that are shared with them.
import { useState } from "react";
import type { MarkShape } from "../../../../../data/records/media.ts";
import type { Id } from "../../../../../data/records/session.ts";
import { Layer } from "../../../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../../../kit/layers/LayerFrame.tsx";
import { AUTO_DIR } from "../../../../../shell/boot/language.ts";
import { AnnotatedImage } from "../../../../../shell/images/AnnotatedImage.tsx";
import { ImageZoomViewer, type ZoomImage } from "../../../../../shell/images/ImageZoomViewer.tsx";
import { ReadFailure } from "../../../../workspace/reads/ReadFailure.tsx";
import { useClinicRead } from "../../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { captionOf } from "../gallery/stored-media.ts";
import { captureDay, stageOf } from "../series/stage.ts";
import styles from "./PatientImagePreview.module.css";

/**
 * `unavailable` is for a failed read with nothing to show, `outdated` for one that leaves an
 * earlier answer on the screen. `zoom` is joined with a picture's own words to make the label of
 * its button.
 */
const COPY = {
  en: {
    title: "Preview — what your patient sees right now",
    close: "Close",
    gallery: "Gallery",
    series: "Progress series",
    galleryEmpty: "No shared gallery photos yet.",
    seriesEmpty: "No progress photos shared yet.",
    unavailable: "Preview isn’t available right now.",
    outdated: "This couldn’t be read again. The patient may see something else by now.",
    loading: "Loading preview…",
    zoom: "Open this photo full size",
  },
  ar: {
    title: "معاينة — ما يراه مريضك الآن",
    close: "إغلاق",
    gallery: "المعرض",
    series: "سلسلة المتابعة",
    galleryEmpty: "لا صور معرض مشتركة بعد.",
    seriesEmpty: "لا صور متابعة مشتركة بعد.",
    unavailable: "المعاينة غير متاحة حالياً.",
    outdated: "تعذّر تحديث المعاينة، وربما تغيّر ما يراه المريض.",
    loading: "جارٍ تحميل المعاينة…",
    zoom: "افتح الصورة بالحجم الكامل",
  },
};

/**
 * `onClose` closes the whole preview. Closing the zoomed image goes through this component's own
 * state and doesn't call it.
 */
type PatientImagePreviewProps = { patientId: Id; onClose: () => void };

/** `photo`: of the gallery or of the series. */
const zoomImage = (photo: { r2Url: string; annotations?: MarkShape[] | null }, alt: string): ZoomImage => ({
  src: photo.r2Url,
  alt,
  annotations: photo.annotations,
});

/**
 * Shows one of three things: the failure with a button to retry, the pictures, or the loading
 * line. An answer counts for more than a failure, so pictures read earlier stay when reading again
 * fails, with a warning above them. Both lists are drawn by the same helper and share one viewer.
 */
export function PatientImagePreview({ patientId, onClose }: PatientImagePreviewProps) {
  const { lang, t } = useStaff();
  const copy = COPY[lang];
  // Kept whole as well as taken apart, because ReadFailure is given the read itself.
  // notifyMediaChanged asks for this read again by its name and patient, so both must stay the
  // same in the two places.
  const read = useClinicRead("getPatientImagePreview", patientId);
  const { value, failure, retry } = read;
  // Null while no image is open. It holds the list as it was at the press, so when the preview is
  // read again, the open viewer keeps its images and its index still fits them.
  const [zoomed, setZoomed] = useState<{ images: ZoomImage[]; index: number } | null>(null);
  // Without an answer both lists are empty, but the lines for empty lists don't appear then,
  // because those are drawn only once there is a value.
  const gallery = value?.gallery ?? [];
  // Only the first album that has images is shown. Of albums with 0, 3 and 2 images, the 3 of the
  // second are taken and the last 2 are left out.
  const series = value?.albums.find(({ images }) => images.length > 0)?.images ?? [];
  // Has the same order and length as `gallery`, so a list item's index also finds its picture
  // here. Filtering or sorting only one of the two would put pictures under the wrong ids.
  const galleryImages = gallery.map((photo) => zoomImage(photo, captionOf(photo, lang)));
  // The stage serves as the picture's alternative text and is also written below it.
  const seriesImages = series.map((photo) => zoomImage(photo, stageOf(photo, lang)));

  /** A press opens the viewer with all images of the same list. */
  function pictureIn(images: ZoomImage[], index: number) {
    // The cast holds because both callers take the index from the list that `images` was mapped
    // from.
    const { src, alt, annotations } = images[index] as ZoomImage;
    // Missing marks become an empty list. An empty `alt` is left out of the label, so no dash is
    // left hanging; with "Week 6" it reads "Open this photo full size — Week 6".
    return (
      <AnnotatedImage
        className={styles.picture}
        src={src}
        alt={alt}
        annotations={annotations ?? []}
        onActivate={() => setZoomed({ images, index })}
        activateLabel={[copy.zoom, alt].filter(Boolean).join(" — ")}
      />
    );
  }

  // The viewer is drawn inside the layer but outside its frame, whichever of the three contents
  // the frame has. Closing it clears `zoomed` and leaves the preview open.
  return (
    <Layer kind="dialog" onClose={onClose} className={styles.panel} data-role="patient-preview">
      <LayerFrame title={copy.title} close={{ "aria-label": copy.close, "data-first-focus": "" }}>
        {failure && !value ? (
          <div className={styles.unavailable} role="alert">
            <p>{copy.unavailable}</p>
            <button type="button" data-btn="back" onClick={retry}>
              {t.staffRetry}
            </button>
          </div>
        ) : value ? (
          <>
            <ReadFailure reads={[read]} mark="data-preview">
              {copy.outdated}
            </ReadFailure>
            <h3 className={styles.heading}>{copy.gallery}</h3>
            {gallery.length > 0 ? (
              <ul className={styles.gallery} data-preview-gallery="">
                {gallery.map(({ id }, index) => (
                  <li key={id} data-preview-gallery-item={id}>
                    {pictureIn(galleryImages, index)}
                  </li>
                ))}
              </ul>
            ) : (
              <p className={styles.nothing}>{copy.galleryEmpty}</p>
            )}
            <h3 className={styles.heading}>{copy.series}</h3>
            {series.length > 0 ? (
              <ol className={styles.series} data-preview-series="">
                {series.map((image, index) => (
                  <li key={image.id} data-preview-series-item={image.id}>
                    {pictureIn(seriesImages, index)}
                    <strong {...AUTO_DIR}>{stageOf(image, lang)}</strong>
                    <time dateTime={image.capturedOn}>{captureDay(image.capturedOn, lang)}</time>
                  </li>
                ))}
              </ol>
            ) : (
              <p className={styles.nothing}>{copy.seriesEmpty}</p>
            )}
          </>
        ) : (
          <p className={styles.nothing} role="status">
            {copy.loading}
          </p>
        )}
      </LayerFrame>
      {zoomed && <ImageZoomViewer {...zoomed} lang={lang} onClose={() => setZoomed(null)} />}
    </Layer>
  );
}
