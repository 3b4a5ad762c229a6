// The pictures of a service or of a post, with their captions. Every change is public at once.
import { useRef } from "react";
import type { SiteGalleryImage } from "../../../data/records/site.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { Pill } from "../../staff-kit/admin-form/Pill.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ContentState } from "../parts/ContentState.tsx";
import { NotAdded } from "../parts/NotAdded.tsx";
import { PictureButton } from "../parts/PictureButton.tsx";
import { type OnDirtyChange, useInside, useTellDirty } from "../parts/unsaved.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import styles from "./GalleryEditor.module.css";
import { ImageRow } from "./ImageRow.tsx";
import { type Gallery, type GalleryKind, useGallery } from "./use-gallery.ts";

/**
 * Besides the three props below, it takes the fields of `GalleryKind`, which say whose pictures
 * these are.
 */
type GalleryEditorProps = GalleryKind & {
  title: string;
  loading: { spinner: number; height: number };
  onDirtyChange?: OnDirtyChange;
};

/**
 * Whatever isn't named here lands in `kind` and goes to `useGallery`. A new prop that is only for
 * display must be named too, or it would be passed along as part of the gallery's kind.
 */
export function GalleryEditor({ title, loading, onDirtyChange, ...kind }: GalleryEditorProps) {
  const t = useSiteTexts();
  // One object for the whole editor: the rows get it as well, so they share its lists, its `busy`
  // and its actions.
  const gallery = useGallery(kind);
  // Gathers what the rows tell about unsaved captions, kept apart by image id.
  const captions = useInside();
  // Passes the rows' state on as one, together with the way to discard it, so the parent needs to
  // know nothing of single rows.
  useTellDirty(captions.isDirty, captions.discard, onDirtyChange);
  const rows = useRef<HTMLDivElement>(null);
  // An image that is archived or restored moves between two kinds of row, so the row with the
  // pressed button is unmounted. The box around the rows has `tabIndex={-1}` and can hold the
  // focus itself.
  const focus = useLostFocus(rows);
  // Archived images stand below the active ones and don't count for the hint: with none active and
  // two archived, the hint and both archived rows are shown.
  const { active, archived } = gallery;
  return (
    <ContentState read={gallery.read} inCard={loading}>
      <section className={styles.gallery} data-gallery={kind.ownerId}>
        <header className={styles.head}>
          <h4>{title}</h4>
          <PictureButton
            multiple
            isUploading={gallery.chosen.isUploading}
            onChoose={gallery.chosen.choose}
            data-gallery-add=""
          >
            <span aria-hidden="true">+</span> {t.wpAddImage}
          </PictureButton>
        </header>
        {active.length === 0 && <p className={form.hint}>{t.wpNoImages}</p>}
        <div ref={rows} tabIndex={-1} className={styles.rows} {...focus}>
          <NotAdded pictures={gallery.chosen} />
          {active.map((image) => (
            <ImageRow
              key={image.id}
              image={image}
              gallery={gallery}
              onDirtyChange={(...told) => captions.tellOf(image.id, ...told)}
            />
          ))}
          {archived.map((image) => (
            <ArchivedImage key={image.id} image={image} gallery={gallery} />
          ))}
        </div>
      </section>
    </ContentState>
  );
}

/**
 * An archived image shows its caption only to be recognised, with a dash if `inLanguage` finds no
 * text. Captions are edited in `ImageRow`, so it has to be restored first.
 */
function ArchivedImage({ image, gallery }: { image: SiteGalleryImage; gallery: Gallery }) {
  const { isAr } = useStaff();
  const t = useSiteTexts();
  // Restoring is `archive` with false. The button is marked with `aria-disabled` and not
  // `disabled`, as a disabled button would lose the focus.
  return (
    <div className={styles.archived} data-gallery-archived={image.id}>
      <Pill tone="archived">{t.webArchivedTag}</Pill>
      <span {...AUTO_DIR}>{inLanguage(image.captionEn, image.captionAr, isAr) || "—"}</span>
      <button
        type="button"
        data-btn="back"
        aria-disabled={gallery.busy}
        onClick={(event) => isSecondPress(event) || void gallery.archive(image.id, false)}
      >
        {t.wpImageRestore}
      </button>
    </div>
  );
}
