// Opens the symbol palette for the field beside it. The field keeps the focus.
import { Icon } from "../../../kit/Icon.tsx";
import { useStaff } from "../staff-context.tsx";
import styles from "./GlyphButton.module.css";
import { useGlyphs } from "./GlyphProvider.tsx";

export function GlyphButton({ field }: { field: string }) {
  const { t } = useStaff();
  const { openGlyph } = useGlyphs();
  return (
    <button
      type="button"
      className={styles.button}
      data-glyph-btn="1"
      aria-haspopup="dialog"
      aria-label={t.glyphBtnAria}
      title={t.glyphBtnAria}
      onMouseDown={(event) => event.preventDefault()}
      onClick={(event) => openGlyph(event, field)}
    >
      <Icon name="symbols" />
    </button>
  );
}
