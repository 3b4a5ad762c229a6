// The frame of every card in the album: a picture or a sign above, what can be done with it below.
import type { ReactNode } from "react";
import type { MediaLane } from "../../../../../data/records/media.ts";
import type { MediaKind } from "../../../../../data/tables/media-formats.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import styles from "./MediaCard.module.css";

const COPY = {
  en: { diagnostic: "DX", shared: "Shared" },
  ar: { diagnostic: "تشخيص", shared: "مُشارَك" },
};

type MediaCardProps = {
  id: string;
  /** Null for a file that was refused. */
  kind: MediaKind | null;
  lane: MediaLane | null;
  /** What kind of file it is, in words. */
  label: string;
  /** What its state adds to the marks: `data-card-state`, `data-card-name` … */
  marks: Record<`data-${string}`, string>;
  /** A picture that fills the upper part. Without one a sign of the kind stands there. */
  picture?: ReactNode;
  isShared?: boolean;
  /** Lies over the picture: the progress of an upload, a spinner, an error. */
  overlay?: ReactNode;
  /** Opens the file at a press on the picture. */
  onOpen?: () => void;
  openLabel?: string;
  children: ReactNode;
};

export function MediaCard(props: MediaCardProps) {
  const { id, kind, lane, label, marks, picture, isShared, overlay, onOpen, openLabel, children } = props;
  const t = COPY[useStaff().lang];
  return (
    <article className={styles.card} data-media-card={id} {...marks}>
      <div className={styles.picture} data-tint={tintOf(kind, lane)}>
        {picture || <KindSign kind={kind} />}
        {onOpen && <button type="button" aria-label={openLabel} data-media-open={id} onClick={onOpen} />}
        {overlay && <div className={styles.overlay}>{overlay}</div>}
        <span className={styles.label}>{label}</span>
        {lane === "diagnostic" && <span className={styles.diagnostic}>{t.diagnostic}</span>}
        {isShared && <span className={styles.shared}>{t.shared}</span>}
      </div>
      <div className={styles.details}>{children}</div>
    </article>
  );
}

/** The colour of the ground behind a sign or a picture that is still loading. */
function tintOf(kind: MediaKind | null, lane: MediaLane | null) {
  if (kind === "video") return "film";
  if (kind === "pdf") return "report";
  return kind === "image" && lane !== "diagnostic" ? "photo" : "scan";
}

function KindSign({ kind }: { kind: MediaKind | null }) {
  if (kind === "image" || kind === "video") {
    return (
      <svg className={styles.sign} viewBox="0 0 24 24" aria-hidden="true">
        {kind === "video" ? (
          <path d="M3 5h18v14H3z M10 9v6l5-3z" />
        ) : (
          <path d="M3 5h18v14H3z M3 16l5-5 4 4 3-3 6 5 M16 9h.01" />
        )}
      </svg>
    );
  }
  return (
    <span className={styles.sign} data-report-glyph="" aria-hidden="true">
      <svg viewBox="0 0 24 24" aria-hidden="true">
        <path d="M6 3h8l4 4v14H6z M14 3v4h4" />
      </svg>
      {kind === "pdf" && "PDF"}
    </span>
  );
}
