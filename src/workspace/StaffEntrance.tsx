// What stands around the staff pages until the workspace has a frame of its own: the theme, the launch intro, and the
// gate, which opens the page, leads to the sign-in, or says why it does neither. Behind it the staff context begins.
// All of it stays as it is while a person goes from one staff page to another.
import { type ReactNode, useCallback, useEffect, useLayoutEffect, useRef, useState } from "react";
import { isLeaving } from "../data/tables/leaving.ts";
import { LanguageButton } from "../shell/auth/LanguageButton.tsx";
import { usePageLanguage } from "../shell/auth/page-language.ts";
import { armIntroClientSide } from "../shell/boot/intro-flag.ts";
import { LaunchIntro } from "../shell/boot/LaunchIntro.ts";
import { docIsArabic, type Lang } from "../shell/boot/language.ts";
import { ShellBootSplash } from "../shell/boot/ShellBootPlaceholder.ts";
import { applyStaffThemeDefault, DEFAULT_STAFF_THEME, resolveStaffTheme } from "../shell/boot/theme-mode.ts";
import { staffThemeTokens } from "../shell/boot/theme-tokens.ts";
import { useShellRouter } from "../shell/routes/router.ts";
import { ConsentGate } from "../shell/services/ConsentGate.tsx";
import { loadTexts } from "./dictionary/dictionary.ts";
import styles from "./StaffEntrance.module.css";
import { StaffProvider } from "./staff-context.tsx";
import { type GateOutcome, passStaffGate, signedInPerson } from "./staff-gate.ts";
import { Toast } from "./Toast.tsx";
import { WaysOut } from "./WaysOut.tsx";

const COPY = {
  en: {
    unreached: "No connection",
    unreachedText: "The clinic can’t be reached right now. Check the connection and try again.",
    failed: "Could not open your workspace",
    failedText: "We reached the server, but it could not answer just now. Try again in a moment.",
    retry: "Try again",
  },
  ar: {
    unreached: "لا يوجد اتصال",
    unreachedText: "تعذّر الوصول إلى العيادة الآن. تحقّق من الاتصال ثم أعد المحاولة.",
    failed: "تعذّر فتح مساحة العمل",
    failedText: "وصلنا إلى الخادم لكنه لم يتمكن من الرد الآن. أعد المحاولة بعد لحظات.",
    retry: "إعادة المحاولة",
  },
};

const loadPageTexts = () => loadTexts(docIsArabic() ? "ar" : "en");
// They come with the page's code: a page that is here opens also when the network is gone by then.
void loadPageTexts();

export function StaffEntrance({ children }: { children: ReactNode }) {
  const router = useShellRouter();
  const [lang, chooseLang] = usePageLanguage("staff");
  const [theme, setTheme] = useState(DEFAULT_STAFF_THEME);
  const [gate, setGate] = useState<GateOutcome | null>(null);

  useLayoutEffect(() => {
    applyStaffThemeDefault();
    armIntroClientSide();
    setTheme(resolveStaffTheme()?.theme ?? DEFAULT_STAFF_THEME);
  }, []);

  const isHere = useRef(false);
  const openGate = useCallback(async () => {
    setGate(null);
    const [outcome, hasTexts] = await Promise.all([passStaffGate(), loadPageTexts()]);
    // whoever has gone elsewhere meanwhile stays there
    if (!isHere.current) return;
    setGate(outcome.kind === "open" && !hasTexts ? { kind: "unreached" } : outcome);
    if (outcome.kind === "leave") router.replace(outcome.to);
  }, [router]);

  useEffect(() => {
    isHere.current = true;
    void openGate();
    return () => {
      isHere.current = false;
    };
  }, [openGate]);

  // With another tab he may have signed out meanwhile, and somebody else in: nothing of his may stay on the screen.
  useEffect(() => {
    if (gate?.kind !== "open") return;
    const person = signedInPerson();
    const look = () => {
      if (!document.hidden && !isLeaving() && signedInPerson() !== person) void openGate();
    };
    window.addEventListener("focus", look);
    document.addEventListener("visibilitychange", look);
    return () => {
      window.removeEventListener("focus", look);
      document.removeEventListener("visibilitychange", look);
    };
  }, [gate, openGate]);

  const t = COPY[lang];
  return (
    <div className={styles.ground} style={staffThemeTokens(theme)} data-staff-theme={theme} data-app-root="">
      <LaunchIntro ready={gate !== null} />
      {!gate || gate.kind === "leave" ? (
        <ShellBootSplash gate={gate ? "leaving" : "checking"} />
      ) : gate.kind === "open" ? (
        <StaffProvider session={gate.session} lang={lang} chooseLang={chooseLang}>
          {children}
          <ConsentGate kind="staff" />
          <Toast />
        </StaffProvider>
      ) : (
        <EntranceCard lang={lang} chooseLang={chooseLang}>
          <div role="alert" className={styles.trouble}>
            <h1>{t[gate.kind]}</h1>
            <p>{t[`${gate.kind}Text`]}</p>
          </div>
          <button type="button" data-btn="solid" onClick={openGate}>
            {t.retry}
          </button>
        </EntranceCard>
      )}
    </div>
  );
}

type EntranceCardProps = { lang: Lang; chooseLang: (lang: Lang) => void; children: ReactNode };

/** A card in the middle of the page, with the ways out below what it says. */
export function EntranceCard({ lang, chooseLang, children }: EntranceCardProps) {
  return (
    <div className={styles.middle}>
      <main className={styles.card}>
        {children}
        <WaysOut lang={lang} />
        <LanguageButton lang={lang} onChange={chooseLang} />
      </main>
    </div>
  );
}
