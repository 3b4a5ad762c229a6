// Whether the app is installed on this device, and how to install it.

import { useEffect, useState, useSyncExternalStore } from "react";
import { Icon } from "../../kit/Icon.tsx";
import { useFocusBack } from "../../kit/use-focus-back.ts";
import { useOneWrite } from "../../kit/use-one-write.ts";
import { ppBtnPrimary, ppCard, ppInset, ppType } from "../look/style-tokens.ts";
import { IosSteps } from "./IosSteps.tsx";
import {
  ensureInstallCapture,
  hasInstallPrompt,
  isIosSafari,
  isStandaloneDisplay,
  onInstallChange,
  promptPortalInstall,
  readPortalInstalled,
} from "./install-store.ts";
import styles from "./PortalInstallCard.module.css";

const COPY = {
  en: {
    installed: {
      title: "The app is installed on this device",
      body: "Open it from its icon on your home screen.",
    },
    offered: {
      title: "Add the app to your Home Screen",
      body: "Opens with one tap, and appointment reminders reach you without opening a browser.",
    },
    manual: "Open your browser’s menu and choose “Install app” or “Add to Home Screen”.",
    install: "Install the app",
  },
  ar: {
    installed: {
      title: "التطبيق مُثبَّت على هذا الجهاز",
      body: "افتحه من أيقونته على الشاشة الرئيسية.",
    },
    offered: {
      title: "أضِف التطبيق إلى شاشتك الرئيسية",
      body: "يفتح بلمسة واحدة، وتصلك تذكيرات مواعيدك دون فتح المتصفح.",
    },
    manual: "افتح قائمة المتصفح واختر «تثبيت التطبيق» أو «إضافة إلى الشاشة الرئيسية».",
    install: "تثبيت التطبيق",
  },
};

/**
 * The order decides. An installed app wins even while the browser offers to install it, and an
 * offer wins over written steps; “manual” is what remains. The result is a plain string because
 * `useSyncExternalStore` compares snapshots by identity: an object built on each call would render
 * without end.
 */
function installState(): "installed" | "prompt" | "ios" | "manual" {
  if (isStandaloneDisplay() || readPortalInstalled()) return "installed";
  if (hasInstallPrompt()) return "prompt";
  return isIosSafari() ? "ios" : "manual";
}

export function PortalInstallCard({ isAr }: { isAr: boolean }) {
  const copy = COPY[isAr ? "ar" : "en"];
  useEffect(ensureInstallCapture, []);
  const found = useSyncExternalStore(onInstallChange, installState);
  // Where the browser stores nothing, an installation isn't found again.
  const [hasAccepted, setHasAccepted] = useState(false);
  // An acceptance counts for as long as this card stays mounted, whatever the store finds.
  const state = hasAccepted ? "installed" : found;
  const { busy, run } = useOneWrite();
  // The install button exists only in the state “prompt”, so a focus on it is lost when the state
  // changes. The text can take the focus by script because of its `tabIndex` of -1.
  const text = useFocusBack<HTMLDivElement>(state === "prompt");

  // `aria-disabled` doesn't stop clicks, so a second press while the browser asks lands here too
  // and has to go through `run`.
  const install = () =>
    run(async () => {
      // After any other answer the store decides. Once a refused offer is used up, the card goes
      // from “prompt” to “ios” or “manual”.
      if ((await promptPortalInstall()) === "accepted") setHasAccepted(true);
    });

  // The three states without an installation share one title and text. They differ only in what
  // follows below: Apple's steps, the menu hint or the button.
  const { title, body } = copy[state === "installed" ? "installed" : "offered"];
  return (
    <section
      className={styles.card}
      style={ppCard()}
      aria-label={copy.offered.title}
      data-clay=""
      data-portal-install-card={state}
    >
      <div className={styles.head}>
        <span className={styles.icon}>
          <Icon name={state === "installed" ? "tick" : "phone"} size={22} />
        </span>
        <div ref={text} tabIndex={-1}>
          <h2 style={ppType.h2}>{title}</h2>
          <p className={styles.soft} style={ppType.small}>
            {body}
          </p>
        </div>
      </div>
      {state === "ios" && <IosSteps isAr={isAr} data-portal-install-hint="ios" />}
      {state === "manual" && (
        <p style={ppInset(ppType.small)} data-portal-install-hint="manual">
          {copy.manual}
        </p>
      )}
      {state === "prompt" && (
        <button
          type="button"
          data-btn="solid"
          style={ppBtnPrimary()}
          aria-disabled={busy}
          onClick={install}
          data-portal-install-btn=""
        >
          {copy.install}
        </button>
      )}
    </section>
  );
}
