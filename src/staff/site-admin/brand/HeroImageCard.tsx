// The wide picture on the site's home page.
import type { SiteBrand } from "../../../data/records/site.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { PictureButton } from "../parts/PictureButton.tsx";
import { PicturePreview } from "../parts/PicturePreview.tsx";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { BrandCard } from "./BrandCard.tsx";
import styles from "./PictureCards.module.css";
import { useBrandPicture } from "./use-brand-picture.ts";

/**
 * `stored` decides what is drawn. `brand` is the read that `useBrandPicture` changes once an
 * upload or a removal is stored, or reloads when storing fails.
 */
export function HeroImageCard({ stored, brand }: { stored: SiteBrand; brand: Read<SiteBrand> }) {
  const t = useSiteTexts();
  // Uploading and removing both write `heroMediaId`, so the card keeps them apart: choosing a file
  // is disabled while a removal runs, and the remove button is gone while an upload runs.
  const hero = useBrandPicture("heroMediaId", stored, brand);
  // `isSet` follows the stored id and not the preview, so a picture uploaded earlier, which has no
  // preview here, can still be replaced or removed.
  return (
    <BrandCard title={t.wbHeroImg} hint={t.wbHeroImgHint}>
      <div className={styles.picture}>
        <PicturePreview preview={hero.preview} isSet={hero.isSet} className={styles.hero} />
        <div className={styles.actions}>
          <PictureButton
            isUploading={hero.isUploading}
            disabled={hero.isRemoving}
            onChoose={(file) => hero.upload(file)}
            data-brand-hero-upload=""
          >
            {hero.isSet ? t.wbHeroReplace : t.wbHeroUpload}
          </PictureButton>
          {hero.isSet && !hero.isUploading && (
            <button
              type="button"
              data-btn="danger"
              aria-disabled={hero.isRemoving}
              aria-busy={hero.isRemoving}
              onClick={() => void hero.remove()}
            >
              {t.wbRemove}
            </button>
          )}
        </div>
      </div>
    </BrandCard>
  );
}
