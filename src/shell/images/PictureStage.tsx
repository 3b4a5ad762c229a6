// Where a viewer shows its picture. It fills what the bars leave free, says when the picture can't be loaded, and then asks
// for it again. `usePanZoom` moves it.
import { type MouseEvent, type ReactNode, useState } from "react";
import { mediaRetrySrc } from "../../data/requests/addresses.ts";
import type { Marks } from "../../kit/marks.ts";
import type { Lang } from "../boot/language.ts";
import { AuthedImg } from "./AuthedImg.tsx";
import styles from "./PictureStage.module.css";
import type { PanZoom } from "./use-pan-zoom.ts";
import viewer from "./viewer.module.css";

const COPY = {
  en: {
    failed: "This image could not be loaded.",
    why: "The file did not reach this device — the connection or the media service refused it.",
    retry: "Try again",
  },
  ar: {
    failed: "تعذّر تحميل هذه الصورة.",
    why: "لم يصل الملف إلى الجهاز — رفضه الاتصال أو خدمة الوسائط.",
    retry: "أعد المحاولة",
  },
};

type PictureStageProps = {
  zoom: PanZoom;
  src: string;
  alt: string;
  lang: Lang;
  marks?: { [part in "viewport" | "picture" | "failure" | "retry"]?: Marks };
  /** For the viewport, such as a cursor. */
  className?: string;
  /** Lies over the picture and moves with it. */
  children?: ReactNode;
  /** Lies over the viewport and stays in place. */
  controls?: ReactNode;
};

export function PictureStage({ className, controls, ...picture }: PictureStageProps) {
  return (
    <div
      className={[viewer.viewport, styles.stage, className].join(" ")}
      {...picture.zoom.viewport}
      {...picture.marks?.viewport}
    >
      <Picture key={picture.src} {...picture} />
      {controls}
    </div>
  );
}

function Picture({ zoom, src, alt, lang, marks, children }: PictureStageProps) {
  const [attempt, setAttempt] = useState(0);
  const [hasFailed, setFailed] = useState(false);
  const copy = COPY[lang];
  const address = mediaRetrySrc(src, attempt);
  const retry = ({ currentTarget }: MouseEvent) => {
    // The button goes now. With the focus on the viewer's frame, its keys still work.
    currentTarget.closest<HTMLElement>("[tabindex]")?.focus({ preventScroll: true });
    setFailed(false);
    setAttempt(attempt + 1);
  };
  return (
    <>
      <div className={styles.picture} {...zoom.picture} {...marks?.picture}>
        <AuthedImg
          key={attempt}
          src={address}
          alt={alt}
          draggable={false}
          className={styles.image}
          onLoad={(event) => {
            setFailed(false);
            zoom.onLoad(event);
          }}
          onError={() => setFailed(true)}
        />
        {children}
      </div>
      {hasFailed ? (
        <div role="alert" className={styles.failure} {...marks?.failure}>
          <strong>{copy.failed}</strong>
          <p>{copy.why}</p>
          <button type="button" data-btn="solid" onClick={retry} {...marks?.retry}>
            {copy.retry}
          </button>
        </div>
      ) : (
        !zoom.natural.width && <span className={styles.loading} />
      )}
    </>
  );
}
