// One photo of the progress series: its stage, its day, whether the patient sees it, and what may be done to it.

import type { ProgressImage } from "../../../../../data/records/media.ts";
import { fmtQty } from "../../../../../data/tables/money.ts";
import { Icon } from "../../../../../kit/Icon.tsx";
import { isSecondPress } from "../../../../../kit/second-press.ts";
import { useFocusBack } from "../../../../../kit/use-focus-back.ts";
import { AUTO_DIR } from "../../../../../shell/boot/language.ts";
import { AnnotatedImage } from "../../../../../shell/images/AnnotatedImage.tsx";
import { whyNotDeleted } from "../../../../staff-kit/ledger/why-not-deleted.ts";
import { MoveButtons } from "../../../../staff-kit/order/MoveButtons.tsx";
import parts from "../../../../staff-kit/sections/card-parts.module.css";
import { InlineInput } from "../../../../staff-kit/sections/InlineEdit.tsx";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../../workspace/use-guarded-write.ts";
import { captionOf } from "../gallery/stored-media.ts";
import { SEEN_ELSEWHERE } from "../seen-elsewhere.ts";
import styles from "./SeriesPhoto.module.css";
import { captureDay } from "./stage.ts";
import type { SeriesChanges } from "./use-series.ts";

/**
 * `hide` and `show` speak of the patient as a whole, `hideHere` and `showHere` only of the series.
 * `remove` opens the question and `removeNow` answers it; in English both read "Remove", in Arabic
 * they differ.
 */
const COPY = {
  en: {
    stage: "Stage of the treatment",
    edit: "Edit",
    close: "Close: ",
    remove: "Remove",
    removeNow: "Remove",
    keep: "Keep",
    shared: "Shown to patient",
    hidden: "Hidden from patient",
    hide: "Hide from patient",
    show: "Show to patient",
    hideHere: "Hide from series",
    showHere: "Show in series",
    earlier: "Move earlier",
    later: "Move later",
    zoom: "Open this photo full size",
  },
  ar: {
    stage: "مرحلة العلاج",
    edit: "تعديل",
    close: "إغلاق: ",
    remove: "حذف",
    removeNow: "إزالة",
    keep: "إبقاء",
    shared: "ظاهرة للمريض",
    hidden: "مخفية عن المريض",
    hide: "إخفِ عن المريض",
    show: "أظهِر للمريض",
    hideHere: "إخفِ من السلسلة",
    showHere: "أظهِر في السلسلة",
    earlier: "أبكر",
    later: "أحدث",
    zoom: "افتح الصورة بالحجم الكامل",
  },
};

type SeriesPhotoProps = {
  image: ProgressImage;
  /** The stage as people read it. */
  name: string;
  /** The patient sees it there, also when it is hidden in the series. Undefined until that is known. */
  isShownInGallery: boolean | undefined;
  /** 0 for the first one. */
  place: number;
  /**
   * Shared by all rows. It holds the label fields, the order, the changes and the read that is
   * repeated after a failed change.
   */
  series: SeriesChanges;
  /** Whether to remove it. */
  isAsking: boolean;
  /**
   * True puts the question in this row, false takes it away. The row keeps no state of its own for
   * it.
   */
  onAsk: (isAsking: boolean) => void;
  onZoom: () => void;
};

/**
 * Draws one row and sends its changes through the shared `series`. Sharing and removing go through
 * `act`, moving goes straight to `series.move`, and the label is handled by `stages`.
 */
export function SeriesPhoto(props: SeriesPhotoProps) {
  const { image, name, isShownInGallery, place, series, isAsking, onAsk, onZoom } = props;
  const { lang } = useStaff();
  const copy = COPY[lang];
  const { id, sharedToPatient: isShared } = image;
  // Has three outcomes. Shown in the series is true at once, without waiting for the gallery.
  // Hidden here with the gallery unknown is `false || undefined`, so undefined, and no badge is
  // drawn. Only hidden here and known to be hidden there gives false, which reads "Hidden from
  // patient".
  const isSeen = isShared || isShownInGallery;
  // While the gallery shows the photo too, hiding it here doesn't hide it from the patient, so the
  // button promises only the series. As long as the gallery is unknown, the general words stand.
  const hideText = isShownInGallery ? copy.hideHere : copy.hide;
  const showText = isShownInGallery ? copy.showHere : copy.show;
  // `canMove` rests only the move buttons. Label, sharing and removal stay open when the order is
  // outdated.
  const { stages, canMove } = series;
  // Names this photo's label among the fields that `stages` keeps for the whole series. The same
  // value must go to `editing`, `field` and `toggleEditField`, or the button and the input would
  // be about different fields.
  const stage = series.stageField(id);
  const isEdited = stages.editing(stage);
  // Each hook is told whether its part is open and gives the ref for the button that opens it. The
  // edit button stays in place meanwhile, but the remove button is taken out while the question
  // stands and comes back as a new element.
  const editButton = useFocusBack(isEdited);
  const removeButton = useFocusBack(isAsking);
  // With no caption its paragraph is left out.
  const caption = captionOf(image, lang);
  // One `busy` serves sharing and removing, so neither can be started from this row while the
  // other is on its way.
  const { busy, save } = useGuardedWrite();
  // Runs one change on the image as this row last drew it. When `save` gives a falsy result the
  // series is read again, so that the row shows what the clinic really holds. `tell` can put the
  // error into words; sharing passes none.
  const act = async (change: typeof series.share, tell?: (error: unknown) => string) => {
    // A colleague may have changed it, or only the answer got lost.
    if (!(await save(() => change(image), tell))) void series.read.reload();
  };
  // Has its own words for a failed deletion. Nothing here closes the question afterwards, so after
  // a failure it still stands and one more press tries again.
  const remove = () => act(series.remove, (error) => whyNotDeleted(error, lang));
  // The end of the row holds either the move buttons or the question, so a photo can't be moved
  // while its removal is being asked.
  return (
    <li className={styles.photo} data-series-row={id}>
      <AnnotatedImage
        className={styles.picture}
        src={image.r2Url}
        alt={name}
        annotations={image.annotations ?? []}
        onActivate={onZoom}
        activateLabel={`${copy.zoom} — ${name}`}
      />
      <div className={styles.about}>
        <div className={styles.line}>
          <span className={styles.place}>{fmtQty(place + 1, lang === "ar")}</span>
          <strong {...AUTO_DIR}>{name}</strong>
          <time dateTime={image.capturedOn}>{captureDay(image.capturedOn, lang)}</time>
        </div>
        {caption && (
          <p className={styles.caption} {...AUTO_DIR}>
            {caption}
          </p>
        )}
        {isSeen !== undefined && (
          <span className={styles.shown} data-shared={isSeen}>
            {isSeen ? copy.shared : copy.hidden}
          </span>
        )}
        {isShownInGallery && <p className={styles.elsewhere}>{SEEN_ELSEWHERE[lang].inGallery}</p>}
      </div>
      {isEdited && (
        <div className={styles.editor}>
          <InlineInput {...stages.field(stage)} label={copy.stage} data-stage-input={id} />
        </div>
      )}
      <div className={styles.actions}>
        <button
          ref={editButton}
          type="button"
          className={parts.action}
          aria-expanded={isEdited}
          {...(isEdited
            ? { "data-stage-edit-close": id, "aria-label": copy.close + name }
            : { "data-stage-edit": id })}
          onClick={() => stages.toggleEditField(stage)}
        >
          {copy.edit} {isEdited && <Icon name="cross" />}
        </button>
        <button type="button" className={parts.action} disabled={busy} onClick={() => void act(series.share)}>
          {isShared ? hideText : showText}
        </button>
        {/* With keys, so that "Keep" is a new button and takes the focus. */}
        {isAsking ? (
          <span key="question" className={styles.end}>
            <button
              type="button"
              className={parts.remove}
              data-armed=""
              data-remove-confirm=""
              aria-busy={busy}
              disabled={busy}
              // The second click of a double click is no answer to the question.
              onClick={(event) => isSecondPress(event) || void remove()}
            >
              {copy.removeNow}
            </button>
            <button
              type="button"
              className={parts.action}
              // biome-ignore lint/a11y/noAutofocus: it stands where the person has just pressed
              autoFocus
              onClick={() => onAsk(false)}
            >
              {copy.keep}
            </button>
          </span>
        ) : (
          <span key="moves" className={styles.end}>
            <MoveButtons
              item={image}
              among={series.images}
              isResting={!canMove}
              onMove={(by) => series.move(id, by)}
              look="plain"
              names={{ up: copy.earlier, down: copy.later }}
            />
            <button
              ref={removeButton}
              type="button"
              className={parts.remove}
              data-remove-image=""
              disabled={busy}
              onClick={() => onAsk(true)}
            >
              {copy.remove}
            </button>
          </span>
        )}
      </div>
    </li>
  );
}
