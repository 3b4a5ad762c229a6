// A picture with its captions. What is typed there stays until it is saved, whatever happens to the other pictures.

import { useEffect } from "react";
import { isSame } from "../../../data/is-same.ts";
import type { SiteGalleryImage } from "../../../data/records/site.ts";
import { withSeen } from "../../../data/seen.ts";
import { CAPTION_TEXT } from "../../../data/tables/site-limits.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { MoveButtons } from "../../staff-kit/order/MoveButtons.tsx";
import { changedIn, knownIn, useEdits } from "../../staff-kit/sections/use-edits.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { PicturePreview } from "../parts/PicturePreview.tsx";
import { TextPair } from "../parts/TextPair.tsx";
import { useAskFirst } from "../parts/UnsavedQuestion.tsx";
import { type OnDirtyChange, useTellDirty } from "../parts/unsaved.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import styles from "./ImageRow.module.css";
import type { Gallery } from "./use-gallery.ts";

/**
 * The fields a person can type in this row. The position and the archived state also belong to the
 * image, but they are written at once through the gallery and have no unsaved state here.
 */
type Captions = Pick<SiteGalleryImage, "captionEn" | "captionAr">;

const LIMITS = { captionEn: CAPTION_TEXT, captionAr: CAPTION_TEXT };

type ImageRowProps = { image: SiteGalleryImage; gallery: Gallery; onDirtyChange: OnDirtyChange };

/**
 * Shows the stored captions with the open edits laid over them, field by field. With "Picture 1"
 * stored and "Mine" typed in English, the English field shows "Mine" while the Arabic one keeps
 * following what is stored, so a reload can update one without touching the other.
 */
export function ImageRow({ image, gallery, onDirtyChange }: ImageRowProps) {
  const { t: words, showToast } = useStaff();
  const t = useSiteTexts();
  const askFirst = useAskFirst();
  const { id, captionEn, captionAr } = image;
  const stored: Captions = { captionEn, captionAr };
  const edits = useEdits<Captions>(`captions ${id}`);
  const { open, forget } = edits;
  const shown: Captions = { ...stored, ...(open && changedIn(open)) };
  const isChanged = !isSame(shown, stored);
  const discard = () => forget(id);
  useTellDirty(isChanged, discard, onDirtyChange);

  // Typed back, or stored by an attempt whose answer was lost.
  const isDone = open !== null && !isChanged && !edits.busy;
  // Forgetting changes state, so it waits for an effect instead of happening during the render.
  // While a save is under way edits.busy keeps isDone false, and save itself discards the edits at
  // its end.
  useEffect(() => {
    if (isDone) forget(id);
  }, [isDone, id, forget]);

  // Goes through gallery.run and not through the gallery's own write helper, because edits.save
  // already tells of a failure with gallery.tell.
  const save = () =>
    gallery.run(async () => {
      // The button is marked aria-disabled, which doesn't stop a submit, and the Enter key submits
      // too. An unchanged row must therefore be turned away here.
      if (!open || !isChanged) return;
      // Typing " Before " over "Picture 1" sends captionEn " Before " with seen { captionEn:
      // ["Picture 1"] }. The text goes out untrimmed, and the untouched Arabic caption is left
      // out.
      const changes = withSeen(changedIn(open), knownIn(open));
      const isSaved = await edits.save(() => gallery.change(id, changes), gallery.tell);
      // The edits stay open after a failure. If the write did arrive and just its answer was lost,
      // the reloaded captions equal the shown ones and the effect above drops the edits.
      if (!isSaved) return gallery.read.reload();
      discard();
      showToast(t.webSaved);
    });

  const archive = () =>
    askFirst(isChanged, () => {
      // Dropped before the write starts, so a picture that fails to be archived comes back with
      // its stored captions.
      discard();
      void gallery.archive(id, true);
    });

  return (
    <form
      className={styles.row}
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        void save();
      }}
      data-gallery-image={id}
    >
      <PicturePreview preview={gallery.previewOf(id)} mediaId={image.mediaId} className={styles.thumbnail} />
      <div className={styles.captions}>
        <div className={form.captionGrid}>
          <TextPair
            label={t.wpCaption}
            name="caption"
            draft={shown}
            change={(changes) => {
              // start comes before type and hands over the captions as they are stored, the base
              // against which a change is told.
              edits.start(id, stored);
              edits.type(changes);
            }}
            isSaving={edits.busy}
            limits={LIMITS}
            placeholder={t.wpCaptionPh}
          />
        </div>
        <button
          type="submit"
          data-btn="back"
          // A `disabled` button would lose the focus once its captions are saved.
          aria-disabled={!isChanged || gallery.busy}
          aria-busy={edits.busy}
        >
          {words.save}
        </button>
      </div>
      <div className={styles.buttons}>
        <MoveButtons
          item={image}
          among={gallery.active}
          isResting={gallery.busy && !gallery.isMoving}
          onMove={(by, neighbour) => gallery.move(image, neighbour, by)}
        />
        <button
          type="button"
          className={styles.remove}
          aria-label={t.wpImageArchive}
          title={t.wpImageArchive}
          aria-disabled={gallery.busy}
          onClick={(event) => gallery.busy || isSecondPress(event) || archive()}
        >
          <Icon name="bin" size={22} />
        </button>
      </div>
    </form>
  );
}
