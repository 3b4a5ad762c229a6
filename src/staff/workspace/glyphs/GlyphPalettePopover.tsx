// The window of the symbol palette. Pressing anything in it leaves the focus in the field that it writes into.

import type { KeyboardEvent } from "react";
import { createPortal } from "react-dom";
import { Icon } from "../../../kit/Icon.tsx";
import { useStaff } from "../staff-context.tsx";
import "../../../kit/layers/levels.css";
import { moveByArrows } from "./arrow-keys.ts";
import { GlyphKeys } from "./GlyphKeys.tsx";
import styles from "./GlyphPalettePopover.module.css";
import { useGlyphs } from "./GlyphProvider.tsx";
import { fitSize, GLYPH_MAX_H, GLYPH_MAX_W, GLYPH_MIN_H, GLYPH_MIN_W, visibleView } from "./panel-bounds.ts";
import { useDrag } from "./use-drag.ts";

const COPY = {
  en: {
    move: "Move palette",
    resize: "Resize palette",
    resizeHint: "Drag to resize · arrow keys to adjust · Enter to reset",
  },
  ar: {
    move: "تحريك اللوحة",
    resize: "تغيير حجم اللوحة",
    resizeHint: "اسحب لتغيير الحجم · الأسهم للتحكم · Enter لإعادة الضبط",
  },
};

const MOVE_STEP = 16;
/**
 * Pixels to add to the left and top edges. The directions are those on the screen, in Arabic too.
 */
const MOVES: Record<string, [x: number, y: number]> = {
  ArrowLeft: [-MOVE_STEP, 0],
  ArrowRight: [MOVE_STEP, 0],
  ArrowUp: [0, -MOVE_STEP],
  ArrowDown: [0, MOVE_STEP],
};

const SIZE_STEP = 24;
/**
 * "=" and "_" share their keys with "+" and "-" on common keyboards, so Shift makes no difference.
 */
const GROWTHS: Record<string, [w: number, h: number]> = {
  ArrowLeft: [-SIZE_STEP, 0],
  ArrowRight: [SIZE_STEP, 0],
  ArrowUp: [0, -SIZE_STEP],
  ArrowDown: [0, SIZE_STEP],
  "+": [SIZE_STEP, SIZE_STEP],
  "=": [SIZE_STEP, SIZE_STEP],
  "-": [-SIZE_STEP, -SIZE_STEP],
  _: [-SIZE_STEP, -SIZE_STEP],
};
/**
 * null stands for no wish, and resets that side; a double click on the grip sends the same pair.
 */
type WishedSize = [w: number | null, h: number | null];
const SIZES: Record<string, WishedSize> = {
  Home: [GLYPH_MIN_W, GLYPH_MIN_H],
  End: [GLYPH_MAX_W, GLYPH_MAX_H],
  Enter: [null, null],
  " ": [null, null],
};

/**
 * Panel is a component of its own, so its hooks run only while the palette is open, and closing it
 * drops their state. Without an app root the panel goes into the body.
 */
export function GlyphPalettePopover() {
  const { glyph } = useGlyphs();
  return glyph.open && createPortal(<Panel />, document.querySelector("[data-app-root]") ?? document.body);
}

function Panel() {
  const { t, lang, isAr } = useStaff();
  const { glyph, cats, insertGlyph, closeGlyph, setGlyphTab, setGlyphPos, setGlyphSize } = useGlyphs();
  const { x, y, w, h } = glyph;
  const copy = COPY[lang];

  // The position is counted from where the drag began and not added up step by step: with x at
  // 100, a press at 300 and the pointer now at 340, x becomes 140.
  const move = useDrag((from) => (to) => {
    setGlyphPos(x + to.clientX - from.clientX, y + to.clientY - from.clientY);
  });

  // In Arabic the grip is at the left, so a pointer going left makes the panel wider: from 50 to
  // 30 with w at 300 gives 320.
  const resize = useDrag((from) => (to) => {
    const size = {
      w: w + (to.clientX - from.clientX) * (isAr ? -1 : 1),
      h: h + to.clientY - from.clientY,
    };
    // The new left edge is worked out from the fitted width and not from the wished one. With x
    // 400 and w 300 the right edge is at 700; a wish of 320 that fits gives x 380, but one cut to
    // 310 gives 390. With the wished width, the right edge would shift as soon as a limit is
    // reached.
    setGlyphSize(size.w, size.h);
    // in Arabic the grip is at the left, so the right edge has to stay
    if (isAr) setGlyphPos(x + w - fitSize(size, visibleView()).w, y);
  });

  // Keys other than the arrows pass untouched, so Tab still leaves the handle. The event also
  // bubbles to moveByArrows on the scroller, with its default already prevented.
  function moveByKey(event: KeyboardEvent): void {
    const by = MOVES[event.key];
    if (!by) return;
    event.preventDefault();
    setGlyphPos(x + by[0], y + by[1]);
  }

  // Steps are looked up first, then the fixed sizes. The default is prevented only for keys found
  // there, since arrows, Space, Home and End would otherwise scroll. The grip lies outside the
  // scroller, so moveByArrows doesn't get these keys.
  function resizeByKey(event: KeyboardEvent): void {
    const by = GROWTHS[event.key];
    const size: WishedSize | undefined = by ? [w + by[0], h + by[1]] : SIZES[event.key];
    if (!size) return;
    event.preventDefault();
    setGlyphSize(...size);
  }

  // Preventing the mouse press on the whole panel keeps the focus in the field, while Tab can
  // still reach the buttons. The close button's detail is 0 when the click came from the keyboard,
  // and closeGlyph is told so.
  return (
    <div
      id="glyph-pop"
      data-glyph-panel=""
      data-over-layers=""
      role="dialog"
      aria-label={t.glyphTitle}
      className={styles.panel}
      style={{ left: x, top: y, width: w, height: h }}
      data-resizing={resize.isDragging || undefined}
      onMouseDown={(event) => event.preventDefault()}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: only passes the arrow keys of its buttons on */}
      <div className={styles.scroller} data-glyph-scroller="" onKeyDown={moveByArrows}>
        <div className={styles.head}>
          <button
            type="button"
            className={styles.handle}
            aria-label={copy.move}
            onKeyDown={moveByKey}
            {...move.handlers}
          >
            <Icon name="grip" />
            {t.glyphTitle}
          </button>
          <button
            type="button"
            className={styles.close}
            aria-label={t.glyphClose}
            onClick={(event) => closeGlyph(event.detail === 0)}
          >
            <Icon name="cross" />
          </button>
        </div>
        <GlyphKeys cats={cats} tab={glyph.tab} onTab={setGlyphTab} onGlyph={insertGlyph} />
        <p className={styles.hint}>{t.glyphHint}</p>
      </div>
      <div className={styles.foot} data-glyph-resize-row="">
        {/* biome-ignore lint/a11y/useSemanticElements: a rule can't be dragged */}
        <div
          role="separator"
          tabIndex={0}
          className={`glyph-resize-grip ${styles.grip}`}
          data-glyph-resize=""
          aria-orientation="horizontal"
          aria-label={copy.resize}
          aria-valuenow={w}
          aria-valuetext={`${w}×${h}px`}
          title={copy.resizeHint}
          onKeyDown={resizeByKey}
          onDoubleClick={() => setGlyphSize(null, null)}
          {...resize.handlers}
        >
          <svg viewBox="0 0 16 16" aria-hidden="true">
            <path d="M14 4 4 14M14 9l-5 5" />
          </svg>
        </div>
      </div>
    </div>
  );
}
