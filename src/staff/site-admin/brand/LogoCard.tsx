// The clinic's one logo: on the site, in the app's header, on papers, and as the icon of the patients' app.

import { announceStoredLogo } from "../../../data/api/clinic-logo.ts";
import type { SiteBrand } from "../../../data/records/site.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { refreshAppIconsFromLogo } from "../../staff-kit/app-icons.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { PictureButton } from "../parts/PictureButton.tsx";
import { PicturePreview } from "../parts/PicturePreview.tsx";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { BrandCard } from "./BrandCard.tsx";
import styles from "./PictureCards.module.css";
import { useBrandPicture } from "./use-brand-picture.ts";

/**
 * Draws from `stored`, while `brand` is the read that gets the new logo id after an upload.
 */
export function LogoCard({ stored, brand }: { stored: SiteBrand; brand: Read<SiteBrand> }) {
  const t = useSiteTexts();
  // An upload stores the media id first. Only then are the logo announced and the app icons made
  // from the same file, side by side. If storing fails, neither runs; if one of them fails, the
  // upload's promise rejects although the id is already stored.
  const logo = useBrandPicture("logoMediaId", stored, brand);
  // The tick stands in for the picture when a logo is set but was not uploaded here, so there is
  // no preview. Unlike the hero image, the logo can be replaced here but not removed.
  return (
    <BrandCard title={t.wbLogo} hint={t.wbLogoHint}>
      <div className={styles.picture}>
        <PicturePreview preview={logo.preview} isSet={logo.isSet} className={styles.logo} />
        <div className={styles.actions}>
          {logo.isSet && !logo.preview && (
            <p className={styles.set}>
              <Icon name="tick" /> {t.wbLogoSet}
            </p>
          )}
          <PictureButton
            isUploading={logo.isUploading}
            onChoose={(file) =>
              logo.upload(file, () => Promise.all([announceStoredLogo(), refreshAppIconsFromLogo(file)]))
            }
            data-brand-logo-upload=""
          >
            {logo.isSet ? t.wbLogoReplace : t.wbLogoUpload}
          </PictureButton>
        </div>
      </div>
    </BrandCard>
  );
}
