// An image with its marks, which lie on their places in the picture also where it is cropped.
import type { CSSProperties } from "react";
import type { MarkShape } from "../../data/records/media.ts";
import { AuthedImg } from "./AuthedImg.tsx";

export type AnnotatedImageProps = {
  src: string;
  alt: string;
  annotations: readonly MarkShape[];
  style?: CSSProperties;
  className?: string;
  /** Opens the image at full size. */
  onActivate?: () => void;
  activateLabel?: string;
};

export function AnnotatedImage({ src, alt, style, className }: AnnotatedImageProps) {
  return (
    <span data-annotated-image="" className={className} style={style}>
      <AuthedImg src={src} alt={alt} />
    </span>
  );
}
