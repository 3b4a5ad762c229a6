// One of the two photos of a case.
import { useId, useRef } from "react";
import type { Id } from "../../../data/records/session.ts";
import type { SiteResult } from "../../../data/records/site.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { PictureButton } from "../parts/PictureButton.tsx";
import { PicturePreview } from "../parts/PicturePreview.tsx";
import type { ContentList } from "../parts/use-content-list.ts";
import type { Pictures } from "../parts/use-pictures.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import styles from "./ResultPhotoSlot.module.css";

/**
 * ConsentBox compares the text of the shown toast with this one, to close it once consent is
 * given. Both must take it from here: a toast with other words would stay on the screen.
 */
export const NEW_PHOTO = {
  en: "The case is off the site until you confirm that the patient agrees to the new photo, and publish it again.",
  ar: "لن تظهر الحالة للزوار حتى تؤكّد موافقة المريض على الصورة الجديدة وتنشرها من جديد.",
};

/**
 * One photo or both. A key that is left out says nothing about that slot, whereas null stands for
 * a slot without a photo.
 */
export type Photos = Partial<Pick<SiteResult, "beforeMediaId" | "afterMediaId">>;

type ResultPhotoSlotProps = {
  slot: "before" | "after";
  result: SiteResult;
  pictures: Pictures;
  list: Pick<ContentList<SiteResult, object>, "attach">;
  /**
   * Called before the photo is sent to be recorded, not after the answer.
   */
  onSend: (photo: Photos) => void;
};

export function ResultPhotoSlot({ slot, result, pictures, list, onSend }: ResultPhotoSlotProps) {
  const { lang, showFailure } = useStaff();
  const t = useSiteTexts();
  const labelId = useId();
  // An upload takes a while, and `record` belongs to the render in which the file was chosen.
  // Through the ref it reads the case as it is when the upload is done, with a consent that was
  // given or taken back meanwhile.
  const latest = useRef(result);
  latest.current = result;
  const field = `${slot}MediaId` as const;
  const mediaId = result[field];
  const preview = pictures.previewOf(mediaId);
  // Names the upload by case and slot, such as "1:before" and "1:after". All slots share one
  // `pictures`, and the key tells their uploads apart.
  const place = `${result.id}:${slot}`;

  // Runs with the id of the uploaded picture. `wasAgreed` is read before the wait, because
  // afterwards the case may already show the lost consent.
  async function record(mediaId: Id): Promise<void> {
    const wasAgreed = latest.current.consentConfirmed;
    const photo = { [field]: mediaId };
    onSend(photo);
    const { consentConfirmed } = await list.attach(result.id, photo);
    // Speaks up only if this photo cost the case its consent. An answer that leaves the consent
    // undefined isn't taken for a no.
    if (wasAgreed && consentConfirmed === false) showFailure(NEW_PHOTO[lang]);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset has a look of its own
    <div className={styles.slot} role="group" aria-labelledby={labelId} data-result-photo={slot}>
      <span id={labelId} className={styles.label}>
        {slot === "before" ? t.wrBefore : t.wrAfter}
      </span>
      <PicturePreview preview={preview} mediaId={mediaId} className={styles.photo} />
      <PictureButton
        isUploading={pictures.isUploading(place)}
        onChoose={(file) => void pictures.upload(place, file, record)}
      >
        {mediaId ? t.wrPhotoReplace : t.wrPhotoUpload}
      </PictureButton>
    </div>
  );
}
