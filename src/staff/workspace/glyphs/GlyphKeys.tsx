// What the palette offers: the pinned symbols, the teeth, and the other symbols by category.
import { memo } from "react";
import type { Glyph, GlyphCategory } from "../../../data/tables/glyphs.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { useStaff } from "../staff-context.tsx";
import { GlyphKey } from "./GlyphKey.tsx";
import styles from "./GlyphKeys.module.css";
import { TeethKeys } from "./TeethKeys.tsx";
import { isTooth } from "./teeth-systems.ts";

/**
 * The memo below compares these by identity. If the list or one of the callbacks is made anew on a
 * render, the keys are drawn again although nothing in them has changed.
 */
type GlyphKeysProps = {
  cats: GlyphCategory[];
  tab: string;
  onTab: (id: string) => void;
  onGlyph: (glyph: Glyph) => void;
};

/** Memoized, so that moving the palette does not render its hundred buttons. */
export const GlyphKeys = memo(function GlyphKeys({ cats, tab, onTab, onGlyph }: GlyphKeysProps) {
  const { t, isAr } = useStaff();
  // Taken from all categories, so the pinned symbols and the teeth stay in place when the tab
  // changes. A pinned symbol that isn't a tooth appears twice: in the pinned row and under its
  // category.
  const glyphs = cats.flatMap((category) => category.glyphs);
  const pinned = glyphs.filter((glyph) => glyph.pinned);
  // A tab that matches no category falls back to the first one, which is then also marked as
  // selected. Nothing is found only when there are no categories.
  const shown = cats.find(({ id }) => id === tab) ?? cats[0];
  const nameOf = ({ labelEn, labelAr }: GlyphCategory) => inLanguage(labelEn, labelAr, isAr);
  if (!shown) return null;

  // Teeth are left out of the tab's body, because TeethKeys already gets them from the full list.
  return (
    <>
      {pinned.length > 0 && (
        <div className={styles.pinned}>
          {pinned.map((glyph) => (
            <GlyphKey key={glyph.code} glyph={glyph} onGlyph={onGlyph} hasLabel />
          ))}
        </div>
      )}
      <TeethKeys glyphs={glyphs} onGlyph={onGlyph} />
      <div className={styles.tabs} role="tablist" data-glyph-tablist="" aria-label={t.glyphTitle}>
        {cats.map((category) => (
          <button
            key={category.id}
            type="button"
            role="tab"
            data-glyph-tab={category.id}
            aria-selected={category === shown}
            onClick={() => onTab(category.id)}
          >
            {nameOf(category)}
          </button>
        ))}
      </div>
      <div className={styles.body} role="tabpanel" data-glyph-body="" aria-label={nameOf(shown)}>
        {shown.glyphs
          .filter((glyph) => !isTooth(glyph))
          .map((glyph) => (
            <GlyphKey key={glyph.code} glyph={glyph} onGlyph={onGlyph} hasLabel />
          ))}
      </div>
    </>
  );
});
