// The portrait of a member of the team. One that was uploaded before is only named: editors see it on the site.

import type { SiteTeamMember } from "../../../data/records/site.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { PictureButton } from "../parts/PictureButton.tsx";
import { PicturePreview } from "../parts/PicturePreview.tsx";
import type { ContentList } from "../parts/use-content-list.ts";
import type { Pictures } from "../parts/use-pictures.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import styles from "./PortraitRow.module.css";

type PortraitRowProps = {
  member: SiteTeamMember;
  pictures: Pictures;
  /**
   * Taken from the list's own type, so the two signatures can't drift apart. The draft is a plain
   * `object`, as a portrait is no part of the form.
   */
  attach: ContentList<SiteTeamMember, object>["attach"];
};

/**
 * Uploading and attaching are two steps. `upload` is keyed by the member's id and gets a callback;
 * the callback receives the media id and passes it to `attach` for the same member.
 */
export function PortraitRow({ member: { id, photoMediaId }, pictures, attach }: PortraitRowProps) {
  const t = useSiteTexts();
  // Looked up by media id, not by member. If the record comes to name another picture, the preview
  // of the old one is no longer found and the line with the tick takes its place.
  const preview = pictures.previewOf(photoMediaId);
  return (
    <div className={styles.row}>
      <PicturePreview
        preview={preview}
        isSet={Boolean(photoMediaId)}
        alt={t.wtPhotoSet}
        sign="person"
        className={styles.portrait}
      />
      <div className={styles.beside}>
        {photoMediaId && !preview && (
          <p className={styles.set}>
            <Icon name="tick" /> {t.wtPhotoSet}
          </p>
        )}
        <PictureButton
          isUploading={pictures.isUploading(id)}
          onChoose={(file) =>
            void pictures.upload(id, file, (mediaId) => attach(id, { photoMediaId: mediaId }))
          }
          data-portrait-upload={id}
        >
          {photoMediaId ? t.wtPhotoReplace : t.wtPhotoUpload}
        </PictureButton>
      </div>
    </div>
  );
}
