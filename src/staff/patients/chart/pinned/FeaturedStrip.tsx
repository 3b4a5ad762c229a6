// A tile for each pinned section says the most important of it and leads there.

import { type CSSProperties, useRef, useState } from "react";
import type { SectionInstance } from "../../../../data/tables/section-instances.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { Layer } from "../../../../kit/layers/Layer.tsx";
import { restOnce } from "../../../../kit/moved-rows.ts";
import { SkeletonBlock } from "../../../../kit/skeletons/Skeletons.tsx";
import { usePhoneTier } from "../../../../kit/use-phone-tier.ts";
import { useWidth } from "../../../../kit/use-width.ts";
import { moveByArrows } from "../../../workspace/glyphs/arrow-keys.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import { useChart } from "../chart-context.tsx";
import { isSettled } from "../chart-records.ts";
import styles from "./FeaturedStrip.module.css";
import { fitTiles } from "./fit-tiles.ts";
import type { PinnedPlace } from "./pinned-place.ts";
import type { PinnedSections } from "./pinned-sections.ts";
import { type SectionSummary, sectionSummary } from "./section-summary.tsx";

const COPY = { en: { top: "Top", bottom: "Bottom" }, ar: { top: "أعلى", bottom: "أسفل" } };

/**
 * The wrapper's class and role for each place. The strip inside is the same in all three.
 */
const PLACES: Record<PinnedPlace, { className: string | undefined; "data-role"?: string }> = {
  head: { className: styles.inHead },
  below: { className: styles.below, "data-role": "featured-strip-scroll" },
  band: { className: styles.band, "data-role": "featured-band" },
};

/**
 * `sections` is the live result of `usePinnedSections`, so the strip changes the pins and the
 * position through its callbacks and keeps no copy of either.
 */
type FeaturedStripProps = {
  place: PinnedPlace;
  sections: PinnedSections;
  instances: SectionInstance[];
  onJump: (key: string) => void;
};

/**
 * `place` decides only the wrapper; everything else passes through to `Strip`.
 */
export const FeaturedStrip = ({ place, ...strip }: FeaturedStripProps) => (
  <div {...PLACES[place]}>
    <Strip {...strip} />
  </div>
);

/**
 * Turns the pinned keys into summaries once per render and hands them to `Tiles`, or shows a hint
 * when none is left.
 */
function Strip({ sections, instances, onJump }: Omit<FeaturedStripProps, "place">) {
  const staff = useStaff();
  const { patientId, records } = useChart();
  const zone = useClinicZone();
  const { isPhone } = usePhoneTier();
  const { t, lang } = staff;
  // A key without a summary in this chart is skipped here but stays pinned on the device, so its
  // tile returns in a chart that has the section.
  const tiles = sections.pinned.flatMap((key) => {
    const summary = sectionSummary(key, { patientId, records, instances, staff, zone });
    return summary ? [{ key, summary }] : [];
  });
  // Settled includes failed reads, so one failure doesn't leave the strip busy for good. With no
  // tiles it isn't loading either.
  const isLoading = !tiles.every(({ summary }) => summary.reads.every(isSettled));
  const isTop = sections.pos === "top";
  // The label names where a press would take the strip, not where it stands now.
  const moveLabel = isTop ? t.featuredMoveBottom : t.featuredMoveTop;
  return (
    <section
      // A chart that has just opened takes no press, and the band lies outside of it.
      ref={restOnce}
      className={styles.strip}
      aria-label={t.featuredTitle}
      aria-busy={isLoading}
      data-role="featured-strip"
      data-row=""
      data-loading={isLoading ? "1" : undefined}
    >
      <div className={styles.head}>
        <h3>{t.featuredTitle}</h3>
        {!isPhone && (
          <button
            type="button"
            aria-label={moveLabel}
            title={moveLabel}
            data-featured-pos-toggle=""
            onClick={() => {
              // The move may put the strip, and this button with it, elsewhere on the page, so the
              // focus is sent to whichever toggle exists in the next frame.
              sections.togglePos();
              focusNext("[data-featured-pos-toggle]");
            }}
          >
            <Icon name={isTop ? "down" : "up"} /> {isTop ? COPY[lang].bottom : COPY[lang].top}
          </button>
        )}
      </div>
      {tiles.length > 0 ? (
        <Tiles tiles={tiles} rows={isPhone ? 1 : 2} onJump={onJump} onUnpin={sections.toggle} />
      ) : (
        <p className={styles.hint}>
          <Icon name="star" /> {t.featuredEmpty}
        </p>
      )}
    </section>
  );
}

/**
 * `key` identifies the section for jumping, unpinning and finding the tile in the page; `summary`
 * is what it shows.
 */
type Tile = { key: string; summary: SectionSummary };
type TilesProps = {
  tiles: Tile[];
  rows: number;
  onJump: (key: string) => void;
  onUnpin: (key: string) => void;
};

/**
 * Splits the tiles by the measured width: the first `shown` stand in the grid, the others go to
 * the menu in the same order. Pin order therefore decides which sections stay visible on a narrow
 * screen.
 */
function Tiles({ tiles, rows, onJump, onUnpin }: TilesProps) {
  const { t } = useStaff();
  const { box, width } = useWidth();
  const { columns, shown } = fitTiles(width, tiles.length, rows);
  const hidden = tiles.slice(shown);
  return (
    <div ref={box} className={styles.row}>
      <div className={styles.tiles} style={{ "--columns": columns } as CSSProperties}>
        {tiles.slice(0, shown).map(({ key, summary }, place) => (
          <div key={key} className={styles.tile} data-featured-panel={key}>
            <button type="button" onClick={() => onJump(key)}>
              <Content summary={summary} />
            </button>
            <button
              type="button"
              aria-label={`${t.unpinSection}: ${summary.title}`}
              title={t.unpinSection}
              onClick={() => {
                onUnpin(key);
                // `tiles` is still the list from before the removal, so the neighbours are found
                // by the old place. The following tile comes first, even if it was in the menu
                // until now, since it moves up into the freed place. The last tile gives the focus
                // to the one before it, and a sole tile to the toggle.
                const next = tiles[place + 1] ?? tiles[place - 1];
                focusNext(
                  next ? `[data-featured-panel="${next.key}"] > button` : "[data-featured-pos-toggle]",
                );
              }}
            >
              <Icon name="cross" />
            </button>
          </div>
        ))}
      </div>
      {hidden.length > 0 && <MoreTiles tiles={hidden} onJump={onJump} />}
    </div>
  );
}

/**
 * Holds the tiles that found no room. They offer the jump but no unpin button.
 */
function MoreTiles({ tiles, onJump }: Pick<TilesProps, "tiles" | "onJump">) {
  const { t } = useStaff();
  const [isOpen, setOpen] = useState(false);
  // The popover is anchored to this button.
  const opener = useRef<HTMLButtonElement>(null);
  const close = () => setOpen(false);
  return (
    <>
      <button
        ref={opener}
        type="button"
        className={styles.more}
        aria-label={`${t.featuredMore}: ${tiles.length}`}
        title={t.featuredMore}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        data-featured-more=""
        onClick={() => setOpen(!isOpen)}
      >
        <bdi dir="ltr">+{tiles.length}</bdi>
      </button>
      {isOpen && (
        <Layer
          kind="popover"
          anchor={opener}
          onClose={close}
          role="menu"
          aria-label={t.featuredMore}
          className={styles.menu}
        >
          {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys come from the buttons inside */}
          <div onKeyDown={moveByArrows}>
            {tiles.map(({ key, summary }, place) => (
              <button
                key={key}
                type="button"
                role="menuitem"
                data-first-focus={place === 0 || undefined}
                onClick={() => {
                  // `onClose` serves the layer's own ways of closing; a choice has to close the
                  // menu itself.
                  close();
                  onJump(key);
                }}
              >
                <Content summary={summary} />
              </button>
            ))}
          </div>
        </Layer>
      )}
    </>
  );
}

/**
 * Has three states: the body once each read has a value, an ellipsis when all reads are settled
 * but a value is missing, as after a failure, and a skeleton while one is still under way.
 */
function Content({ summary: { title, reads, body } }: { summary: SectionSummary }) {
  // Tests for undefined, not for emptiness: an empty list is an answer, and `body` has its own
  // words for it. A value already held keeps showing even if its read isn't settled.
  const isKnown = reads.every(({ last }) => last !== undefined);
  return (
    <>
      <span className={styles.title}>{title}</span>
      <span className={styles.body}>
        {isKnown ? body() : reads.every(isSettled) ? "…" : <SkeletonBlock w="62%" h={11} />}
      </span>
    </>
  );
}

/** For people who use the keyboard: the button that they pressed is gone from its place, and the focus with it. */
const focusNext = (selector: string) =>
  requestAnimationFrame(() => document.querySelector<HTMLElement>(selector)?.focus({ preventScroll: true }));
