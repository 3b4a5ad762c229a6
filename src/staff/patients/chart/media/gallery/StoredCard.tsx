// One stored file of a patient, and what staff can do with it.
import { memo, useState } from "react";
import { isSame } from "../../../../../data/is-same.ts";
import type { MediaItem } from "../../../../../data/records/media.ts";
import { mediaRetrySrc } from "../../../../../data/requests/addresses.ts";
import { fmtDMY } from "../../../../../data/tables/dates.ts";
import { formatBytes } from "../../../../../data/tables/sizes.ts";
import { joinParts } from "../../../../../kit/join-parts.tsx";
import { useFocusBack } from "../../../../../kit/use-focus-back.ts";
import { AuthedImg } from "../../../../../shell/images/AuthedImg.tsx";
import { DeleteQuestion } from "../../../../staff-kit/sections/DeleteQuestion.tsx";
import "../../../../staff-kit/sections/tap44.css";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../../workspace/use-clinic-zone.ts";
import { SEEN_ELSEWHERE } from "../seen-elsewhere.ts";
import { CaptionField } from "./CaptionField.tsx";
import { MediaCard } from "./MediaCard.tsx";
import styles from "./StoredCard.module.css";
import { captionOf, isDocument, isShareable, kindOf, labelOf } from "./stored-media.ts";
import { useFileChanges } from "./use-file-changes.ts";

/**
 * Both languages must carry the same keys, because the card and its actions read their words as
 * COPY[lang] without a fallback.
 */
const COPY = {
  en: {
    processing: "Processing…",
    thumbFailed: "Preview unavailable",
    retryThumb: "Retry",
    part: "Part",
    openReport: "Open report",
    open: "Open",
    opening: "Opening…",
    view: "view",
    share: "Share to portal",
    unshare: "Unshare",
    unshareHere: "Hide from gallery",
    addToSeries: "Add to progress series",
    inSeries: "In series",
    remove: "Remove",
    ask: "Remove this file for good?",
    alsoInSeries: "It also leaves the progress series.",
  },
  ar: {
    processing: "جارٍ المعالجة…",
    thumbFailed: "تعذّر عرض المعاينة",
    retryThumb: "أعد المحاولة",
    part: "مقطع",
    openReport: "فتح التقرير",
    open: "فتح",
    opening: "جارٍ الفتح…",
    view: "عرض",
    share: "مشاركة مع المريض",
    unshare: "إلغاء المشاركة",
    unshareHere: "إخفاء من المعرض",
    addToSeries: "أضِف لسلسلة المتابعة",
    inSeries: "ضمن السلسلة",
    remove: "حذف",
    ask: "حذف هذا الملف نهائياً؟",
    alsoInSeries: "ستُزال صورته من سلسلة المتابعة أيضاً.",
  },
};

/**
 * The card hands these props on whole to Actions, so a prop added here reaches both without
 * further wiring.
 */
type StoredCardProps = {
  item: MediaItem;
  /** Undefined while that isn't known. */
  isInSeries: boolean | undefined;
  /** The patient sees it there, also when it is hidden in the gallery. */
  isShownInSeries: boolean;
  /**
   * Disables the open button of a document and changes its words while the file is being opened.
   */
  isOpening: boolean;
  /**
   * Gets the whole item, both from the card itself and from the open button of a document.
   */
  onOpen: (item: MediaItem) => void;
};

/** Draws again only when something of its own has changed: there may be hundreds of them, read again and again. */
export const StoredCard = memo(function StoredCard(props: StoredCardProps) {
  const { item, isShownInSeries, onOpen } = props;
  const { lang } = useStaff();
  const t = COPY[lang];
  const { id, type, lane, status, thumbnailUrl, sharedToPatient } = item;
  // `isNow` lays the failure message over the picture. `retries` counts the presses on retry and
  // serves as the key of the image as well as a part of its address, so raising it mounts a new
  // image instead of reusing the failed one.
  const [failures, setFailures] = useState({ isNow: false, retries: 0 });
  const caption = captionOf(item, lang);
  const label = labelOf(item, lang);
  // Until the file is ready, the card shows a processing line in place of the caption field and
  // the actions, so neither is mounted.
  const isReady = status === "ready";
  // A video with a thumbnail shows its picture but can't be opened from here. An image that is
  // still being processed can't be opened either, even if it already has a thumbnail.
  const isOpenable = isReady && type !== "video" && Boolean(thumbnailUrl);
  // Documents get no picture even when they have a `thumbnailUrl`. For them that address only
  // decides whether there is something to open.
  const isPicture = !isDocument(item) && Boolean(thumbnailUrl);

  // A failed load sets `isNow`, which brings up the overlay. Pressing retry turns { isNow: true,
  // retries: 0 } into { isNow: false, retries: 1 }, and the new key starts a fresh load. When
  // nothing had failed, onLoad returns the same object, so React has no new state to draw. The alt
  // text is empty on an openable card because `openLabel` already names the picture.
  return (
    <MediaCard
      id={id}
      kind={type}
      lane={lane}
      label={label}
      marks={{
        "data-card-kind": isDocument(item) ? "doc" : "image",
        "data-card-state": isReady ? "choosing" : "processing",
        "data-card-name": caption,
      }}
      picture={
        isPicture && (
          <AuthedImg
            key={failures.retries}
            src={mediaRetrySrc(thumbnailUrl ?? "", failures.retries)}
            alt={isOpenable ? "" : caption || label}
            loading="lazy"
            decoding="async"
            onLoad={() => setFailures((now) => (now.isNow ? { ...now, isNow: false } : now))}
            onError={() => setFailures((now) => ({ ...now, isNow: true }))}
          />
        )
      }
      isShared={sharedToPatient || isShownInSeries}
      overlay={
        failures.isNow && (
          <div className={styles.failed} data-media-thumb-error={id}>
            {t.thumbFailed}
            <button
              type="button"
              className={styles.action}
              data-tap44=""
              data-media-thumb-retry={id}
              onClick={() => setFailures(({ retries }) => ({ isNow: false, retries: retries + 1 }))}
            >
              {t.retryThumb}
            </button>
          </div>
        )
      }
      onOpen={isOpenable ? () => onOpen(item) : undefined}
      openLabel={`${caption || label} — ${t.view}`}
    >
      {isReady ? (
        <>
          <CaptionField item={item} />
          <Actions {...props} />
        </>
      ) : (
        <p className={styles.processing}>{t.processing}</p>
      )}
    </MediaCard>
  );
}, isSame);

/**
 * Mounted only for files that are ready. It has two faces: the usual buttons, or the question
 * before a removal, which takes the place of all of them.
 */
function Actions({ item, isInSeries, isShownInSeries, isOpening, onOpen }: StoredCardProps) {
  const { lang } = useStaff();
  const zone = useClinicZone();
  const t = COPY[lang];
  const { id, type, bytes, segments, createdAt, thumbnailUrl, sharedToPatient } = item;
  // One `busy` covers sharing, adding to the series and removing, so while one of them is being
  // saved the others can't be started. `share` sends the opposite of the item's present
  // `sharedToPatient`, which is why one button serves both directions.
  const { busy, share, addToSeries, remove } = useFileChanges(item);
  // Only a "no" sets this back to false here. After a removal that fails, the question therefore
  // stays open.
  const [isAsked, setAsked] = useState(false);
  const removeButton = useFocusBack(isAsked);
  // It replaces the button that was pressed.
  const inSeries = useFocusBack<HTMLSpanElement>(busy);
  const isFile = isDocument(item);
  // Readiness is already settled here, so the type and the key decide. An image whose key starts
  // with "clinic/" passes, while a video or a file with another key gets no share button, no
  // series mark and no button to add it.
  const canShare = isShareable(item);
  // While the series shows the file to the patient, taking back the share only hides it in the
  // gallery, so the button must not promise more.
  const unshareText = isShownInSeries ? t.unshareHere : t.unshare;
  const openText = type === "pdf" ? t.openReport : t.open;

  // `isInSeries` has three values, and the buttons treat them differently. When it is undefined, a
  // shareable image offers sharing, but neither the series mark nor the button to add it, hence
  // the strict comparison with false. When it is true and `sharedToPatient` is false, the mark
  // stands without a share button. When both are true, the mark and the button to unshare appear
  // together. A PDF outside the series can be shared but not added, as only images can.
  return (
    <>
      {segments && segments.length > 0 && (
        <p className={styles.parts}>
          {segments.map(({ part }) => (
            <span key={part}>
              {t.part} {part}
            </span>
          ))}
        </p>
      )}
      <p className={styles.facts}>
        <span>
          {joinParts([formatBytes(bytes), kindOf(item, lang)])} <time>{fmtDMY(createdAt, zone)}</time>
        </span>
        {!isAsked && (
          <button ref={removeButton} type="button" data-tap44="" onClick={() => setAsked(true)}>
            {t.remove}
          </button>
        )}
      </p>
      {isAsked ? (
        <DeleteQuestion
          question={t.ask}
          more={isInSeries ? t.alsoInSeries : undefined}
          busy={busy}
          onYes={remove}
          onNo={() => setAsked(false)}
        />
      ) : (
        <>
          {isFile && thumbnailUrl && (
            <button
              type="button"
              className={styles.main}
              data-tap44=""
              data-btn="ghost"
              data-report-open={id}
              disabled={isOpening}
              onClick={() => onOpen(item)}
            >
              {isOpening ? t.opening : openText}
            </button>
          )}
          {canShare && isInSeries && (
            <span ref={inSeries} tabIndex={-1} className={styles.inSeries} data-in-series="">
              {t.inSeries}
            </span>
          )}
          {isShownInSeries && <p>{SEEN_ELSEWHERE[lang].inSeries}</p>}
          {/* What the patient also sees outside of the series can still be taken back here. */}
          {canShare && (!isInSeries || sharedToPatient) && (
            <button type="button" className={styles.action} data-tap44="" disabled={busy} onClick={share}>
              {sharedToPatient ? unshareText : t.share}
            </button>
          )}
          {canShare && isInSeries === false && type === "image" && (
            <button
              type="button"
              className={styles.action}
              data-tap44=""
              data-add-to-series=""
              disabled={busy}
              onClick={addToSeries}
            >
              {t.addToSeries}
            </button>
          )}
        </>
      )}
    </>
  );
}
