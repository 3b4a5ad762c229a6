// The page to which Google leads a browser after a sign-in.
import { useEffect, useState } from "react";
import { Link } from "wouter";
import { openDestination } from "../shell/auth/destinations.ts";
import { DoorAlert, DoorLink, FrontDoor } from "../shell/auth/FrontDoor.tsx";
import { finishGoogleReturn, type GoogleReturn } from "../shell/auth/google-return.ts";
import { LOGIN_COPY } from "../shell/auth/login-copy.ts";
import { NoAnswerAlert } from "../shell/auth/NoAnswerAlert.tsx";
import { usePageLanguage } from "../shell/auth/page-language.ts";
import { LOADING_LABEL, ShellBootPlaceholder } from "../shell/boot/ShellBootPlaceholder.ts";
import { useShellRouter } from "../shell/routes/router.ts";

/**
 * `failed` is shown only for a refused sign-in. The texts for other failures come from
 * `LOGIN_COPY`.
 */
const COPY = {
  en: {
    title: "Google sign-in",
    failed: "Google sign-in didn’t go through. Please try again, or sign in with email and password.",
    back: "Back to sign in",
  },
  ar: {
    title: "الدخول عبر Google",
    failed: "تعذّر تسجيل الدخول عبر Google. حاول مرة أخرى، أو سجّل الدخول بالبريد الإلكتروني وكلمة المرور.",
    back: "العودة إلى تسجيل الدخول",
  },
};

export default function AuthCallbackPage() {
  const router = useShellRouter();
  // Keeps the whole result, because the link back needs its destination as well as the failure.
  const [failed, setFailed] = useState<GoogleReturn | null>(null);

  // Runs after the first render, and once more if `router` is ever another object.
  useEffect(() => {
    void finishGoogleReturn(new URLSearchParams(window.location.search)).then((result) => {
      if (result.failure) setFailed(result);
      else openDestination(router, result.destination);
    });
  }, [router]);

  // After a success `failed` stays null, so the placeholder remains in view until the router has
  // left this page.
  return failed ? <SignInFailed {...failed} /> : <ShellBootPlaceholder label={LOADING_LABEL} />;
}

/**
 * After a failure `destination` is the sign-in page with the wanted page in its query, such as
 * `/login?next=%2Fapp%2Fchats`. The link replaces the history entry, so that going back doesn't
 * open this address and its used code again.
 */
function SignInFailed({ destination, failure }: GoogleReturn) {
  const [lang, chooseLang] = usePageLanguage("staff");
  const t = COPY[lang];
  return (
    <FrontDoor title={t.title} lang={lang} onLangChange={chooseLang}>
      {failure === "refused" && <DoorAlert>{t.failed}</DoorAlert>}
      <NoAnswerAlert problem={failure} t={LOGIN_COPY[lang]} />
      <Link href={destination} replace asChild>
        <DoorLink look="primary">{t.back}</DoorLink>
      </Link>
    </FrontDoor>
  );
}
