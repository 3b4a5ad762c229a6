// Every staff page, until the workspace opens here: who is signed in and where, and the way out.
import { useCallback, useEffect, useLayoutEffect, useState } from "react";
import type { StaffSession } from "../data/records/session.ts";
import { LanguageButton } from "../shell/auth/LanguageButton.tsx";
import { usePageLanguage } from "../shell/auth/page-language.ts";
import { staffLogout, staffLogoutEverywhere } from "../shell/auth/staff-logout.ts";
import { armIntroClientSide } from "../shell/boot/intro-flag.ts";
import { LaunchIntro } from "../shell/boot/LaunchIntro.ts";
import { AUTO_DIR, type Lang } from "../shell/boot/language.ts";
import { ShellBootSplash } from "../shell/boot/ShellBootPlaceholder.ts";
import { applyStaffThemeDefault, DEFAULT_STAFF_THEME, resolveStaffTheme } from "../shell/boot/theme-mode.ts";
import { staffThemeTokens } from "../shell/boot/theme-tokens.ts";
import { useShellRouter } from "../shell/routes/router.ts";
import styles from "./SignedInPage.module.css";
import { type GateOutcome, passStaffGate } from "./staff-gate.ts";

const COPY = {
  en: {
    clinician: "Dentist",
    receptionist: "Receptionist",
    signOut: "Sign out",
    signOutEverywhere: "Sign out everywhere",
    signingOut: "Signing out…",
    unreached: "No connection",
    unreachedText: "The clinic can’t be reached right now. Check the connection and try again.",
    failed: "Could not open your workspace",
    failedText: "We reached the server, but it could not answer just now. Try again in a moment.",
    retry: "Try again",
  },
  ar: {
    clinician: "طبيب أسنان",
    receptionist: "الاستقبال",
    signOut: "تسجيل الخروج",
    signOutEverywhere: "تسجيل الخروج من كل الأجهزة",
    signingOut: "جارٍ تسجيل الخروج…",
    unreached: "لا يوجد اتصال",
    unreachedText: "تعذّر الوصول إلى العيادة الآن. تحقّق من الاتصال ثم أعد المحاولة.",
    failed: "تعذّر فتح مساحة العمل",
    failedText: "وصلنا إلى الخادم لكنه لم يتمكن من الرد الآن. أعد المحاولة بعد لحظات.",
    retry: "إعادة المحاولة",
  },
};

export function SignedInPage() {
  const router = useShellRouter();
  const [lang, chooseLang] = usePageLanguage("staff");
  const [theme, setTheme] = useState(DEFAULT_STAFF_THEME);
  const [gate, setGate] = useState<GateOutcome | null>(null);

  useLayoutEffect(() => {
    applyStaffThemeDefault();
    armIntroClientSide();
    setTheme(resolveStaffTheme()?.theme ?? DEFAULT_STAFF_THEME);
  }, []);

  const openGate = useCallback(async () => {
    setGate(null);
    const outcome = await passStaffGate();
    setGate(outcome);
    if (outcome.kind === "leave") router.replace(outcome.to);
  }, [router]);

  useEffect(() => {
    void openGate();
  }, [openGate]);

  const t = COPY[lang];
  return (
    <div className={styles.page} style={staffThemeTokens(theme)} data-staff-theme={theme}>
      <LaunchIntro ready={gate !== null} />
      {!gate || gate.kind === "leave" ? (
        <ShellBootSplash gate={gate ? "leaving" : "checking"} />
      ) : (
        <main className={styles.card}>
          {gate.kind === "open" ? (
            <WhoIsIn session={gate.session} lang={lang} />
          ) : (
            <div role="alert" className={styles.trouble}>
              <h1>{t[gate.kind]}</h1>
              <p>{t[`${gate.kind}Text`]}</p>
            </div>
          )}
          {gate.kind !== "open" && (
            <button type="button" data-btn="solid" onClick={openGate}>
              {t.retry}
            </button>
          )}
          <WaysOut lang={lang} />
          <LanguageButton lang={lang} onChange={chooseLang} />
        </main>
      )}
    </div>
  );
}

function WhoIsIn({ session, lang }: { session: StaffSession; lang: Lang }) {
  const { clinic, clinician, role } = session;
  const inLanguage = (en: string, ar: string) => (lang === "ar" ? ar || en : en || ar);
  return (
    <header className={styles.who}>
      <span className={styles.clinic} aria-hidden="true">
        {inLanguage(clinic.initial, clinic.initialAr)}
      </span>
      <div>
        <h1 {...AUTO_DIR}>{inLanguage(clinician.fullName, clinician.fullNameAr)}</h1>
        <p>
          {COPY[lang][role]} · <bdi>{inLanguage(clinic.name, clinic.nameAr)}</bdi>
        </p>
      </div>
    </header>
  );
}

const WAYS_OUT = { signOut: staffLogout, signOutEverywhere: staffLogoutEverywhere };
type WayOut = keyof typeof WAYS_OUT;

function WaysOut({ lang }: { lang: Lang }) {
  const router = useShellRouter();
  const [leaving, setLeaving] = useState<WayOut | null>(null);
  const t = COPY[lang];

  async function leave(way: WayOut) {
    setLeaving(way);
    await WAYS_OUT[way](router);
    setLeaving(null);
  }
  return (Object.keys(WAYS_OUT) as WayOut[]).map((way) => (
    <button
      key={way}
      type="button"
      className={styles.out}
      data-btn="back"
      disabled={leaving !== null}
      onClick={() => leave(way)}
    >
      {leaving === way ? t.signingOut : t[way]}
    </button>
  ));
}
