// One symbol of the palette.
import type { Glyph } from "../../../data/tables/glyphs.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./GlyphKey.module.css";

type GlyphKeyProps = { glyph: Glyph; onGlyph: (glyph: Glyph) => void; hasLabel?: boolean };

/**
 * The name is in the tooltip and the aria-label in any case; hasLabel also prints it under the
 * symbol. The button does nothing about the focus itself: the panel around it prevents the mouse
 * press from moving it.
 */
export function GlyphKey({ glyph, onGlyph, hasLabel = false }: GlyphKeyProps) {
  const { isAr } = useStaff();
  const label = inLanguage(glyph.labelEn, glyph.labelAr, isAr);
  return (
    <button
      type="button"
      className={styles.key}
      data-code={glyph.code}
      title={label}
      aria-label={label}
      onClick={() => onGlyph(glyph)}
    >
      {/* in an Arabic line "≤" would be drawn as "≥" */}
      <span dir="ltr">{glyph.char}</span>
      {hasLabel && <small>{label}</small>}
    </button>
  );
}
