// The photos of the progress series, one below the other, with what the clinic has written about each.

import type { SharedImage } from "../../data/records/portal.ts";
import { mediaSrc } from "../../data/requests/addresses.ts";
import { Icon } from "../../kit/Icon.tsx";
import { asWritten } from "../../kit/text-language.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppChip, ppEmpty, ppType } from "../look/style-tokens.ts";
import { timelineItems } from "./plan-rows.ts";
import { type OpenPhotos, SharedPhoto } from "./SharedPhoto.tsx";
import styles from "./Timeline.module.css";

/**
 * The images are expected from the oldest to the newest; they aren't sorted here.
 */
type TimelineProps = { isAr: boolean; t: PortalTexts; images: SharedImage[]; onZoom: OpenPhotos };

/**
 * Turns the images into items once and draws header, list and viewer photos from them. Stage and
 * caption come from staff and may be missing, so each is left out when empty and marked with its
 * own language when not.
 */
export function Timeline({ isAr, t, images, onZoom }: TimelineProps) {
  const items = timelineItems(images, isAr);
  // In the same order as the items, so the place of an item in the list is also its index in the
  // viewer. A press on the second photo passes all photos and 1. The marks aren't part of what is
  // passed, so the viewer shows the photos without them.
  const photos = items.map(({ image, alt }) => ({ src: mediaSrc(image.r2Url), alt }));
  // The last item is the newest one, and its date serves as the time of the update. With no items
  // it is undefined, which leaves out that line and also chooses the empty box over the list.
  const newest = items.at(-1);
  return (
    <section className={styles.timeline}>
      <header>
        <h2 style={ppType.h2}>{t.monthByMonth}</h2>
        {newest && (
          <p className={styles.soft} style={ppType.small}>
            {t.updated} · {newest.date}
          </p>
        )}
      </header>
      {newest ? (
        <ol className={styles.items}>
          {items.map(({ image, stage, date, caption, alt, isLatest }, place) => (
            <li key={image.id} className={styles.item} data-timeline-item={image.id}>
              <p className={styles.stage}>
                {stage && (
                  <b style={ppType.h2} {...asWritten(stage)}>
                    {stage}
                  </b>
                )}
                {isLatest && <span style={ppChip()}>{t.latest}</span>}
              </p>
              <p className={styles.soft} style={ppType.small}>
                {date}
              </p>
              <div className={styles.photo}>
                <SharedPhoto
                  image={image}
                  alt={alt}
                  label={t.zoomOpen}
                  onOpen={() => onZoom(photos, place)}
                />
              </div>
              {caption && (
                <p className={styles.caption} style={ppType.body} {...asWritten(caption)}>
                  {caption}
                </p>
              )}
            </li>
          ))}
        </ol>
      ) : (
        <div className={styles.empty} style={ppEmpty()}>
          <Icon name="picture" size={32} />
          <p style={ppType.body}>{t.timelineEmpty}</p>
        </div>
      )}
    </section>
  );
}
