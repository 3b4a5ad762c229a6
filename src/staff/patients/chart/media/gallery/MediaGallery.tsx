// What is stored in a patient's file: photos, films, scans and reports.

import { type ReactNode, useCallback, useRef, useState } from "react";
import { isPendingId } from "../../../../../data/offline/read-policy.ts";
import type { MediaItem } from "../../../../../data/records/media.ts";
import type { Id } from "../../../../../data/records/session.ts";
import { mediaSrc } from "../../../../../data/requests/addresses.ts";
import { dayKeyInTz } from "../../../../../data/tables/clinic-days.ts";
import { formatBytes } from "../../../../../data/tables/sizes.ts";
import { Icon } from "../../../../../kit/Icon.tsx";
import { ListEnd } from "../../../../../kit/list-window/ListEnd.tsx";
import { useListWindow } from "../../../../../kit/list-window/use-list-window.ts";
import { useLostFocus } from "../../../../../kit/use-lost-focus.ts";
import { useVisibleInterval } from "../../../../../kit/use-visible-interval.ts";
import { openReport, ReportOpenError } from "../../../../../shell/files/open-report.ts";
import { ListReadState } from "../../../../workspace/reads/ListReadState.tsx";
import { useClinicReadWhen, verdictOf } from "../../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../../workspace/use-clinic-zone.ts";
import { MediaLightbox } from "../lightbox/MediaLightbox.tsx";
import { notifyMediaChanged } from "../media-changed.ts";
import styles from "./MediaGallery.module.css";
import { StoredCard } from "./StoredCard.tsx";
import { captionOf, FILTERS, type Filter, fileNameOf, isDocument, labelOf, passes } from "./stored-media.ts";

/**
 * Some keys are looked up by value: the filters' names give the chips their text, and the kind of
 * failure picks its notice. A new filter or failure needs its key here in both languages.
 */
const COPY = {
  en: {
    stored: "Media stored on this patient file",
    all: "All",
    image: "Photos",
    video: "Videos",
    pdf: "Reports",
    diagnostic: "Scans",
    loading: "Loading…",
    empty: "Nothing is stored here yet.",
    noneOfKind: "No files of this kind.",
    onlyHere:
      "This patient is saved on this device only. Photos and files can be added once the clinic has the patient’s file.",
    seriesUnknown: "Couldn’t check which photos the patient sees in the progress series.",
    openFailed: "Could not open the report — try again.",
    gone: "This file is no longer there.",
    chooser: "Save report",
    close: "Close",
  },
  ar: {
    stored: "الوسائط المخزّنة في ملف هذا المريض",
    all: "الكل",
    image: "الصور",
    video: "الفيديو",
    pdf: "التقارير",
    diagnostic: "الفحوصات",
    loading: "جارٍ التحميل…",
    empty: "لا توجد صور أو ملفات بعد.",
    noneOfKind: "لا توجد ملفات من هذا النوع.",
    onlyHere: "ملف هذا المريض محفوظ على هذا الجهاز فقط حتى الآن. يمكن إضافة الصور والملفات بعد مزامنته.",
    seriesUnknown: "تعذّر التحقق من الصور التي يراها المريض في سلسلة المتابعة.",
    openFailed: "تعذّر فتح التقرير — حاول مجدداً.",
    gone: "لم يعد هذا الملف موجوداً.",
    chooser: "حفظ التقرير",
    close: "إغلاق",
  },
};

/** It may take the clinic minutes to make a film smaller. */
const LOOK_MS = 10_000;

/**
 * `uploads` has to be null, not an empty element, when nothing is being added. Any element counts
 * as a card here and holds back the texts that say there is nothing to show.
 */
type MediaGalleryProps = {
  patientId: Id;
  /** The cards of what is being added; null when there are none. They stand first, whatever the filter. */
  uploads: ReactNode;
  /** Stored items that one of these cards still shows, so the gallery leaves them out. */
  uploadedIds: readonly Id[];
};

/**
 * Two reads feed the gallery. The files alone decide which cards there are, and the series only
 * adds what is known about each photo, so the album stays usable when the second read fails.
 */
export function MediaGallery({ patientId, uploads, uploadedIds }: MediaGalleryProps) {
  const { lang, t: words } = useStaff();
  const t = COPY[lang];
  // The clinic doesn't know such a patient yet, so neither read is made and a sentence stands in
  // place of the gallery.
  const isOnlyHere = isPendingId(patientId);
  const files = useClinicReadWhen(!isOnlyHere, "getMedia", patientId);
  const series = useClinicReadWhen(!isOnlyHere, "getProgressSeriesStatus", patientId);
  const [filter, setFilter] = useState<Filter>("all");
  // Kept as an id, so the large view takes its facts from the newest read and closes by itself
  // when the file is no longer in it.
  const [viewedId, setViewedId] = useState<Id | null>(null);
  const { openingId, failure, forgetFailure, openDocument } = useDocuments();
  const grid = useRef<HTMLDivElement>(null);
  const lostFocus = useLostFocus(grid);
  const { size, grow } = useListWindow(`${patientId} ${filter}`);

  // Empty both before the first answer and for a patient without files. Where the difference
  // matters, the code below asks for `files.value`.
  const stored = files.value ?? [];
  // With a, b and c stored and b still on an upload's card, “all” shows a and c here. The sum of
  // sizes is taken from `stored` and still counts b.
  const shown = stored.filter((item) => passes(item, filter) && !uploadedIds.includes(item.id));
  const isWaiting = shown.some(({ status }) => status === "processing");
  // The timer looks at the files shown: a film in work that the filter leaves out causes no
  // reading.
  useVisibleInterval(() => void (isWaiting && files.reload()), LOOK_MS);
  // Looked up among all the files, so the filter has no say in what the large view shows.
  const viewed = stored.find(({ id }) => id === viewedId);
  // Undefined while the series is unknown, which isn't the same as false: a card must not offer to
  // add a photo that may already be there.
  const isInSeries = ({ id }: MediaItem) => series.value?.promotedMediaIds.includes(id);
  // Here the unknown counts as not shown, so nobody is told that the patient sees a photo before
  // the clinic has said so.
  const isShownInSeries = ({ id }: MediaItem) => series.value?.shownMediaIds?.includes(id) ?? false;
  // Stays the same function until the language or the clinic's zone changes, so a new render of
  // the gallery doesn't by itself hand the cards a new `onOpen`.
  const open = useCallback(
    (item: MediaItem) => (isDocument(item) ? void openDocument(item) : setViewedId(item.id)),
    [openDocument],
  );

  // Stands below the hooks, because React needs them called in the same order at each render, also
  // when an id stops being pending.
  if (isOnlyHere) return <p className={styles.onlyHere}>{t.onlyHere}</p>;
  return (
    <section className={styles.gallery}>
      {files.value && (
        <p className={styles.storage}>
          <Icon name="store" size={18} />
          <span>{t.stored}</span>
          <bdi>{formatBytes(stored.reduce((sum, { bytes }) => sum + bytes, 0))}</bdi>
        </p>
      )}
      {stored.length > 0 && (
        <div className={styles.filters} data-media-filter="">
          {FILTERS.map((each) => (
            <button
              key={each}
              type="button"
              className={styles.chip}
              data-btn="chip"
              data-tap44=""
              data-media-filter-chip={each}
              aria-pressed={each === filter}
              onClick={() => setFilter(each)}
            >
              {t[each]}
            </button>
          ))}
        </div>
      )}
      {files.value && !series.value && series.failure !== undefined && (
        <div role="alert" className={styles.notice}>
          {t.seriesUnknown}
          <button type="button" data-tap44="" onClick={series.retry}>
            {words.staffRetry}
          </button>
        </div>
      )}
      {failure && (
        <div role="alert" className={styles.notice} data-report-notice="">
          {t[failure]}
          <button type="button" aria-label={t.close} data-tap44="" onClick={forgetFailure}>
            <Icon name="cross" />
          </button>
        </div>
      )}
      <ListReadState
        verdict={verdictOf(files)}
        scope="media"
        isAr={lang === "ar"}
        onRetry={files.retry}
        loadingText={t.loading}
        emptyText={uploads ? undefined : t.empty}
      />
      {stored.length > 0 && shown.length === 0 && !uploads && <p className={styles.none}>{t.noneOfKind}</p>}
      <div ref={grid} tabIndex={-1} className={styles.grid} {...lostFocus}>
        {uploads}
        {shown.slice(0, size).map((item) => (
          <StoredCard
            key={item.id}
            item={item}
            isInSeries={isInSeries(item)}
            isShownInSeries={isShownInSeries(item)}
            isOpening={item.id === openingId}
            onOpen={open}
          />
        ))}
      </div>
      {shown.length > size && <ListEnd key={size} onNear={grow} />}
      {viewed && (
        <MediaLightbox
          mediaId={viewed.id}
          src={mediaSrc(viewed.thumbnailUrl ?? "")}
          alt={captionOf(viewed, lang) || labelOf(viewed, lang)}
          mediaShared={viewed.sharedToPatient || isShownInSeries(viewed)}
          addedAt={viewed.createdAt}
          onClose={() => setViewedId(null)}
        />
      )}
    </section>
  );
}

/** Opens documents, one at a time. */
function useDocuments() {
  const { lang } = useStaff();
  const zone = useClinicZone();
  // A ref changes at once, the state only with the next render. Two quick presses would both get
  // past a check of `openingId`, which is there to mark the card.
  const isOpening = useRef(false);
  const [openingId, setOpeningId] = useState<Id | null>(null);
  const [failure, setFailure] = useState<"openFailed" | "gone" | null>(null);

  const openDocument = useCallback(
    async (item: MediaItem): Promise<void> => {
      // Returns before anything is set, so a press during another opening leaves that one's mark
      // and notice alone.
      if (isOpening.current || !item.thumbnailUrl) return;
      isOpening.current = true;
      setOpeningId(item.id);
      setFailure(null);
      // The day in the file's name is the clinic's, not the device's, and so agrees with the date
      // on the card.
      const name = fileNameOf(item, dayKeyInTz(item.createdAt, zone), lang);
      try {
        await openReport(item.thumbnailUrl, name, COPY[lang].chooser, item.contentType ?? undefined);
      } catch (error) {
        // Only a 404 says that the file is gone. Any other failure, such as a 503 or an error of
        // another type, asks the person to try again.
        const isGone = error instanceof ReportOpenError && error.status === 404;
        setFailure(isGone ? "gone" : "openFailed");
        // Has the list read again after any failure, so that a file somebody else has removed
        // loses its card.
        notifyMediaChanged(item.patientId);
      } finally {
        // Runs after success and failure alike. If the flag stayed set, no document could be
        // opened until the gallery was mounted anew.
        isOpening.current = false;
        setOpeningId(null);
      }
    },
    [lang, zone],
  );

  return { openingId, failure, forgetFailure: () => setFailure(null), openDocument };
}
