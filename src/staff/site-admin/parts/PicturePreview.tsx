// A small picture in its frame: from this device if it was uploaded here, else from the clinic, where `mediaId` is known.
import { SITE_CONTENT_API, sitePath } from "../../../data/api/site-content.ts";
import type { Id } from "../../../data/records/session.ts";
import { Icon, type IconName } from "../../../kit/Icon.tsx";
import { AuthedImg } from "../../../shell/images/AuthedImg.tsx";
import styles from "./PicturePreview.module.css";

type PicturePreviewProps = {
  /** The address of what was uploaded here. */
  preview: string | undefined;
  mediaId?: Id | null;
  /** For a picture that editors see elsewhere. This only says that there is one. */
  isSet?: boolean;
  alt?: string;
  /** Shows while there is no picture. */
  sign?: IconName;
  /** Sets the size. */
  className: string | undefined;
};

export const PicturePreview = (props: PicturePreviewProps) => {
  const { preview, mediaId, isSet, alt = "", sign = "picture", className } = props;
  return (
    <span className={`${styles.frame} ${className}`}>
      {preview ? (
        <img src={preview} alt={alt} />
      ) : mediaId ? (
        <AuthedImg
          src={SITE_CONTENT_API + sitePath("media", mediaId)}
          alt={alt}
          loading="lazy"
          className={styles.stored}
        />
      ) : isSet ? (
        <b>
          <Icon name="tick" />
        </b>
      ) : (
        <Icon name={sign} size={22} />
      )}
    </span>
  );
};
