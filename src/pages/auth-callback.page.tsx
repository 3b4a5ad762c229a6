// The page to which Google leads a browser after a sign-in.
import { useEffect, useState } from "react";
import { Link } from "wouter";
import { externalUrl } from "../data/requests/addresses.ts";
import { DoorAlert, DoorLink, FrontDoor } from "../shell/auth/FrontDoor.tsx";
import { finishGoogleReturn } from "../shell/auth/google-return.ts";
import { usePageLanguage } from "../shell/auth/page-language.ts";
import { LOADING_LABEL, ShellBootPlaceholder } from "../shell/boot/ShellBootPlaceholder.ts";
import { useShellRouter } from "../shell/routes/router.ts";
import { isShellRoute } from "../shell/routes/routes.ts";

const COPY = {
  en: {
    title: "Google sign-in",
    failed: "Google sign-in didn’t go through. Please try again.",
    back: "Back to sign in",
  },
  ar: {
    title: "الدخول عبر Google",
    failed: "تعذّر تسجيل الدخول عبر Google. حاول مرة أخرى.",
    back: "العودة إلى تسجيل الدخول",
  },
};

export default function AuthCallbackPage() {
  const router = useShellRouter();
  const [failed, setFailed] = useState(false);

  useEffect(() => {
    void finishGoogleReturn(new URLSearchParams(window.location.search)).then((destination) => {
      if (!destination) setFailed(true);
      else if (isShellRoute(destination)) router.replace(destination);
      // Opens in this tab, as after a sign-in with a password.
      else location.replace(externalUrl(destination));
    });
  }, [router]);

  return failed ? <SignInFailed /> : <ShellBootPlaceholder label={LOADING_LABEL} />;
}

function SignInFailed() {
  const [lang, chooseLang] = usePageLanguage("staff");
  const t = COPY[lang];
  return (
    <FrontDoor title={t.title} lang={lang} onLangChange={chooseLang}>
      <DoorAlert>{t.failed}</DoorAlert>
      <Link href="/login" replace asChild>
        <DoorLink look="primary">{t.back}</DoorLink>
      </Link>
    </FrontDoor>
  );
}
