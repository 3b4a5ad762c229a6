// The card with which staff sign in: the password first, then the authenticator's code when the account has one.
import { useState } from "react";
import { safeNextPath } from "./destinations.ts";
import { FrontDoor } from "./FrontDoor.tsx";
import { LOGIN_COPY } from "./login-copy.ts";
import { PasswordForm } from "./PasswordForm.tsx";
import { usePageLanguage } from "./page-language.ts";
import { SecondFactorForm } from "./SecondFactorForm.tsx";

type StaffLoginFormProps = {
  noAccess: boolean;
  openAtSecondFactor: boolean;
  patientsHref: string;
  nextPath: string | null;
};

export function StaffLoginForm(props: StaffLoginFormProps) {
  const [lang, chooseLang] = usePageLanguage("staff");
  const [atSecondFactor, setAtSecondFactor] = useState(props.openAtSecondFactor);
  const t = LOGIN_COPY[lang];
  const nextPath = safeNextPath(props.nextPath);

  return (
    <FrontDoor
      title={atSecondFactor ? t.mfaTitle : t.title}
      subtitle={t.sub}
      lang={lang}
      onLangChange={chooseLang}
    >
      {atSecondFactor ? (
        <SecondFactorForm t={t} nextPath={nextPath} />
      ) : (
        <PasswordForm
          t={t}
          noAccess={props.noAccess}
          patientsHref={props.patientsHref}
          nextPath={nextPath}
          onSecondFactor={() => setAtSecondFactor(true)}
        />
      )}
    </FrontDoor>
  );
}
