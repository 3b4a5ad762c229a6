// A small picture in its frame, if it was uploaded here. Of others this only says whether they exist: editors see them on the
// site.
import { Icon, type IconName } from "../../../kit/Icon.tsx";
import styles from "./PicturePreview.module.css";

type PicturePreviewProps = {
  /** The address of what was uploaded here. */
  preview: string | undefined;
  isSet?: boolean;
  alt?: string;
  /** Shows while there is no picture. */
  sign?: IconName;
  /** Sets the size. */
  className: string | undefined;
};

export const PicturePreview = (props: PicturePreviewProps) => {
  const { preview, isSet, alt = "", sign = "picture", className } = props;
  return (
    <span className={`${styles.frame} ${className}`}>
      {preview ? (
        <img src={preview} alt={alt} />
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
