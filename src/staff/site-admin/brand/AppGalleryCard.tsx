// The pictures in the app gallery of the clinic's site, in their order. Every change shows at once and is staged: it goes
// public with the brand's draft.

import { useState } from "react";
import type { BrandDraft, SiteBrand } from "../../../data/records/site.ts";
import { MAX_APP_GALLERY } from "../../../data/tables/site-limits.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { AuthedImg } from "../../../shell/images/AuthedImg.tsx";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { MoveButtons } from "../../staff-kit/order/MoveButtons.tsx";
import { inOrder, type Move } from "../../staff-kit/order/places.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ContentState } from "../parts/ContentState.tsx";
import { NotAdded } from "../parts/NotAdded.tsx";
import { PictureButton } from "../parts/PictureButton.tsx";
import { useChosenPictures } from "../parts/use-chosen-pictures.ts";
import { usePictures } from "../parts/use-pictures.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { useWhyNotSaved } from "../parts/use-why-not-saved.ts";
import styles from "./AppGalleryCard.module.css";
import { BrandCard } from "./BrandCard.tsx";
import { type GalleryChange, galleryOf, stageGallery } from "./stage-gallery.ts";
import type { StagedBrand } from "./use-brand-draft.ts";

const COPY = {
  en: "Not public yet: go to “Publish”",
  ar: "لم تُنشر بعد: انتقل إلى النشر",
};

type AppGalleryCardProps = {
  stored: SiteBrand;
  draft: Read<StagedBrand>;
  /** Called after every change, with all that is staged now. */
  onDraftStaged: (draft: BrandDraft) => void;
  /** Shows where the draft is published: on a phone that is far above. Only given while there is one. */
  onSeeDraft?: () => void;
};

/**
 * Shows the gallery as it will be once everything pressed so far is staged. A change is a function
 * from ids to ids, not a finished list, because it is applied twice: here to the gallery last
 * read, so that it shows at once, and by `stageGallery` when it is written, where others may have
 * staged something meanwhile. Buttons go through `press`, which reports failures itself; uploads
 * call `stage` directly, so their failures go back to `useChosenPictures`.
 */
export function AppGalleryCard({ stored, draft, onDraftStaged, onSeeDraft }: AppGalleryCardProps) {
  const { lang, showFailure, closeFailure } = useStaff();
  const whyNotSaved = useWhyNotSaved();
  const t = useSiteTexts();
  const pictures = usePictures();
  // An id that is already in the gallery isn't added again. That keeps the keys of the rows
  // unique, also when the change is replayed on a gallery that has the picture.
  const chosen = useChosenPictures("brand", pictures, (id) =>
    stage((ids) => (ids.includes(id) ? ids : [...ids, id])),
  );
  /** The changes that are being staged. */
  const [changes, setChanges] = useState<readonly GalleryChange[]>([]);
  // Undefined until the draft has been read, which is not the same as an empty list: "no images"
  // shows only for a gallery that is known to be empty, and adding stays closed until then.
  const known = draft.value && galleryOf(stored, draft.value.draft);
  // Pending changes are replayed in the order they were made: [a, b] with m1 and then m2 being
  // added shows as [a, b, m1, m2].
  const gallery = known && changes.reduce((ids, change) => change(ids), known);
  const busy = changes.length > 0 || chosen.isUploading;

  async function stage(change: GalleryChange): Promise<void> {
    setChanges((all) => [...all, change]);
    try {
      // The new draft is handed over before `finally` takes the change out of the list, so the
      // gallery doesn't fall back to its old order in between.
      onDraftStaged(await stageGallery(change));
    } catch (error) {
      // The write may have been carried out although its answer was lost, so the draft is read
      // again to find out. The error goes on to the caller, who tells people.
      void draft.reload();
      throw error;
    } finally {
      // Compares by identity, so other pending changes stay. It relies on each call of `stage`
      // getting a function of its own.
      setChanges((all) => all.filter((other) => other !== change));
    }
  }

  // The buttons are marked with `aria-disabled`, which doesn't stop clicks, so a press during
  // another change has to be turned away here. An older failure message is closed before the new
  // attempt.
  function press(change: GalleryChange): void {
    if (busy) return;
    closeFailure();
    stage(change).catch((error) => showFailure(whyNotSaved(error)));
  }

  return (
    <BrandCard title={t.wbAppGallery} hint={t.wbAppGalleryHint}>
      <ContentState read={draft} inCard={{ spinner: 24, height: 64 }}>
        {gallery?.length === 0 && <p className={form.hint}>{t.wbAppGalleryEmpty}</p>}
        <ol className={styles.gallery} data-brand-gallery="">
          {gallery?.map((id, index) => {
            // A picture uploaded just now has a preview before the stored brand knows its address.
            // One that somebody else staged may have neither until the brand is read again, and
            // shows as an icon.
            const url = pictures.previewOf(id) ?? stored.appGalleryUrls[id];
            return (
              <li key={id}>
                <span className={styles.thumbnail}>
                  {url ? <SiteMediaImage url={url} /> : <Icon name="picture" size={22} />}
                </span>
                <span className={styles.place}>{index + 1}</span>
                <MoveButtons
                  item={{ id }}
                  among={gallery.map((id) => ({ id }))}
                  isResting={busy}
                  onMove={(by, neighbour) => press(moves({ id, neighbour: neighbour.id, by }))}
                />
                <button
                  type="button"
                  className={styles.remove}
                  aria-label={t.wbRemove}
                  title={t.wbRemove}
                  aria-disabled={busy}
                  onClick={(event) =>
                    isSecondPress(event) || press((ids) => ids.filter((other) => other !== id))
                  }
                >
                  <Icon name="bin" size={22} />
                </button>
              </li>
            );
          })}
        </ol>
      </ContentState>
      <NotAdded pictures={chosen} />
      <div className={form.buttons}>
        <PictureButton
          multiple
          isUploading={chosen.isUploading}
          disabled={busy || !gallery || gallery.length >= MAX_APP_GALLERY}
          onChoose={(file) => gallery && chosen.choose(file)}
          data-brand-gallery-add=""
        >
          <span aria-hidden="true">+</span> {t.wbAppGalleryAdd}
        </PictureButton>
        {onSeeDraft && (
          <button type="button" data-btn="back" onClick={onSeeDraft}>
            {COPY[lang]} <Icon name="upward" />
          </button>
        )}
      </div>
    </BrandCard>
  );
}

/**
 * Turns one press into a change of the ids. The places are numbered afresh from the list it is
 * given, so it also fits a list that differs from the one on screen: moving c up past b makes [a,
 * c, b] out of [a, b, c].
 */
const moves =
  (move: Move): GalleryChange =>
  (ids) =>
    inOrder(
      ids.map((id, sortOrder) => ({ id, sortOrder })),
      [move],
    ).map(({ id }) => id);

/** Covers its box. Editors also see pictures that aren't public. */
const SiteMediaImage = ({ url }: { url: string }) => <AuthedImg src={url} alt="" />;
