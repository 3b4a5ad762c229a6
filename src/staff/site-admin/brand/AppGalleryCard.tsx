// The pictures in the app gallery of the clinic's site, in their order. Every change is staged and goes public with the
// brand's draft.
import { useRef, useState } from "react";
import type { Id } from "../../../data/records/session.ts";
import type { BrandDraft, SiteBrand } from "../../../data/records/site.ts";
import { MAX_APP_GALLERY } from "../../../data/tables/site-limits.ts";
import { createTurns } from "../../../data/turns.ts";
import { moved } from "../../../kit/use-moved-row.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ContentState } from "../parts/ContentFrame.tsx";
import { PictureButton } from "../parts/PictureButton.tsx";
import { usePictures } from "../parts/use-pictures.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import styles from "./AppGalleryCard.module.css";
import { BrandCard } from "./BrandCard.tsx";
import { GalleryRow } from "./GalleryRow.tsx";
import { galleryOf, stageGallery } from "./stage-gallery.ts";
import type { StagedBrand } from "./use-brand-draft.ts";

type AppGalleryCardProps = {
  stored: SiteBrand;
  draft: Read<StagedBrand>;
  /** Called after every change, with all that is staged now. */
  onDraftStaged: (draft: BrandDraft) => void;
};

export function AppGalleryCard({ stored, draft, onDraftStaged }: AppGalleryCardProps) {
  const { lang, showFailure } = useStaff();
  const t = useSiteTexts();
  const pictures = usePictures();
  const [inTurn] = useState(() => createTurns(1));
  const [writing, setWriting] = useState(0);
  const chosen = useRef({ count: 0, last: Promise.resolve(false) });
  const gallery = draft.value && galleryOf(stored, draft.value.draft);
  const busy = writing > 0 || pictures.isAnyUploading;

  /** `follow` is called right before the change shows. */
  async function stage(change: (gallery: Id[]) => Id[], follow = () => {}): Promise<void> {
    setWriting((count) => count + 1);
    try {
      const staged = await inTurn(
        () => true,
        () => stageGallery(change),
      );
      follow();
      onDraftStaged(staged);
    } catch (error) {
      void draft.reload();
      throw error;
    } finally {
      setWriting((count) => count - 1);
    }
  }

  const press = (change: (gallery: Id[]) => Id[], follow?: () => void) =>
    void stage(change, follow).catch((error) => showFailure(whyNotSaved(error, lang, t.webSaveFailed)));

  /** Several may be uploaded at once. They are added in the order in which they were chosen. */
  function add(file: File): void {
    if (!gallery) return;
    const { count, last } = chosen.current;
    const upload = pictures.upload(`gallery ${count}`, file, async (mediaId) => {
      await last;
      await stage((ids) => (ids.includes(mediaId) ? ids : [...ids, mediaId]));
    });
    chosen.current = { count: count + 1, last: upload };
  }

  return (
    <BrandCard title={t.wbAppGallery} hint={t.wbAppGalleryHint}>
      <ContentState read={draft}>
        {gallery?.length === 0 && <p className={form.hint}>{t.wbAppGalleryEmpty}</p>}
        <ol className={styles.gallery}>
          {gallery?.map((id, index) => (
            <GalleryRow
              key={id}
              place={index}
              count={gallery.length}
              url={pictures.previewOf(id) ?? stored.appGalleryUrls[id]}
              busy={busy}
              onMove={(by, follow) => press((ids) => moved(ids, ids.indexOf(id), by), follow)}
              onRemove={() => press((ids) => ids.filter((other) => other !== id))}
            />
          ))}
        </ol>
      </ContentState>
      <div className={form.buttons}>
        <PictureButton
          isUploading={pictures.isAnyUploading}
          disabled={busy || !gallery || gallery.length >= MAX_APP_GALLERY}
          onChoose={add}
          data-brand-gallery-add=""
        >
          <span aria-hidden="true">+</span> {t.wbAppGalleryAdd}
        </PictureButton>
      </div>
    </BrandCard>
  );
}
