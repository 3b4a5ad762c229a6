// The page "/portal/find", to which "Patient" on the entry page leads. An address belongs to one clinic: its patients go on
// to their sign-in, the others read where theirs is.
import { Link } from "wouter";
import { ppBtnPrimary, ppInset, ppType } from "../look/style-tokens.ts";
import { usePortal } from "../portal-context.ts";
import { SignInFrame } from "./SignInFrame.tsx";
import styles from "./sign-in.module.css";

const COPY = {
  en: { elsewhere: "Patient of another clinic?" },
  ar: { elsewhere: "هل أنت مريض في عيادة أخرى؟" },
};

export function FindClinicPage() {
  const { t, lang } = usePortal();
  return (
    <SignInFrame title={t.welcome}>
      <Link href="/portal/login" className={styles.link} style={ppBtnPrimary()} data-btn="solid">
        {t.signIn}
      </Link>
      <div className={styles.help} style={ppInset()}>
        <h2 style={ppType.small}>{COPY[lang].elsewhere}</h2>
        <p className={styles.soft} style={ppType.small}>
          {t.ownClinicSignInBody}
        </p>
      </div>
    </SignInFrame>
  );
}
