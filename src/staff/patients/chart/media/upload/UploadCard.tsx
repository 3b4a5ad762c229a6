// A file that is being added to a patient's album: what is to be done with it, how far it is, or why it stopped.

import { memo, type ReactNode, useEffect, useState } from "react";
import { Icon } from "../../../../../kit/Icon.tsx";
import { useStore } from "../../../../../kit/store.ts";
import { useVisibleInterval } from "../../../../../kit/use-visible-interval.ts";
import { AUTO_DIR } from "../../../../../shell/boot/language.ts";
import { objectUrl } from "../../../../../shell/files/prepare-upload.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { MediaCard } from "../gallery/MediaCard.tsx";
import { mediaLabel } from "../media-label.ts";
import styles from "./UploadCard.module.css";
import { UploadChoices } from "./UploadChoices.tsx";
import type { Upload, Uploads } from "./uploads.ts";
import { whyStopped } from "./why-stopped.ts";

/**
 * Draws one upload according to its `state`, which decides the overlay, the text and the buttons.
 * Presses go to `uploads` by id, and the card changes when it is given a changed `upload`. Two
 * things run beside that: the percentage comes from a store of its own, and while a film is
 * processed the card itself keeps asking how far it is. So the asking lasts as long as
 * `Processing` is mounted.
 */
const COPY = {
  en: {
    file: "File",
    upload: "Upload",
    cancel: "Cancel",
    retry: "Retry",
    remove: "Remove",
    processing: "Processing…",
    ready: "Ready",
  },
  ar: {
    file: "ملف",
    upload: "رفع",
    cancel: "إلغاء",
    retry: "إعادة",
    remove: "حذف",
    processing: "جارٍ المعالجة…",
    ready: "جاهز",
  },
};

/**
 * At this pace the 40 quick looks take about 28 seconds.
 */
const LOOK_MS = 700;
/** After so many it looks less often: a long film takes minutes, and every look costs a phone on a weak line something. */
const QUICK_LOOKS = 40;
const CALM_LOOK_MS = 5000;

type UploadCardProps = { upload: Upload; uploads: Uploads };

/**
 * `memo` spares the other cards when one upload changes, provided that the unchanged ones keep
 * their `upload` object.
 */
export const UploadCard = memo(function UploadCard({ upload, uploads }: UploadCardProps) {
  const { lang } = useStaff();
  const t = COPY[lang];
  const { id, file, classified, state, lane, picture } = upload;
  // Can be missing, and the card then falls back to the plain word for a file and the mark "none".
  // A file with a `refusal` gets no retry button, only the one that removes it.
  const { kind } = classified;
  return (
    <MediaCard
      id={id}
      kind={kind}
      lane={lane}
      label={kind ? mediaLabel(kind, classified.label, lang) : t.file}
      marks={{
        "data-card-kind": kind ?? "none",
        "data-card-state": state,
        "data-card-name": file.name,
      }}
      picture={picture ? <Picture source={picture} /> : state !== "choosing" && <span />}
      overlay={<Overlay upload={upload} />}
    >
      {/* Many pictures may be chosen at once, each with the same buttons. */}
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form's fields */}
      <div role="group" aria-label={file.name} className={styles.details}>
        {(state === "uploading" || (kind !== "image" && state === "choosing") || state === "error") && (
          <p className={styles.name} title={file.name} {...AUTO_DIR}>
            {file.name}
          </p>
        )}
        {state === "choosing" && (
          <>
            <UploadChoices upload={upload} onChoose={(choices) => uploads.choose(id, choices)} />
            <div className={styles.buttons}>
              <button type="button" data-btn="solid" onClick={() => uploads.start(id)}>
                {t.upload}
              </button>
              <button
                type="button"
                className={styles.cancel}
                aria-label={t.cancel}
                title={t.cancel}
                onClick={() => uploads.remove(id)}
              >
                <Icon name="cross" />
              </button>
            </div>
          </>
        )}
        {state === "uploading" && <ProgressBar upload={upload} />}
        {state === "processing" && (
          <Processing look={() => void uploads.look(upload)}>{t.processing}</Processing>
        )}
        {state === "ready" && (
          <p className={styles.ready}>
            <Icon name="tick" /> {t.ready}
          </p>
        )}
        {state === "error" && (
          <>
            <p className={styles.failure}>{whyStopped(upload, lang)}</p>
            <div className={styles.buttons}>
              {!classified.refusal && (
                <button type="button" className={styles.retry} onClick={() => uploads.start(id)}>
                  {t.retry}
                </button>
              )}
              <button type="button" className={styles.remove} onClick={() => uploads.remove(id)}>
                {t.remove}
              </button>
            </div>
          </>
        )}
      </div>
    </MediaCard>
  );
});

/** Nothing where the browser can't show it. */
function Picture({ source }: { source: Blob | string }) {
  // Null until the effect has run, and again after the picture failed to load. Nothing is drawn in
  // both cases.
  const [address, setAddress] = useState<string | null>(null);
  useEffect(() => {
    // An address that came as a string wasn't made here, so this way out leaves no cleanup that
    // would revoke it.
    if (typeof source === "string") return setAddress(source);
    const made = objectUrl(source);
    setAddress(made);
    // An object URL keeps its blob in memory until it is revoked. This happens when the source
    // changes or the card goes, and is skipped if no address could be made.
    return () => void (made && URL.revokeObjectURL(made));
  }, [source]);
  return address && <img src={address} alt="" decoding="async" onError={() => setAddress(null)} />;
}

/**
 * Hidden from screen readers, because the details below say the same in words or as a progress
 * bar. While choices are still being made there is no overlay, so the picture stays uncovered.
 */
function Overlay({ upload }: { upload: Upload }): ReactNode {
  const { lang } = useStaff();
  if (upload.state === "choosing") return null;
  return (
    <div className={styles.overlay} data-state={upload.state} aria-hidden="true">
      {upload.state === "uploading" && <Percent upload={upload} />}
      {upload.state === "processing" && COPY[lang].processing}
      {upload.state === "ready" && <Icon name="tick" size={40} />}
      {upload.state === "error" && <Icon name="warning" size={32} />}
    </div>
  );
}

/**
 * A component of its own, so that a step of the percentage renders these few elements and not the
 * whole card.
 */
const Percent = ({ upload }: { upload: Upload }) => (
  <>
    <span className={styles.spinner} />
    {useStore(upload.progress)}%
  </>
);

/**
 * `storeFile` holds the value at 99 while bytes are on their way, so a part of 0.997 shows 99 and
 * not 100. It writes 100 once the file has been put, before the record is made. The file's name is
 * the label, since several bars may run at once.
 */
function ProgressBar({ upload }: { upload: Upload }) {
  const progress = useStore(upload.progress);
  return (
    <div
      role="progressbar"
      aria-label={upload.file.name}
      aria-valuenow={progress}
      aria-valuemin={0}
      aria-valuemax={100}
      className={styles.bar}
    >
      <span style={{ inlineSize: `${progress}%` }} />
    </div>
  );
}

/**
 * The count lives as long as the processing state is shown, so a card that is mounted anew starts
 * with quick looks again.
 */
function Processing({ look, children }: { look: () => void; children: string }) {
  const [looks, setLooks] = useState(0);
  const lookAgain = () => {
    // Counts the look when it is sent, not when it is answered, so looks that fail also lead to
    // the slower pace.
    setLooks(looks + 1);
    look();
  };
  // Looks 1 to 40 are made at the quick pace. The fortieth sets `looks` to 40, which is no longer
  // below the limit, and from then on 5 seconds lie between them.
  useVisibleInterval(lookAgain, looks < QUICK_LOOKS ? LOOK_MS : CALM_LOOK_MS);
  return <p className={styles.processing}>{children}</p>;
}
