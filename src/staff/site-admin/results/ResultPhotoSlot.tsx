// One of the two photos of a case. Only photos that were uploaded here show; of the others it says whether they exist.
import { useId } from "react";
import type { SiteResult } from "../../../data/records/site.ts";
import { PictureButton } from "../parts/PictureButton.tsx";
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
      <span className={styles.frame} data-has-photo={mediaId ? "" : undefined}>
        {preview ? <img src={preview} alt="" /> : <PhotoSign isThere={Boolean(mediaId)} />}
      </span>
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

/** A check mark, or the outline of a picture. */
const PhotoSign = ({ isThere }: { isThere: boolean }) => (
  <svg viewBox="0 0 24 24" aria-hidden="true">
    {isThere ? (
      <path d="m5 12.5 4.5 4.5L19 7.5" />
    ) : (
      <path d="M4 5h16v14H4zM4 16l4.5-4.5L13 16l3-3 4 4M15.5 9h.01" />
    )}
  </svg>
);
