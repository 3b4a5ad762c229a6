// One image of a patient in the whole window, where staff draw marks on it.
import type { Id } from "../../../../data/records/session.ts";
import { Layer } from "../../../../kit/layers/Layer.tsx";
import { AuthedImg } from "../../../../shell/images/AuthedImg.tsx";

export type MediaLightboxProps = {
  /** Null for an image without a record of its own, such as one of a progress series: it takes no marks. */
  mediaId: Id | null;
  src: string;
  /** The caption. */
  alt: string;
  /** Whether the patient sees the image. Only then can marks be shown to them. */
  mediaShared: boolean;
  onClose: () => void;
};

export const MediaLightbox = ({ src, alt, onClose }: MediaLightboxProps) => (
  <Layer kind="viewer" onClose={onClose} aria-label={alt} data-media-lightbox="">
    <AuthedImg src={src} alt={alt} />
  </Layer>
);
