// The entry page for staff and patients. The root page, every sign-out and every unknown link lead here.
import { useEffect, useState } from "react";
import { Link } from "wouter";
import { getBackendClient } from "../data/requests/hosted-client.ts";
import { isAuthRetryableFetchError } from "../data/requests/session-hooks.ts";
import { DoorLink, FrontDoor } from "../shell/auth/FrontDoor.tsx";
import { usePageLanguage } from "../shell/auth/page-language.ts";
import { patientDoorHref } from "../shell/routes/routes.ts";

const COPY = {
  en: { title: "Welcome to Tavrin", sub: "Choose how to continue", staff: "Staff", patient: "Patient" },
  ar: { title: "أهلاً بك في تافرين", sub: "اختر طريقة الدخول", staff: "موظف", patient: "مريض" },
};

export default function GoPage() {
  const [lang, chooseLang] = usePageLanguage("staff");
  const signedIn = useSignedIn();
  const t = COPY[lang];
  return (
    <FrontDoor title={t.title} subtitle={t.sub} lang={lang} onLangChange={chooseLang}>
      <Link href={signedIn ? "/app" : "/login"} asChild>
        <DoorLink look="primary">{t.staff}</DoorLink>
      </Link>
      <Link href={patientDoorHref(false)} asChild>
        <DoorLink look="quiet">{t.patient}</DoorLink>
      </Link>
    </FrontDoor>
  );
}

function useSignedIn(): boolean {
  const [signedIn, setSignedIn] = useState(false);
  useEffect(() => {
    void getBackendClient()
      .readSession()
      // Without a network an old session may still be valid, and the staff app works with the data on the device.
      .then(({ data, error }) => setSignedIn(data !== null || isAuthRetryableFetchError(error)));
  }, []);
  return signedIn;
}
