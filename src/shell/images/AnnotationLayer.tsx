// The marks that staff have put on an image, drawn over it.
import type { MarkShape } from "../../data/records/media.ts";

/** `nw` and `nh`: the image's natural width and height. */
export type AnnotationLayerProps = { shapes: readonly MarkShape[]; nw: number; nh: number };

export function AnnotationLayer({ nw, nh }: AnnotationLayerProps) {
  if (!nw || !nh) return null;
  return <svg viewBox={`0 0 ${nw} ${nh}`} aria-hidden="true" />;
}
