// The dated photos that show how a treatment progresses, in the order in which the patient sees them.

import { useRef, useState } from "react";
import { isPendingId } from "../../../../../data/offline/read-policy.ts";
import type { ProgressImage } from "../../../../../data/records/media.ts";
import type { Id } from "../../../../../data/records/session.ts";
import { fmtQty } from "../../../../../data/tables/money.ts";
import { Icon } from "../../../../../kit/Icon.tsx";
import { useLostFocus } from "../../../../../kit/use-lost-focus.ts";
import hidden from "../../../../../kit/visually-hidden.module.css";
import { ImageZoomViewer, type ZoomImage } from "../../../../../shell/images/ImageZoomViewer.tsx";
import { ListReadState } from "../../../../workspace/reads/ListReadState.tsx";
import { useClinicRead, verdictOf } from "../../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { PatientImagePreview } from "../preview/PatientImagePreview.tsx";
import styles from "./ProgressSeriesPanel.module.css";
import { SeriesPhoto } from "./SeriesPhoto.tsx";
import { stageOf } from "./stage.ts";
import { useSeries } from "./use-series.ts";

/**
 * Both languages need the same keys, because the panel reads them from `COPY[lang]` without
 * knowing which one it has.
 */
const COPY = {
  en: {
    title: "Progress series",
    hint: "The dated timeline your patient sees, in order.",
    empty: "No progress photos yet — add a photo above and choose “Progress series”.",
    preview: "Preview as patient",
    untitled: "Untitled stage",
    outdated: "The latest changes couldn’t be loaded, so photos can’t be moved now.",
    // `number` comes in as text, already counted from 1 and written in the reader's digits.
    moved: (name: string, number: string) => `${name} is now number ${number}`,
  },
  ar: {
    title: "سلسلة المتابعة",
    hint: "الخط الزمني المؤرَّخ الذي يراه مريضك، بترتيبه.",
    empty: "لا صور متابعة بعد — أضف صورة في الأعلى واختر «سلسلة المتابعة».",
    preview: "معاينة كما يراها المريض",
    untitled: "بدون مرحلة",
    outdated: "تعذّر تحميل آخر التغييرات، لذلك لا يمكن نقل الصور الآن.",
    moved: (name: string, number: string) => `${name}: أصبح ترتيبها ${number}`,
  },
};

type ProgressSeriesPanelProps = { patientId: Id };

/**
 * What is open or asked belongs to one patient. While only this device knows the patient there is no series; the album
 * above says so.
 */
export const ProgressSeriesPanel = ({ patientId }: ProgressSeriesPanelProps) =>
  isPendingId(patientId) ? null : <Series key={patientId} patientId={patientId} />;

/**
 * Joins two reads: the series, which gives the photos and their order, and the gallery's files,
 * which only tell whether the patient sees a photo there too. The rows get the whole `series` and
 * make their changes through it, while the open viewer, the open preview and the question about
 * removal are kept here.
 */
function Series({ patientId }: ProgressSeriesPanelProps) {
  const { lang, isAr, t } = useStaff();
  const copy = COPY[lang];
  const series = useSeries(patientId);
  // `read.value` may still be there when `canMove` is false. The photos then stay on the screen
  // under a notice with a retry button, and only moving them rests.
  const { read, images } = series;
  // Without a value `isShownInGallery` gives undefined, not false, so a row can tell "not known
  // yet" from "hidden".
  const files = useClinicRead("getMedia", patientId).value;
  // Holds its own list of pictures, made at the click. A reload or a move behind the viewer
  // doesn't change which photo `index` means.
  const [zoomed, setZoomed] = useState<{ images: ZoomImage[]; index: number } | null>(null);
  const [isPreviewed, setPreviewed] = useState(false);
  // One id for the whole list, so at most one row asks at a time: asking about B while A is asked
  // about puts A's ordinary buttons back.
  const [asksAbout, setAsksAbout] = useState<Id | null>(null);
  const list = useRef<HTMLOListElement>(null);
  // The result is spread on the `<ol>`, whose `tabIndex` of -1 lets script focus it without making
  // it a stop for the Tab key.
  const lostFocus = useLostFocus(list);
  /** A photo of the series and its file in the gallery have the same address. */
  const isShownInGallery = ({ r2Url }: ProgressImage) =>
    files?.some(({ thumbnailUrl, sharedToPatient }) => sharedToPatient && thumbnailUrl === r2Url);
  // An unnamed stage is an empty string, not null, so this needs `||`; with `??` the name would
  // stay blank.
  const nameOf = (image: ProgressImage) => stageOf(image, lang) || copy.untitled;
  // Looked up in the images as they stand now, so the number told is the current one: a photo at
  // index 1 is "number 2". When nothing was moved, or the photo is gone, `findIndex` gives -1,
  // `moved` is undefined and the live region stays empty.
  const movedTo = images.findIndex(({ id }) => id === series.movedId);
  const moved = images[movedTo];
  // `index` counts in `images` as drawn in the same render, so the list copied here and the row
  // that was clicked agree.
  const zoomTo = (index: number) =>
    setZoomed({
      images: images.map((image) => ({
        src: image.r2Url,
        alt: nameOf(image),
        annotations: image.annotations,
      })),
      index,
    });

  return (
    <section className={styles.panel} data-role="progress-series-panel">
      <header className={styles.head}>
        <div>
          <h3>{copy.title}</h3>
          <p>{copy.hint}</p>
        </div>
        <button type="button" data-btn="back" data-preview-as-patient="" onClick={() => setPreviewed(true)}>
          <Icon name="eye" size={20} /> {copy.preview}
        </button>
      </header>
      <ListReadState
        verdict={verdictOf(read, images.length)}
        scope="progress-series"
        isAr={isAr}
        onRetry={read.retry}
        emptyText={copy.empty}
        loadingText={t.skLoading}
      />
      {read.value && !series.canMove && (
        <p className={styles.outdated} role="alert">
          {copy.outdated}{" "}
          <button type="button" data-btn="back" onClick={read.retry}>
            {t.staffRetry}
          </button>
        </p>
      )}
      <ol ref={list} tabIndex={-1} className={styles.photos} {...lostFocus}>
        {images.map((image, index) => (
          <SeriesPhoto
            key={image.id}
            image={image}
            name={nameOf(image)}
            isShownInGallery={isShownInGallery(image)}
            place={index}
            series={series}
            isAsking={asksAbout === image.id}
            onAsk={(isAsking) => setAsksAbout(isAsking ? image.id : null)}
            onZoom={() => zoomTo(index)}
          />
        ))}
      </ol>
      <p aria-live="polite" className={hidden.hidden}>
        {moved && copy.moved(nameOf(moved), fmtQty(movedTo + 1, isAr))}
      </p>
      {isPreviewed && <PatientImagePreview patientId={patientId} onClose={() => setPreviewed(false)} />}
      {zoomed && <ImageZoomViewer {...zoomed} lang={lang} onClose={() => setZoomed(null)} />}
    </section>
  );
}
