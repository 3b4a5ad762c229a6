import { isSecondPress } from "../../../kit/second-press.ts";
import { useMovedRow } from "../../../kit/use-moved-row.ts";
import { AuthedImg } from "../../../shell/images/AuthedImg.tsx";
import { NavIcon } from "../../workspace/layout/NavIcon.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { PICTURE } from "../site-icons.ts";
import styles from "./GalleryRow.module.css";

type GalleryRowProps = {
  /** Counted from 0, among `count`. */
  place: number;
  count: number;
  url: string | undefined;
  busy: boolean;
  /** `follow` is to be called right before the row moves. */
  onMove: (by: 1 | -1, follow: () => void) => void;
  onRemove: () => void;
};

/** One picture of the app gallery. */
export function GalleryRow({ place, count, url, busy, onMove, onRemove }: GalleryRowProps) {
  const { t: words } = useStaff();
  const t = useSiteTexts();
  const followRow = useMovedRow(place);
  const arrow = (by: 1 | -1, sign: string, name: string) => (
    <button
      type="button"
      className={styles.button}
      aria-label={name}
      title={name}
      disabled={place + by < 0 || place + by >= count}
      // A `disabled` button would lose the focus.
      aria-disabled={busy}
      onClick={({ currentTarget }) => {
        if (busy) return;
        // On a slow network they may have gone on elsewhere before the row moves.
        onMove(by, () => document.activeElement?.contains(currentTarget) && followRow(currentTarget));
      }}
    >
      {sign}
    </button>
  );
  return (
    <li className={styles.row}>
      <span className={styles.thumbnail}>
        {url ? <SiteMediaImage url={url} /> : <NavIcon {...PICTURE} />}
      </span>
      <span className={styles.place}>{place + 1}</span>
      <span tabIndex={-1} className={styles.buttons}>
        {arrow(-1, "↑", words.moveUp)}
        {arrow(1, "↓", words.moveDown)}
      </span>
      <button
        type="button"
        className={styles.remove}
        aria-label={t.wbRemove}
        title={t.wbRemove}
        aria-disabled={busy}
        onClick={(event) => busy || isSecondPress(event) || onRemove()}
      >
        ✕
      </button>
    </li>
  );
}

/** Covers its box. Editors see pictures before they are public. */
const SiteMediaImage = ({ url }: { url: string }) => <AuthedImg src={url} alt="" className={styles.image} />;
