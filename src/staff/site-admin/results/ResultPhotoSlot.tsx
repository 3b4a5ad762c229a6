// One of the two photos of a case.
import { useId } from "react";
import type { SiteResult } from "../../../data/records/site.ts";
import { PictureButton } from "../parts/PictureButton.tsx";
import { PicturePreview } from "../parts/PicturePreview.tsx";
import type { ContentList } from "../parts/use-content-list.ts";
import type { Pictures } from "../parts/use-pictures.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import styles from "./ResultPhotoSlot.module.css";

type ResultPhotoSlotProps = {
  slot: "before" | "after";
  result: SiteResult;
  pictures: Pictures;
  list: Pick<ContentList<SiteResult, object>, "attach">;
};

export function ResultPhotoSlot({ slot, result, pictures, list }: ResultPhotoSlotProps) {
  const t = useSiteTexts();
  const labelId = useId();
  const field = `${slot}MediaId` as const;
  const mediaId = result[field];
  const preview = pictures.previewOf(mediaId);
  const place = `${result.id}:${slot}`;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset has a look of its own
    <div className={styles.slot} role="group" aria-labelledby={labelId} data-result-photo={slot}>
      <span id={labelId} className={styles.label}>
        {slot === "before" ? t.wrBefore : t.wrAfter}
      </span>
      <PicturePreview preview={preview} isSet={Boolean(mediaId)} className={styles.photo} />
      <PictureButton
        isUploading={pictures.isUploading(place)}
        onChoose={(file) =>
          void pictures.upload(place, file, (mediaId) => list.attach(result.id, { [field]: mediaId }))
        }
      >
        {mediaId ? t.wrPhotoReplace : t.wrPhotoUpload}
      </PictureButton>
    </div>
  );
}
