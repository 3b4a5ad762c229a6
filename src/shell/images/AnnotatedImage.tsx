// An image with its marks, which lie on their places in the picture also where it is cropped.
import { type CSSProperties, useState } from "react";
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

export function AnnotatedImage(props: AnnotatedImageProps) {
  const { src, alt, annotations, style, className, onActivate, activateLabel } = props;
  const [shown, setShown] = useState({ src, nw: 0, nh: 0 });
  const [failures, setFailures] = useState(0);
  const [attempt, setAttempt] = useState(0);
  const activate = () => {
    setAttempt(failures);
    onActivate?.();
  };
  return (
    <span
      className={[styles.box, className].join(" ")}
      style={style}
      {...(onActivate && zoomTriggerProps(activate, activateLabel || alt))}
      data-annotated-image=""
    >
      <AuthedImg
        src={mediaRetrySrc(src, attempt)}
        alt={alt}
        loading="lazy"
        className={styles.image}
        onLoad={({ currentTarget: { naturalWidth: nw, naturalHeight: nh } }) => setShown({ src, nw, nh })}
        onError={() => setFailures(attempt + 1)}
      />
      {annotations.length > 0 && shown.src === src && (
        <AnnotationLayer shapes={annotations} nw={shown.nw} nh={shown.nh} />
      )}
    </span>
  );
}
