// One image, or several in a row, in the whole window: people zoom in, move the picture and turn to the next one.
import { type KeyboardEvent, type PointerEvent, useState } from "react";
import type { MarkShape } from "../../data/records/media.ts";
import { fmtQty } from "../../data/tables/money.ts";
import { Icon } from "../../kit/Icon.tsx";
import { Layer } from "../../kit/layers/Layer.tsx";
import { useStore } from "../../kit/store.ts";
import type { Lang } from "../boot/language.ts";
import { AnnotationLayer } from "./AnnotationLayer.tsx";
import styles from "./ImageZoomViewer.module.css";
import { PictureStage } from "./PictureStage.tsx";
import { isWhole, MAX_SCALE } from "./pan-zoom.ts";
import { usePanZoom } from "./use-pan-zoom.ts";
import type { Press } from "./use-view-gestures.ts";
import { ViewerButton } from "./ViewerButton.tsx";
import { ViewerFrame } from "./ViewerFrame.tsx";
import bars from "./viewer.module.css";

/**
 * COPY[lang] is read without a fallback, so both languages need the same keys. The words for back
 * and next speak of the order of the list, not of a side of the screen.
 */
const COPY = {
  en: {
    viewer: "Image viewer",
    close: "Close",
    zoomIn: "Zoom in",
    zoomOut: "Zoom out",
    reset: "Fit",
    back: "Previous image",
    next: "Next image",
    hint: "Pinch, double-tap or use the buttons to zoom. Drag to move.",
  },
  ar: {
    viewer: "عارض الصور",
    close: "إغلاق",
    zoomIn: "تكبير",
    zoomOut: "تصغير",
    reset: "ملاءمة",
    back: "الصورة السابقة",
    next: "الصورة التالية",
    hint: "قرّب بإصبعين أو انقر نقرتين أو استخدم الأزرار للتكبير. اسحب للتحريك.",
  },
};

/**
 * Annotations that are null or absent are drawn as an empty list. With an empty alt the layer is
 * labelled with copy.viewer instead.
 */
export type ZoomImage = { src: string; alt: string; annotations?: readonly MarkShape[] | null };

export type ImageZoomViewerProps = {
  /**
   * May be empty, in which case nothing is rendered.
   */
  images: readonly ZoomImage[];
  /** The image that is shown first. */
  index: number;
  lang: Lang;
  onClose: () => void;
};

/**
 * How far sideways from the press, in CSS pixels, the finger must be when it lifts; exactly 40 is
 * enough.
 */
const SWIPE_PX = 40;

/**
 * Only the first index given counts, because it merely seeds the state. The hooks for zooming live
 * in Viewer, so that they run only when there is an image.
 */
export function ImageZoomViewer(props: ImageZoomViewerProps) {
  const [index, setIndex] = useState(props.index);
  const { length } = props.images;
  // Wraps any number into the list. With three images, -1 becomes (-1 + 3) % 3 = 2, and 3 becomes
  // 0. Fractions are cut off and NaN counts as 0. An empty list gives NaN here, so that no image
  // is found below.
  const place = (((Math.trunc(index) || 0) % length) + length) % length;
  const image = props.images[place];
  // Counts from the wrapped place, so the stored index never drifts more than one step outside the
  // list.
  const turn = (by: number) => setIndex(place + by);
  // Viewer has no key and stays mounted from one image to the next. The zoom starts over because
  // usePanZoom notices another src, forgets the size and goes back to FITTED.
  return image && <Viewer {...props} image={image} place={place} turn={turn} />;
}

type ViewerProps = ImageZoomViewerProps & { image: ZoomImage; place: number; turn: (by: number) => void };

function Viewer({ images, image, place, turn, lang, onClose }: ViewerProps) {
  const copy = COPY[lang];
  const hasSeveral = images.length > 1;
  /** The steps to the image on the left and to the one on the right. */
  const [toLeft, toRight] = lang === "ar" ? [1, -1] : [-1, 1];

  /** Turns to another image when the finger has gone far enough sideways; until then the picture follows it. */
  const swipe = (press: PointerEvent): Press => {
    // Sets `translate`, not `transform`, which usePanZoom writes on the same element; the two add
    // up instead of overwriting each other. `zoom` is declared further down, which works because
    // this runs only during a gesture.
    const follow = (by: string) => zoom.picture.ref.current?.style.setProperty("translate", by);
    // Kept for `end`, which gets no coordinates. A press that never moves stays at 0 and turns
    // nothing.
    let [x, y] = [0, 0];
    return {
      move: ({ clientX, clientY }) => {
        [x, y] = [clientX - press.clientX, clientY - press.clientY];
        // A mostly vertical movement, or a single image, puts the picture back in place.
        follow(hasSeveral && Math.abs(x) > Math.abs(y) ? `${x}px` : "");
      },
      end: (how) => {
        // Comes first, however the press ends; otherwise a short or cancelled swipe would leave
        // the picture shifted.
        follow("");
        // Released at x = -60, y = 20, this is a swipe: it turns by 1 in English and by -1 in
        // Arabic. At x = -30, or at x = -60 with y = 70, the picture just goes back.
        const isSwipe = how === "released" && Math.abs(x) >= SWIPE_PX && Math.abs(x) > Math.abs(y);
        // What lies on the right comes when the finger goes to the left.
        if (hasSeveral && isSwipe) turn(x < 0 ? toRight : toLeft);
      },
    };
  };
  const zoom = usePanZoom({
    src: image.src,
    // Swiping is offered only up to a scale of 1.01. Beyond that, null leaves the press to moving
    // the picture.
    takePress: (event, scale) => (isWhole(scale) ? swipe(event) : null),
  });
  const scale = useStore(zoom.scale);

  const onKeyDown = (event: KeyboardEvent) => {
    const by = { ArrowLeft: toLeft, ArrowRight: toRight }[event.key];
    // Zoomed in, the arrows move the picture instead: in English, ArrowRight turns by 1 at scale 1
    // but pans by 40 pixels at 2.5.
    if (!by || !hasSeveral || !isWhole(scale)) return zoom.onKeyDown(event);
    event.preventDefault();
    turn(by);
  };

  // The buttons at the sides step by -1 and 1 in both languages; only swipes and arrow keys go
  // through toLeft and toRight.
  return (
    <Layer
      kind="viewer"
      onClose={onClose}
      aria-label={image.alt || copy.viewer}
      lang={lang}
      dir={lang === "ar" ? "rtl" : "ltr"}
      data-image-zoom=""
    >
      <ViewerFrame onKeyDown={onKeyDown}>
        <div className={bars.bar}>
          <ViewerButton label={copy.close} onClick={onClose} data-first-focus="" data-izv-close="">
            <Icon name="cross" size={22} />
          </ViewerButton>
          <ViewerButton
            label={copy.zoomOut}
            disabled={scale <= 1.001}
            onClick={zoom.zoomOut}
            data-izv-zoomout=""
          >
            <Icon name="zoomOut" size={22} />
          </ViewerButton>
          <ViewerButton
            label={copy.zoomIn}
            disabled={scale >= MAX_SCALE - 0.001}
            onClick={zoom.zoomIn}
            data-izv-zoomin=""
          >
            <Icon name="zoomIn" size={22} />
          </ViewerButton>
          <button
            type="button"
            className={bars.tool}
            disabled={zoom.isFitted}
            onClick={zoom.showWhole}
            data-izv-reset=""
          >
            {copy.reset}
          </button>
          <span role="status" dir="ltr">
            {Math.round(scale * 100)}%
          </span>
          {hasSeveral && (
            <span className={styles.counter} aria-live="polite" data-izv-counter="">
              {[place + 1, images.length].map((number) => fmtQty(number, lang === "ar")).join("/")}
            </span>
          )}
        </div>
        <PictureStage
          zoom={zoom}
          src={image.src}
          alt={image.alt}
          lang={lang}
          className={isWhole(scale) ? undefined : styles.movable}
          marks={{ viewport: { "data-izv-viewport": "" }, picture: { "data-izv-wrap": "" } }}
          controls={
            hasSeveral && (
              <>
                <button
                  type="button"
                  className={styles.back}
                  aria-label={copy.back}
                  onClick={() => turn(-1)}
                  data-izv-back=""
                >
                  <Icon name="back" size={22} />
                </button>
                <button
                  type="button"
                  className={styles.next}
                  aria-label={copy.next}
                  onClick={() => turn(1)}
                  data-izv-next=""
                >
                  <Icon name="onward" size={22} />
                </button>
              </>
            )
          }
        >
          <AnnotationLayer
            shapes={image.annotations ?? []}
            nw={zoom.natural.width}
            nh={zoom.natural.height}
          />
        </PictureStage>
        <p className={styles.hint}>{copy.hint}</p>
      </ViewerFrame>
    </Layer>
  );
}
