// One image of a patient in the whole window, where staff look closely and draw marks.

import { useMemo, useRef, useState } from "react";
import type { MarkShape, MediaAnnotation } from "../../../../../data/records/media.ts";
import type { Id, Iso } from "../../../../../data/records/session.ts";
import { counted } from "../../../../../data/tables/counted.ts";
import { Icon } from "../../../../../kit/Icon.tsx";
import { Layer } from "../../../../../kit/layers/Layer.tsx";
import { isSecondPress } from "../../../../../kit/second-press.ts";
import { useStore } from "../../../../../kit/store.ts";
import { useLostFocus } from "../../../../../kit/use-lost-focus.ts";
import { usePhoneTier } from "../../../../../kit/use-phone-tier.ts";
import { type PanZoom, usePanZoom } from "../../../../../shell/images/use-pan-zoom.ts";
import { ViewerButton } from "../../../../../shell/images/ViewerButton.tsx";
import { ViewerFrame } from "../../../../../shell/images/ViewerFrame.tsx";
import viewer from "../../../../../shell/images/viewer.module.css";
import { changeAnswersTo, keyOfRead, useClinicReadWhen } from "../../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { useChart } from "../../chart-context.tsx";
import { notifyMediaChanged } from "../media-changed.ts";
import { CopyButton } from "./CopyButton.tsx";
import { DrawingTools } from "./DrawingTools.tsx";
import { MarkedPicture } from "./MarkedPicture.tsx";
import { MarksPanel } from "./MarksPanel.tsx";
import styles from "./MediaLightbox.module.css";
import toolbar from "./toolbar.module.css";
import { useDrawing } from "./use-drawing.ts";
import { useUnsavedMarks } from "./use-unsaved-marks.ts";

const COPY = {
  en: {
    close: "Close",
    zoomIn: "Zoom in",
    zoomOut: "Zoom out",
    fit: "Fit",
    atRisk: counted("en", {
      one: "1 mark isn’t saved. Close again to leave without it.",
      other: "{n} marks aren’t saved. Close again to leave without them.",
    }),
    leave: "Close without saving",
  },
  ar: {
    close: "إغلاق",
    zoomIn: "تكبير",
    zoomOut: "تصغير",
    fit: "ملاءمة",
    atRisk: counted("ar", {
      one: "علامة واحدة لم تُحفظ. اضغط «إغلاق» مرة أخرى للخروج من دونها.",
      two: "علامتان لم تُحفظا. اضغط «إغلاق» مرة أخرى للخروج من دونهما.",
      few: "{n} علامات لم تُحفظ. اضغط «إغلاق» مرة أخرى للخروج من دونها.",
      other: "{n} علامة لم تُحفظ. اضغط «إغلاق» مرة أخرى للخروج من دونها.",
    }),
    leave: "إغلاق دون حفظ",
  },
};

export type MediaLightboxProps = {
  /** Null for an image without a record of its own, such as one of a progress series: it takes no marks. */
  mediaId: Id | null;
  /** The marks on such an image, which are only shown. */
  marks?: readonly MarkShape[] | null;
  src: string;
  /** The caption. */
  alt: string;
  /** Whether the patient sees the image. Only then can marks be shown to them. */
  mediaShared: boolean;
  /** Undefined until it is known. */
  addedAt?: Iso;
  onClose: () => void;
};

/** Another image begins without the tool and the view of the last one. */
export const MediaLightbox = (props: MediaLightboxProps) => (
  <Lightbox key={props.mediaId ?? props.src} {...props} />
);

function Lightbox(props: MediaLightboxProps) {
  const { mediaId, marks, src, alt, mediaShared, addedAt, onClose } = props;
  const { lang } = useStaff();
  const { patientId } = useChart();
  const { isPhone } = usePhoneTier();
  const copy = COPY[lang];
  const takesMarks = mediaId !== null;

  const saved = useClinicReadWhen(takesMarks, "getMediaAnnotations", mediaId ?? "");
  const changeSaved = (update: (marks: MediaAnnotation[]) => MediaAnnotation[]) => {
    changeAnswersTo(keyOfRead("getMediaAnnotations", mediaId ?? ""), update);
    notifyMediaChanged(patientId);
  };
  const unsaved = useUnsavedMarks(mediaId, (added) =>
    changeSaved((marks) => [...marks.filter(({ id }) => !added.some((one) => one.id === id)), ...added]),
  );
  const shapes = useMemo(
    () => [...(marks ?? []), ...(saved.value ?? []).map(({ shape }) => shape), ...unsaved.shapes],
    [marks, saved.value, unsaved.shapes],
  );

  const [wasWarned, setWarned] = useState(false);
  const isWarned = wasWarned && unsaved.isAtRisk;
  const drawing = useDrawing(unsaved.add);
  const zoom = usePanZoom({
    src,
    takePress: (event) => {
      // They go on with the picture. The warning would cover it, and comes again when they close.
      setWarned(false);
      return drawing.takePress(event);
    },
    doubleTapZooms: drawing.tool === null,
  });

  const leave = () => {
    unsaved.drop();
    onClose();
  };
  const close = () => {
    // The back button of a phone ends typing first.
    if (drawing.label) drawing.label.setDown();
    else if (isWarned || !unsaved.isAtRisk) leave();
    else setWarned(true);
  };

  // Not to "Close", which the next Enter would press.
  const body = useRef<HTMLDivElement>(null);
  const lostFocus = useLostFocus(body);

  const zoomButtons = (
    <>
      <ViewerButton label={copy.zoomOut} onClick={zoom.zoomOut} data-lb-zoomout="">
        <Icon name="minus" size={20} />
      </ViewerButton>
      <ViewerButton label={copy.zoomIn} onClick={zoom.zoomIn} data-lb-zoomin="">
        <Icon name="plus" size={20} />
      </ViewerButton>
    </>
  );

  return (
    <Layer kind="viewer" onClose={close} aria-label={alt} data-media-lightbox="">
      <ViewerFrame onKeyDown={zoom.onKeyDown}>
        <div className={viewer.bar} data-lb-toolbar="">
          <ViewerButton
            label={copy.close}
            data-lb-close=""
            data-first-focus=""
            // The second click of a double click is no answer to the warning.
            onClick={(event) => isSecondPress(event) || close()}
          >
            <Icon name="cross" size={20} />
            {!isPhone && <span className={toolbar.word}>{copy.close}</span>}
          </ViewerButton>
          {!(isPhone && takesMarks) && zoomButtons}
          <button type="button" className={viewer.tool} data-lb-fit="" onClick={zoom.showWhole}>
            {copy.fit}
          </button>
          <span className={styles.percent} dir="ltr">
            <Percent scale={zoom.scale} />
          </span>
          {takesMarks && (
            <DrawingTools
              tool={drawing.tool}
              onTool={drawing.setTool}
              pen={drawing.pen}
              onPen={drawing.setPen}
              zoomButtons={zoomButtons}
            />
          )}
          <span className={styles.end}>
            <CopyButton src={src} />
          </span>
        </div>
        <div ref={body} tabIndex={-1} className={styles.body} {...lostFocus}>
          <MarkedPicture src={src} alt={alt} zoom={zoom} drawing={drawing} marks={shapes}>
            {isWarned && (
              <div className={styles.warning} role="alert" data-lb-warning="">
                {copy.atRisk(unsaved.shapes.length)}
                <button type="button" data-btn="danger" onClick={leave}>
                  {copy.leave}
                </button>
              </div>
            )}
          </MarkedPicture>
          {takesMarks && (
            <MarksPanel
              unsaved={unsaved}
              saved={saved}
              isImageShared={mediaShared}
              addedAt={addedAt}
              onChanged={changeSaved}
            />
          )}
        </div>
      </ViewerFrame>
    </Layer>
  );
}

/** The only part of the lightbox that renders at every step of a pinch. */
const Percent = ({ scale }: Pick<PanZoom, "scale">) => <>{Math.round(useStore(scale) * 100)}%</>;
