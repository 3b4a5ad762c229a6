/*
 * Draws the box of a picture: the picture itself if it was uploaded here, a tick if one is set but
 * there is no preview, and otherwise an icon.
 */
import { NavIcon } from "../../workspace/layout/NavIcon.tsx";
import { PICTURE } from "../site-icons.ts";
import styles from "./PicturePreview.module.css";

type PicturePreviewProps = {
  shape: "logo" | "hero";
  isSet: boolean;
  /** The picture, if it was uploaded here. */
  preview: string | undefined;
};

export const PicturePreview = ({ shape, isSet, preview }: PicturePreviewProps) => (
  <div className={styles.preview} data-shape={shape}>
    {preview ? (
      <img src={preview} alt="" />
    ) : isSet ? (
      <span aria-hidden="true">✓</span>
    ) : (
      <NavIcon {...PICTURE} />
    )}
  </div>
);
