// Asks for the agreement to the app's terms. `ConsentGate` says when.
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { useScrollLock } from "../../kit/use-scroll-lock.ts";
import type { Lang } from "../boot/language.ts";
import styles from "./ConsentDialog.module.css";
import { ExternalLink } from "./ExternalLink.tsx";
import { LEGAL_PATHS } from "./legal-paths.ts";

const COPY = {
  en: {
    label: "Consent required",
    heading: "Before you continue",
    body: "Before continuing, please agree to the Terms of Use and Privacy Policy.",
    terms: "Terms of Use",
    privacy: "Privacy Policy",
    agreement: "Service Agreement",
    confirm: "I confirm I have read and agree to the Terms of Use and Privacy Policy.",
    failed: "Couldn't save — please try again.",
    agree: "Agree & Continue",
    saving: "Saving…",
  },
  ar: {
    label: "الموافقة على الشروط مطلوبة",
    heading: "قبل المتابعة",
    body: "قبل المتابعة، يرجى الموافقة على شروط الاستخدام وسياسة الخصوصية.",
    terms: "شروط الاستخدام",
    privacy: "سياسة الخصوصية",
    agreement: "اتفاقية الخدمة",
    confirm: "أقر بأنني قرأت ووافقت على شروط الاستخدام وسياسة الخصوصية.",
    failed: "تعذّر الحفظ، حاول مرة أخرى.",
    agree: "أوافق وأتابع",
    saving: "جارٍ الحفظ…",
  },
};

type ConsentDialogProps = {
  kind: "staff" | "patient";
  /** Answers false when that wasn't saved. */
  agree: () => Promise<boolean>;
};

/** Keeps keys from the page's shortcuts, and the focus in the dialog when Tab is pressed. */
function keepInside(event: KeyboardEvent): void {
  event.stopPropagation();
  if (event.key !== "Tab") return;
  const layer = event.currentTarget as HTMLElement;
  const stops = [...layer.querySelectorAll<HTMLElement>("a, input, button:enabled")];
  const from = event.target as HTMLElement;
  const isLeaving = event.shiftKey ? from === stops[0] || from === layer : from === stops.at(-1);
  if (!isLeaving) return;
  event.preventDefault();
  stops.at(event.shiftKey ? -1 : 0)?.focus();
}

export function ConsentDialog({ kind, agree }: ConsentDialogProps) {
  const [lang] = useState<Lang>(() => (document.documentElement.dir === "ltr" ? "en" : "ar"));
  const [ticked, setTicked] = useState(false);
  const [saving, setSaving] = useState(false);
  const [failed, setFailed] = useState(false);
  const dialog = useRef<HTMLDialogElement>(null);
  const box = useRef<HTMLInputElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  useScrollLock(true);

  useLayoutEffect(() => {
    const layer = dialog.current;
    if (!layer) return;
    const open = () => {
      if (layer.open) return;
      // A modal dialog makes the whole page behind it inert, also what is drawn there later.
      layer.showModal();
      box.current?.focus();
    };
    open();
    // Some web views close it on Escape or on the phone's back gesture, so it opens again.
    layer.addEventListener("close", open);
    layer.addEventListener("keydown", keepInside);
    return () => {
      layer.removeEventListener("close", open);
      layer.removeEventListener("keydown", keepInside);
      // Closing gives the focus back to the page. Removing the element alone would not.
      layer.close();
    };
  }, []);

  // The button lost the focus while it was disabled.
  useEffect(() => {
    if (failed) button.current?.focus();
  }, [failed]);

  async function send() {
    dialog.current?.focus();
    setSaving(true);
    setFailed(false);
    const isSaved = await agree();
    setSaving(false);
    setFailed(!isSaved);
  }

  const t = COPY[lang];
  return (
    <dialog
      ref={dialog}
      className={styles.layer}
      lang={lang}
      dir={lang === "ar" ? "rtl" : "ltr"}
      aria-label={t.label}
      aria-modal="true"
      closedby="none"
      tabIndex={-1}
      data-consent-gate={kind}
    >
      <div className={styles.card}>
        <h2>{t.heading}</h2>
        <p>{t.body}</p>
        <ul>
          {(["terms", "privacy", "agreement"] as const).map((name) => (
            <li key={name}>
              <ExternalLink href={LEGAL_PATHS[name]}>{t[name]}</ExternalLink>
            </li>
          ))}
        </ul>
        <label>
          <input
            ref={box}
            type="checkbox"
            checked={ticked}
            onChange={(event) => setTicked(event.target.checked)}
            data-consent-checkbox=""
          />
          <span>{t.confirm}</span>
        </label>
        {failed && (
          <p role="alert" className={styles.failed}>
            {t.failed}
          </p>
        )}
        <button
          ref={button}
          type="button"
          disabled={!ticked || saving}
          onClick={send}
          data-btn="solid"
          data-consent-accept=""
        >
          {saving ? t.saving : t.agree}
        </button>
      </div>
    </dialog>
  );
}
