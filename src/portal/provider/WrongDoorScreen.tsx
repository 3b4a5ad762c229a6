// For somebody who is signed in as a patient of another clinic. Its code is downloaded only for them.
import type { Lang } from "../../shell/boot/language.ts";
import { ghost, Notice, primary } from "./notices.tsx";

/**
 * The two bodies belong to two cases: "elsewhere" when the patient's own clinic can be opened from
 * here, "here" when its host isn't known or isn't usable and signing out is the only way on.
 */
const COPY = {
  en: {
    title: "This account belongs to another clinic",
    elsewhere:
      "You are signed in as a patient of a different clinic, so it cannot be opened here. Open your own clinic’s website to reach your appointments and messages.",
    here: "You are signed in as a patient of a different clinic, so it cannot be opened here. Sign out, then sign in with an account for this clinic.",
    openOwn: "Open your clinic’s website",
    signOut: "Sign out",
  },
  ar: {
    title: "هذا الحساب يخصّ عيادة أخرى",
    elsewhere:
      "أنت مسجّل الدخول بحساب مريض لدى عيادة أخرى، فلا يمكن فتحه من هنا. افتح موقع عيادتك للوصول إلى مواعيدك ورسائلك.",
    here: "أنت مسجّل الدخول بحساب مريض لدى عيادة أخرى، فلا يمكن فتحه من هنا. سجّل الخروج ثم ادخل بحساب هذه العيادة.",
    openOwn: "افتح موقع عيادتك",
    signOut: "تسجيل الخروج",
  },
};

/** Null for anything but a bare host name: the button must not lead anywhere else. */
export function bareHost(text: string): string | null {
  // The text has to come back unchanged from the URL parser. "clinic" does. "clinic:8080" and
  // "clinic/path" both give the hostname "clinic", which differs from the text, so they yield
  // null. Capitals do too, because the parser lowers them.
  try {
    return text && new URL(`https://${text}`).hostname === text ? text : null;
  } catch {
    // The URL constructor throws on text it can't parse, such as a host with a space in it. That
    // counts as no host.
    return null;
  }
}

type WrongDoorProps = { lang: Lang; ownHost: string; onSignOut: () => void };

/**
 * The checked host decides both the body and the first button, so the text never speaks of a
 * website that the screen doesn't offer. Signing out is offered in both cases, and what follows it
 * is up to the caller.
 */
export function WrongDoorScreen({ lang, ownHost, onSignOut }: WrongDoorProps) {
  const t = COPY[lang];
  const host = bareHost(ownHost);
  return (
    <Notice
      title={t.title}
      body={host ? t.elsewhere : t.here}
      icon="padlock"
      role="alert"
      data-portal-wrong-door=""
      data-own-host={host ?? ""}
    >
      {host && (
        <button
          type="button"
          style={primary}
          data-btn="solid"
          data-portal-wrong-door-own=""
          onClick={() => location.replace(`https://${host}/portal`)}
        >
          {t.openOwn}
        </button>
      )}
      <button
        type="button"
        style={ghost}
        data-btn="ghost"
        data-portal-wrong-door-signout=""
        onClick={onSignOut}
      >
        {t.signOut}
      </button>
    </Notice>
  );
}
