// The card with which staff sign in: the password first, then the authenticator's code when the account has one.
import { signedInPerson } from "../../data/requests/held-session.ts";
import { useLatePart } from "../boot/use-late-part.ts";
import { safeNextPath } from "./destinations.ts";
import { DoorAlert, FrontDoor } from "./FrontDoor.tsx";
import { LOGIN_COPY } from "./login-copy.ts";
import { PasswordForm } from "./PasswordForm.tsx";
import { usePageLanguage } from "./page-language.ts";
import { SecondFactorForm } from "./SecondFactorForm.tsx";
import { USE_HTTPS, useMustUseHttps } from "./use-https.ts";

const loadUnsentHere = async () => (await import("./UnsentHere.tsx")).UnsentHere;

type StaffLoginFormProps = {
  /** A `SignInReason`; any other text is ignored. */
  reason: string | null;
  patientsHref: string;
  nextPath: string | null;
};

export function StaffLoginForm(props: StaffLoginFormProps) {
  const [lang, chooseLang] = usePageLanguage("staff");
  // Without a session there is nothing that a code could raise.
  const atSecondFactor = props.reason === "mfa-required" && signedInPerson() !== undefined;
  const t = LOGIN_COPY[lang];
  const nextPath = safeNextPath(props.nextPath);
  const mustUseHttps = useMustUseHttps();
  const UnsentHere = useLatePart(loadUnsentHere, false, () => {});

  return (
    <FrontDoor
      title={atSecondFactor ? t.mfaTitle : t.title}
      subtitle={t.sub}
      lang={lang}
      onLangChange={chooseLang}
    >
      {UnsentHere && !atSecondFactor && <UnsentHere lang={lang} />}
      {mustUseHttps ? (
        <DoorAlert>{USE_HTTPS[lang]}</DoorAlert>
      ) : atSecondFactor ? (
        <SecondFactorForm t={t} nextPath={nextPath} />
      ) : (
        <PasswordForm t={t} reason={props.reason} patientsHref={props.patientsHref} nextPath={nextPath} />
      )}
    </FrontDoor>
  );
}
