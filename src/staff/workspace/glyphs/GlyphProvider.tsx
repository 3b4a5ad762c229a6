// Holds the one symbol palette of the workspace. Screens mark their clinical fields with `glyphField(id)` and put a
// `GlyphButton` beside each.
import { createContext, type ReactNode, useCallback, useContext, useEffect, useMemo, useState } from "react";
import type { Glyph, GlyphCategory } from "../../../data/tables/glyphs.ts";
import { useStore } from "../../../kit/store.ts";
import { whenIdle } from "../../../shell/boot/when-idle.ts";
import { useStaff } from "../staff-context.tsx";
import { createPalette, type GlyphState } from "./palette.ts";

/**
 * Keyed by the same `lang` that `insertGlyph` looks up, so both languages need an entry.
 */
const NO_FIELD = { en: "Click into a clinical field first", ar: "انقر داخل حقل سريري أولاً" };

export type Glyphs = ReturnType<typeof createPalette>["operations"] & {
  glyph: GlyphState;
  /** Empty until loaded. */
  cats: GlyphCategory[];
  insertGlyph: (glyph: Glyph) => void;
};

const Context = createContext<Glyphs | null>(null);

export function useGlyphs(): Glyphs {
  const glyphs = useContext(Context);
  if (!glyphs) throw new Error("useGlyphs must be used inside <GlyphProvider>");
  return glyphs;
}

export function GlyphProvider({ children }: { children: ReactNode }) {
  const { db, lang, showToast } = useStaff();
  // `createPalette` is passed uncalled, so later renders keep the same palette with its current
  // field and its wished size.
  const [palette] = useState(createPalette);
  const glyph = useStore(palette.state);
  const [cats, setCats] = useState<GlyphCategory[]>([]);

  // `watchPage` returns the function that removes its listeners, and the effect hands that to
  // React as its cleanup.
  useEffect(() => palette.watchPage(), [palette]);

  const load = useCallback(() => {
    db.getGlyphCategories().then(setCats, () => {}); // without a network, the next opening tries again
  }, [db]);
  useEffect(() => whenIdle(load), [load]);
  // A failed load leaves `cats` empty, so opening turns this true and the effect below loads
  // again. While the palette stays open it doesn't change, so a second failure waits for the next
  // opening.
  const isMissing = glyph.open && cats.length === 0;
  useEffect(() => {
    if (isMissing) load();
  }, [isMissing, load]);

  const insertGlyph = useCallback(
    ({ char }: Glyph) => {
      if (!palette.insert(char)) showToast(NO_FIELD[lang]);
    },
    [palette, showToast, lang],
  );
  // `palette.operations` is made once with the palette, so consumers get a new value only when the
  // glyph state, the categories or `insertGlyph` change.
  const value = useMemo(
    () => ({ glyph, cats, insertGlyph, ...palette.operations }),
    [glyph, cats, insertGlyph, palette],
  );
  return <Context value={value}>{children}</Context>;
}
