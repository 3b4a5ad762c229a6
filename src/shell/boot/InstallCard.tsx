// The card of the settings screen that installs the app on this device, or explains how to do it in the browser's menu.
import { useState } from "react";
import { detectShell } from "../bridges/detect-shell.ts";
import styles from "./InstallCard.module.css";
import { type InstallOutcome, useInstallPrompt } from "./install-prompt.ts";
import { useDocIsArabic } from "./use-doc-is-arabic.ts";

const COPY = {
  en: {
    title: "The app on this device",
    about: "It opens from its own icon and in its own window, without the browser’s bars.",
    install: "Install the app",
    installed: "It is installed.",
    apple: "Tap the browser’s Share button, then “Add to Home Screen”.",
    dismissed: "The app wasn’t installed. You can install it any time from the browser’s menu.",
    menu: "Open the browser’s menu and choose “Install app” or “Add to Home screen”.",
  },
  ar: {
    title: "التطبيق على هذا الجهاز",
    about: "يفتح من أيقونته وفي نافذة خاصة به، من دون أشرطة المتصفح.",
    install: "تثبيت التطبيق",
    installed: "التطبيق مثبّت.",
    apple: "اضغط زر المشاركة في المتصفح، ثم «إضافة إلى الشاشة الرئيسية».",
    dismissed: "لم يُثبَّت التطبيق. يمكنك تثبيته متى شئت من قائمة المتصفح.",
    menu: "افتح قائمة المتصفح واختر «تثبيت التطبيق» أو «إضافة إلى الشاشة الرئيسية».",
  },
};

/** Shows nothing in the phone and desktop apps, which are installed already. */
export function InstallCard() {
  const { canPrompt, promptInstall, ios, standalone, installed } = useInstallPrompt();
  const [outcome, setOutcome] = useState<InstallOutcome | null>(null);
  const t = COPY[useDocIsArabic() ? "ar" : "en"];
  if (detectShell() !== "web") return null;

  // When the browser offers the installation again, the app has been removed.
  const isInstalled = standalone || (installed && !canPrompt) || outcome === "accepted";
  const hint = ios ? "apple" : outcome === "dismissed" ? "dismissed" : "menu";
  return (
    <section className={styles.card} data-install-card="">
      <h2>{t.title}</h2>
      {!isInstalled && <p>{t.about}</p>}
      {!isInstalled && canPrompt && (
        <button type="button" data-btn="solid" onClick={async () => setOutcome(await promptInstall())}>
          {t.install}
        </button>
      )}
      <p role="status">{isInstalled ? t.installed : !canPrompt && t[hint]}</p>
    </section>
  );
}
