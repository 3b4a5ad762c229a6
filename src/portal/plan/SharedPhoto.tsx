// A photo that the clinic has shared, with the marks that the dentist has drawn on it. A press opens it at full size.
import type { SharedImage } from "../../data/records/portal.ts";
import { AnnotatedImage } from "../../shell/images/AnnotatedImage.tsx";
import { AuthedImg } from "../../shell/images/AuthedImg.tsx";
import { zoomTriggerProps } from "../../shell/images/zoom-trigger.ts";

/** Opens the full-size viewer with these photos, at the one with this place. */
export type OpenPhotos = (images: { src: string; alt: string }[], index: number) => void;

type SharedPhotoProps = {
  image: SharedImage;
  alt: string;
  /** What a press does. */
  label: string;
  onOpen: () => void;
};

export function SharedPhoto({ image, alt, label, onOpen }: SharedPhotoProps) {
  const { r2Url, annotations } = image;
  return annotations?.length ? (
    <AnnotatedImage
      src={r2Url}
      alt={alt}
      annotations={annotations}
      onActivate={onOpen}
      activateLabel={label}
    />
  ) : (
    <AuthedImg src={r2Url} alt={alt} loading="lazy" {...zoomTriggerProps(onOpen, label, alt)} />
  );
}
