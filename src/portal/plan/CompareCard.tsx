// The first photo of the progress series and the latest one in the same frame. A slider moves the line between them.
import type { CSSProperties } from "react";
import type { SharedImage } from "../../data/records/portal.ts";
import { mediaSrc } from "../../data/requests/addresses.ts";
import { useAuthedMediaSrc } from "../../shell/images/authed-media.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppBtnGhost, ppCard, ppChip, ppType } from "../look/style-tokens.ts";
import styles from "./CompareCard.module.css";
import type { OpenPhotos } from "./SharedPhoto.tsx";
import { useArrivedPhoto } from "./use-arrived-photo.ts";

type CompareCardProps = {
  isAr: boolean;
  t: PortalTexts;
  images: SharedImage[];
  /** How much of the frame shows the latest photo, in percent. */
  split: number;
  onSplit: (split: number) => void;
  onZoom: OpenPhotos;
};

export function CompareCard({ isAr, t, images, split, onSplit, onZoom }: CompareCardProps) {
  const before = { src: mediaSrc(images[0]?.r2Url ?? ""), alt: t.before };
  const now = { src: mediaSrc(images.at(-1)?.r2Url ?? ""), alt: t.now };
  const rest = `${100 - split}%`;
  return (
    <section className={styles.card} style={ppCard()} data-clay="">
      <header className={styles.head}>
        <div>
          <h2 style={ppType.h2}>{t.compareTitle}</h2>
          <p className={styles.soft} style={ppType.small}>
            {t.compareHint}
          </p>
        </div>
        <button
          type="button"
          title={t.zoomFull}
          data-btn="ghost"
          data-compare-zoom=""
          style={ppBtnGhost({ minWidth: 44 })}
          onClick={() => onZoom([before, now], 0)}
        >
          {t.zoomFull}
        </button>
      </header>
      <div className={styles.frame}>
        <ComparedPhoto {...before} />
        {/* It lies over the first one, from the line to the side where its own name stands. */}
        <ComparedPhoto {...now} cut={{ clipPath: isAr ? `inset(0 ${rest} 0 0)` : `inset(0 0 0 ${rest})` }} />
        <span className={styles.line} style={{ insetInlineStart: rest }} />
      </div>
      <input
        type="range"
        // Runs against the page's direction, so that the handle stands below the line between the photos.
        dir={isAr ? "ltr" : "rtl"}
        className={styles.slider}
        min={0}
        max={100}
        value={split}
        aria-label={t.compareAria}
        onChange={(event) => onSplit(Number(event.target.value))}
      />
    </section>
  );
}

/** The name is on the photo itself, so that it goes when the other photo covers it. */
function ComparedPhoto({ src, alt, cut }: { src: string; alt: string; cut?: CSSProperties }) {
  const address = useArrivedPhoto(useAuthedMediaSrc(src));
  return (
    <div
      role="img"
      aria-label={alt}
      className={styles.photo}
      style={{ ...cut, backgroundImage: address ? `url(${JSON.stringify(address)})` : undefined }}
    >
      <span className={cut ? styles.nameAtEnd : styles.name} style={ppChip()}>
        {alt}
      </span>
    </div>
  );
}
