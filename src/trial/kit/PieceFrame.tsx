// Shows one piece as on a staff screen, in the language and theme that the address names.
import { useEffect, useLayoutEffect, useState } from "react";
import type { ClinicData } from "../../data/clinic-data/clinic-data.ts";
import { GLYPH_CATEGORIES } from "../../data/tables/glyphs.ts";
import { type Lang, showLang } from "../../shell/boot/language.ts";
import { fontTokens, staffThemeTokens } from "../../shell/boot/staff-themes.ts";
import { type StaffThemeId, staffThemeMode } from "../../shell/boot/theme-mode.ts";
import { loadTexts, STR } from "../../staff/workspace/dictionary/dictionary.ts";
import { GlyphPalettePopover } from "../../staff/workspace/glyphs/GlyphPalettePopover.tsx";
import { GlyphProvider } from "../../staff/workspace/glyphs/GlyphProvider.tsx";
import { Toast } from "../../staff/workspace/layout/Toast.tsx";
import {
  createStaffStores,
  type StaffContext,
  StaffContextProvider,
  withStores,
} from "../../staff/workspace/staff-context.tsx";
import styles from "./KitPage.module.css";
import { PIECES } from "./pieces.tsx";

type PieceFrameProps = { piece: string; lang: Lang; theme: StaffThemeId };

/**
 * Serves both as staff and as patients. The second has no phone number, so that case can be seen
 * too.
 */
const PEOPLE = [
  { id: "1", fullName: "Zahraa Kadhim", fullNameAr: "زهراء كاظم", mobilePhone: "07701234567" },
  { id: "2", fullName: "Ali Hassan", fullNameAr: "علي حسن", mobilePhone: "" },
];

/** Stands for the clinic's data, because nobody is signed in here. */
const db = {
  // A new list for each call, so a caller that sorts it leaves the shared table alone.
  getGlyphCategories: async () => [...GLYPH_CATEGORIES],
  getStaff: async () => PEOPLE,
  listPatients: async () => PEOPLE,
  addAnnotation: async () => {},
} as unknown as ClinicData;

export function PieceFrame({ piece, lang, theme }: PieceFrameProps) {
  const [t, setTexts] = useState(STR[lang]);
  // Made once per frame, so a redraw keeps what the stores hold.
  const [stores] = useState(() => createStaffStores(db));
  // A layout effect, so that direction and theme are set before the browser paints.
  useLayoutEffect(() => {
    showLang(lang);
    document.documentElement.dataset.theme = staffThemeMode(theme);
  }, [lang, theme]);
  useEffect(() => {
    loadTexts(lang).then(() => setTexts(STR[lang]));
  }, [lang]);

  const Piece = PIECES[piece];
  // Stands after the hooks, which must run in the same order on every render.
  if (!t || !Piece) return null;
  const isAr = lang === "ar";
  const session = { clinic: { id: "kit" }, clinician: { id: "me" } };
  const staff = withStores({ lang, isAr, t, db, session }, stores) as unknown as StaffContext;
  return (
    <StaffContextProvider value={staff}>
      <GlyphProvider>
        <div
          className={styles.frame}
          style={{ ...staffThemeTokens(theme), ...fontTokens(lang) }}
          data-app-root=""
          data-staff-theme={theme}
        >
          <main className={styles.card}>
            <Piece isAr={isAr} />
          </main>
          <GlyphPalettePopover />
          <Toast />
        </div>
      </GlyphProvider>
    </StaffContextProvider>
  );
}
