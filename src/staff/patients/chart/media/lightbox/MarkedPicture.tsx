// The image with its marks, the later ones above the earlier, and the one that is being drawn.
import { type ReactNode, useMemo } from "react";
import type { MarkShape } from "../../../../../data/records/media.ts";
import { isSecondPress } from "../../../../../kit/second-press.ts";
import { useStore } from "../../../../../kit/store.ts";
import { AnnotationLayer } from "../../../../../shell/images/AnnotationLayer.tsx";
import { PictureStage } from "../../../../../shell/images/PictureStage.tsx";
import type { Size } from "../../../../../shell/images/pan-zoom.ts";
import type { PanZoom } from "../../../../../shell/images/use-pan-zoom.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { LabelBox } from "./LabelBox.tsx";
import styles from "./MarkedPicture.module.css";
import type { Drawing } from "./use-drawing.ts";

type MarkedPictureProps = {
  src: string;
  alt: string;
  zoom: PanZoom;
  drawing: Drawing;
  marks: readonly MarkShape[];
  /** Lies over the picture and stays in place. */
  children: ReactNode;
};

const NAMES = {
  viewport: { "data-lb-viewport": "" },
  picture: { "data-lb-wrapper": "" },
  failure: { "data-lb-error": "" },
  retry: { "data-lb-retry": "" },
};

export function MarkedPicture({ src, alt, zoom, drawing, marks, children }: MarkedPictureProps) {
  const { lang } = useStaff();
  const { natural, scale, isZoomed } = zoom;
  // Not drawn anew while another mark grows under the pointer.
  const drawn = useMemo(
    () => <AnnotationLayer shapes={marks} nw={natural.width} nh={natural.height} />,
    [marks, natural.width, natural.height],
  );

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: a label is put where somebody points
    // biome-ignore lint/a11y/noStaticElementInteractions: the picture is no control
    <div
      className={styles.place}
      data-tool={drawing.tool ?? "none"}
      data-zoomed={isZoomed || undefined}
      onClick={drawing.onClick}
      // The second press of a double click leaves the focus in the box that the first one opened.
      onMouseDown={(event) => isSecondPress(event) && event.preventDefault()}
    >
      <PictureStage src={src} alt={alt} lang={lang} zoom={zoom} marks={NAMES} className={styles.viewport}>
        <div ref={drawing.sheet} className={styles.sheet}>
          {drawn}
          <GrowingMark mark={drawing.growing} natural={natural} />
          {drawing.label && <LabelBox label={drawing.label} color={drawing.pen.color} scale={scale} />}
        </div>
      </PictureStage>
      {children}
    </div>
  );
}

function GrowingMark({ mark, natural }: { mark: Drawing["growing"]; natural: Size }) {
  const shape = useStore(mark);
  return shape && <AnnotationLayer shapes={[shape]} nw={natural.width} nh={natural.height} />;
}
