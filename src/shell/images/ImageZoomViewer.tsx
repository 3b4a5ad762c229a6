// One image, or several in a row, in the whole window: people zoom in, move the picture and turn to the next one.
import { Layer } from "../../kit/layers/Layer.tsx";
import type { Lang } from "../boot/language.ts";
import { AuthedImg } from "./AuthedImg.tsx";

export type ZoomImage = { src: string; alt: string };

export type ImageZoomViewerProps = {
  images: readonly ZoomImage[];
  /** The image that is shown first. */
  index: number;
  lang: Lang;
  onClose: () => void;
};

export function ImageZoomViewer({ images, index, onClose }: ImageZoomViewerProps) {
  const image = images[index];
  if (!image) return null;
  return (
    <Layer kind="viewer" onClose={onClose} aria-label={image.alt} data-image-zoom="">
      <AuthedImg {...image} />
    </Layer>
  );
}
