// The page "/portal/login": patients sign in with their username and the mobile number that the clinic knows. Whoever
// has forgotten the username asks the clinic for it here.
import { useEffect, useState } from "react";
import { useMustUseHttps } from "../../shell/auth/use-https.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import { patientDoorHref } from "../../shell/routes/routes.ts";
import { usePortal } from "../portal-context.ts";
import { ForgottenUsername } from "./ForgottenUsername.tsx";
import { Problem } from "./SignInField.tsx";
import { SignInForm } from "./SignInForm.tsx";
import { SignInFrame } from "./SignInFrame.tsx";

export function SignInPage() {
  const { t, sessionUser } = usePortal();
  const router = useShellRouter();
  /** Undefined until somebody has pressed "Forgot your username?". */
  const [isForgotten, setForgotten] = useState<boolean>();
  const [phone, setPhone] = useState("");
  const [username, setUsername] = useState("");

  useEffect(() => {
    if (sessionUser) router.replace(patientDoorHref(true));
  }, [sessionUser, router]);

  const mustUseHttps = useMustUseHttps();
  const phoneField = { phone, onPhone: setPhone };
  return (
    <SignInFrame title={isForgotten ? t.forgotUser : t.signIn}>
      {mustUseHttps ? (
        <Problem name="useHttps" />
      ) : isForgotten ? (
        <ForgottenUsername {...phoneField} onBack={() => setForgotten(false)} />
      ) : (
        <SignInForm
          {...phoneField}
          username={username}
          onUsername={setUsername}
          onForgotten={() => setForgotten(true)}
          isBack={isForgotten === false}
        />
      )}
    </SignInFrame>
  );
}
