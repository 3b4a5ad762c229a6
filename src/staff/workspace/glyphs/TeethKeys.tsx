// The teeth in the palette, in the numbering that was last chosen on this device.
import { useState } from "react";
import type { Glyph } from "../../../data/tables/glyphs.ts";
import { useStaff } from "../staff-context.tsx";
import { GlyphKey } from "./GlyphKey.tsx";
import styles from "./TeethKeys.module.css";
import {
  fdiRows,
  keepTeethSystem,
  readTeethSystem,
  TEETH_SYSTEMS,
  type TeethSystem,
  teethOf,
} from "./teeth-systems.ts";

type TeethKeysProps = { glyphs: Glyph[]; onGlyph: (glyph: Glyph) => void };

export function TeethKeys({ glyphs, onGlyph }: TeethKeysProps) {
  const { t } = useStaff();
  // The reader is passed uncalled, so the stored numbering is read at mount and not on each
  // render.
  const [system, setSystem] = useState(readTeethSystem);
  const teeth = teethOf(system, glyphs);
  // This return has to stay below the hooks, which must run in the same order on every render.
  // Without teeth, the switch is left out too.
  if (teeth.length === 0) return null;

  // The state redraws the teeth now; `keepTeethSystem` is for the next mount, which starts from
  // what `readTeethSystem` finds.
  function choose(next: TeethSystem): void {
    setSystem(next);
    keepTeethSystem(next);
  }

  // Takes part of the teeth, because the FDI layout draws the right and left half of a jaw
  // separately.
  const keysOf = (some: Glyph[]) =>
    some.map((glyph) => (
      <GlyphKey key={glyph.code} glyph={glyph} onGlyph={onGlyph} hasLabel={system === "name"} />
    ));

  // FDI and `uni` are fixed to left-to-right, so that an Arabic page doesn't mirror the mouth. The
  // other layouts follow the page's direction.
  return (
    <div className={styles.teeth} data-glyph-teeth="" data-teeth-sys={system}>
      <div className={styles.head}>
        <span>{t.glyphTeeth}</span>
        <fieldset className={styles.systems} aria-label={t.teethSystem}>
          {TEETH_SYSTEMS.map(({ id, label }) => (
            <button
              key={id}
              type="button"
              data-teeth-toggle={id}
              aria-pressed={id === system}
              onClick={() => choose(id)}
            >
              {t[label]}
            </button>
          ))}
        </fieldset>
      </div>
      {system === "fdi" ? (
        fdiRows(teeth).map(({ right, left }) => (
          <div key={right[0]?.code} className={styles.jaw} dir="ltr">
            {keysOf(right)}
            <i />
            {keysOf(left)}
          </div>
        ))
      ) : (
        <div className={styles[system]} dir={system === "uni" ? "ltr" : undefined}>
          {keysOf(teeth)}
        </div>
      )}
    </div>
  );
}
