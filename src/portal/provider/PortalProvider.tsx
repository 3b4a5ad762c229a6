// Stands around every portal page: gives it language, texts, colours, clinic and patient, or shows why there is no page.
import { lazy, type ReactNode, Suspense, useEffect, useMemo, useState } from "react";
import { getPatientPortalData } from "../../data/api/portal/portal-data.ts";
import type { BrandGrade } from "../../data/records/portal.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { type Lang, pickLang, readStoredLang } from "../../shell/boot/language.ts";
import { STR } from "../dictionary/dictionary.ts";
import { PortalContext, type PortalContextValue } from "../portal-context.ts";
import { NOTICE_COPY } from "./notice-copy.ts";
import { BootScreen, OfflineScreen, TroubleScreen, UnavailableScreen } from "./notices.tsx";
import { PortalGround } from "./PortalGround.tsx";
import { PreviewBanner } from "./PreviewBanner.tsx";
import { usePortalLanguage } from "./use-portal-language.ts";
import { usePortalSession } from "./use-portal-session.ts";

type ClinicNames = { nameAr?: string | null; nameEn?: string | null };

type PortalProviderProps = {
  children?: ReactNode;
  initialLang?: Lang;
  /** What is known of the clinic before its own answer. */
  initialTheme?: (ClinicNames & { palette?: string | null; grade?: BrandGrade | null }) | null;
  /** The visitor is signed in as a patient of another clinic, whose host name this is. */
  wrongDoor?: { ownHost?: string | null } | null;
  /** Opened on the platform's own address, not on a clinic's. */
  platformDoor?: boolean;
};

/**
 * React's lazy takes a module with a default export. WrongDoorScreen is exported by name, so the
 * named export is handed over as the default.
 */
const WrongDoorScreen = lazy(async () => ({
  default: (await import("./WrongDoorScreen.tsx")).WrongDoorScreen,
}));

export function PortalProvider(props: PortalProviderProps) {
  const { children, initialLang = "ar", initialTheme = null, wrongDoor = null, platformDoor = false } = props;
  // The function itself is passed as the initialiser, so it runs once per mount. The session hook
  // and the context below depend on db, and a new object on each render would rebuild the context
  // each time.
  const [db] = useState(getPatientPortalData);
  // Settled once, at the first render. A later change of initialLang has no effect; from then on
  // the language comes from usePortalLanguage.
  const [firstLang] = useState(() => pickLang(readStoredLang("portal"), initialLang));
  const { boot, signIn, logout, startAnew } = usePortalSession(db, firstLang);
  const brand = boot?.brand ?? null;
  const sessionUser = boot?.user ?? null;
  const isPreview = boot?.isPreview ?? false;
  const ended = boot?.ended;
  // True as soon as there is any outcome, a failure included. It doesn't promise a brand or a
  // user.
  const loaded = boot !== null;
  const { lang, toggleLang } = usePortalLanguage(firstLang, brand, isPreview);
  const t = STR[lang];
  const [pendingWelcome, setPendingWelcome] = useState(false);
  const welcome = useMemo(
    () => ({ pendingWelcome, consumeWelcome: () => setPendingWelcome(false) }),
    [pendingWelcome],
  );

  // Depends on the single parts of boot and not on boot itself, so a new boot object with the same
  // parts leaves the context, and what reads it, alone.
  const session = useMemo(
    () => ({ sessionUser, ended, isPreview, signIn, logout }),
    [sessionUser, ended, isPreview, signIn, logout],
  );

  // Stays undefined until the texts of this language are in STR, because `t && …` passes the
  // missing value on. The screen below has to rule that out before it renders the pages.
  const context = useMemo<PortalContextValue | undefined>(() => {
    const { requestPasswordChange, getPasswordRequestStatus } = db;
    const language = { lang, isAr: lang === "ar", toggleLang };
    const password = { requestPasswordChange, getPasswordRequestStatus };
    return t && { ...language, t, db, brand, loaded, ...session, ...password, ...welcome, platformDoor };
  }, [lang, toggleLang, t, db, brand, loaded, session, welcome, platformDoor]);

  const copy = NOTICE_COPY[lang];
  const nameOf = (clinic: ClinicNames | null) => inLanguage(clinic?.nameEn, clinic?.nameAr, lang === "ar");
  const clinicName = nameOf(brand);
  // While no name is known, the document keeps the title it already has.
  useEffect(() => {
    if (clinicName) document.title = clinicName;
  }, [clinicName]);

  // The order of the checks matters. Nothing is decided before boot has arrived, and the wrong
  // door comes before the failures, so somebody signed in elsewhere reads that notice even when
  // the brand or the user couldn't be read.
  const screen = () => {
    // The name comes from initialTheme because brand is still null while this shows. It also
    // serves as the fallback while the wrong-door screen's code downloads.
    const loading = <BootScreen copy={copy} platformDoor={platformDoor} clinicName={nameOf(initialTheme)} />;
    if (!boot) return loading;
    if (wrongDoor) {
      // The move waits until logout has resolved; if it rejects, the page stays. With replace, the
      // Back button doesn't return to this notice.
      const signOut = () => logout().then(() => location.replace("/portal/login"));
      return (
        <Suspense fallback={loading}>
          <WrongDoorScreen lang={lang} ownHost={wrongDoor.ownHost ?? ""} onSignOut={signOut} />
        </Suspense>
      );
    }
    const { failure } = boot;
    // A refusal reloads the whole document, while the other two failures only run the session's
    // startAnew.
    if (failure === "refused") return <UnavailableScreen copy={copy} onRetry={() => location.reload()} />;
    if (failure === "trouble") {
      // The clinic's answer is here, so what failed is the patient's.
      const leaving = brand && t ? { label: t.logout, leave: logout } : null;
      return <TroubleScreen copy={copy} onRetry={startAnew} signOut={leaving} />;
    }
    // Takes the failure "offline", and also a boot without failure that lacks a brand or texts.
    // For example, if STR has nothing for the current language, context is undefined and this
    // screen shows instead of pages without words. Past this line the context is certain to exist.
    if (failure || !brand || !context) return <OfflineScreen copy={copy} onRetry={startAnew} />;
    return (
      <PortalContext value={context}>
        {isPreview && <PreviewBanner />}
        {children}
      </PortalContext>
    );
  };

  // The clinic's own answer wins over initialTheme, field by field. With an initial palette
  // "sapphire" and no brand yet, the ground is sapphire; it changes once a brand with another
  // palette arrives, and stays if that brand has none.
  return (
    <PortalGround
      lang={lang}
      palette={brand?.palette ?? initialTheme?.palette}
      grade={brand?.brandGrade ?? initialTheme?.grade}
      initials={platformDoor ? "" : brand?.initials}
      clinicName={platformDoor ? "" : clinicName}
    >
      {screen()}
    </PortalGround>
  );
}
