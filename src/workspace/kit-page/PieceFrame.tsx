// One piece as it stands on a staff screen, in the language and the theme that the page's address names.
import { useEffect, useLayoutEffect, useState } from "react";
import { getClinicData } from "../../data/sources/clinic-data.ts";
import { type Lang, showLang } from "../../shell/boot/language.ts";
import { type StaffThemeId, staffThemeMode } from "../../shell/boot/theme-mode.ts";
import { fontTokens, staffThemeTokens } from "../../shell/boot/theme-tokens.ts";
import { loadTexts, STR } from "../dictionary/dictionary.ts";
import { type StaffContext, StaffContextProvider } from "../staff-context.tsx";
import styles from "./KitPage.module.css";
import { PIECES } from "./pieces.tsx";

type PieceFrameProps = { piece: string; lang: Lang; theme: StaffThemeId };

export function PieceFrame({ piece, lang, theme }: PieceFrameProps) {
  const [t, setTexts] = useState(STR[lang]);
  useLayoutEffect(() => {
    showLang(lang);
    document.documentElement.dataset.theme = staffThemeMode(theme);
  }, [lang, theme]);
  useEffect(() => {
    loadTexts(lang).then(() => setTexts(STR[lang]));
  }, [lang]);

  const Piece = PIECES[piece];
  if (!t || !Piece) return null;
  const isAr = lang === "ar";
  // Nobody is signed in here, and no piece may need it.
  const staff = { lang, isAr, t, db: getClinicData() } as StaffContext;
  return (
    <StaffContextProvider value={staff}>
      <div
        className={styles.frame}
        style={{ ...staffThemeTokens(theme), ...fontTokens(lang) }}
        data-app-root=""
        data-staff-theme={theme}
      >
        <main className={styles.card}>
          <Piece isAr={isAr} />
        </main>
      </div>
    </StaffContextProvider>
  );
}
