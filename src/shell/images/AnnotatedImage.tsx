// An image with its marks, which lie on their places in the picture also where it is cropped.
import { type CSSProperties, useRef, useState } from "react";
import type { MarkShape } from "../../data/records/media.ts";
import { mediaRetrySrc } from "../../data/requests/addresses.ts";
import styles from "./AnnotatedImage.module.css";
import { AnnotationLayer } from "./AnnotationLayer.tsx";
import { AuthedImg } from "./AuthedImg.tsx";
import { zoomTriggerProps } from "./zoom-trigger.ts";

export type AnnotatedImageProps = {
  src: string;
  alt: string;
  annotations: readonly MarkShape[];
  style?: CSSProperties;
  className?: string;
  /** Opens the image at full size. One that has failed is then asked for again here, too. */
  onActivate?: () => void;
  activateLabel?: string;
};

/** Marks that are thin in the picture would hardly show in a small thumbnail. */
const THINNEST_PX = 1.5;

export function AnnotatedImage(props: AnnotatedImageProps) {
  const { src, alt, annotations, style, className, onActivate, activateLabel } = props;
  const [shown, setShown] = useState({ src, nw: 0, nh: 0, thinnest: 1 });
  const [attempt, setAttempt] = useState(0);
  const hasFailed = useRef(false);
  const activate = () => {
    if (hasFailed.current) setAttempt(attempt + 1);
    onActivate?.();
  };
  return (
    <span
      className={[styles.box, className].join(" ")}
      style={style}
      {...(onActivate && zoomTriggerProps(activate, activateLabel || alt, alt))}
      data-annotated-image=""
    >
      <AuthedImg
        src={mediaRetrySrc(src, attempt)}
        alt={alt}
        loading="lazy"
        className={styles.image}
        onLoad={({ currentTarget: image }) => {
          hasFailed.current = false;
          const { naturalWidth: nw, naturalHeight: nh, clientWidth, clientHeight } = image;
          const scale = Math.max(clientWidth / nw, clientHeight / nh) || 1;
          setShown({ src, nw, nh, thinnest: THINNEST_PX / scale });
        }}
        onError={() => {
          hasFailed.current = true;
        }}
      />
      {annotations.length > 0 && shown.src === src && <AnnotationLayer shapes={annotations} {...shown} />}
    </span>
  );
}
