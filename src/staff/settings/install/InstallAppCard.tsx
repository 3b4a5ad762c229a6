// Installs the app on this device, or explains how to do it in the browser's menu.

import { useState } from "react";
import { Icon } from "../../../kit/Icon.tsx";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import type { InstallOutcome } from "../../../shell/boot/install-offer.ts";
import { detectShell } from "../../../shell/bridges/detect-shell.ts";
import { useWebsiteHref } from "../../../shell/routes/use-website-href.ts";
import { ExternalLink } from "../../../shell/services/ExternalLink.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { SettingsBlock } from "../parts/SettingsBlock.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import styles from "./InstallAppCard.module.css";
import { useInstallPrompt } from "./use-install-prompt.ts";

/**
 * The arrow ends each text in its own reading direction: → in English, ← in Arabic, which reads
 * from right to left.
 */
const DOWNLOADS = { en: "All downloads — every device →", ar: "صفحة التنزيل — كل الأجهزة ←" };

/**
 * Maps each state without a button to the key of its text. "offered" has no entry because the
 * button stands there instead. `as const` keeps the keys as literals, so that `t[HINTS[state]]` is
 * checked against the settings texts.
 */
const HINTS = {
  installed: "pwaInstalledTag",
  ios: "pwaIosHint",
  dismissed: "pwaDismissedHint",
  menu: "pwaOtherHint",
} as const;

export function InstallAppCard() {
  const { lang } = useStaff();
  const t = useSettingsTexts();
  const { canPrompt, promptInstall, ios, installed } = useInstallPrompt();
  const [outcome, setOutcome] = useState<InstallOutcome | null>(null);
  const downloads = useWebsiteHref("/download");

  // The first match wins, so the order counts. Being installed beats an offer that is still open,
  // and an open offer beats an earlier refusal: with `outcome` "dismissed" and `canPrompt` still
  // true, the button stays. The "dismissed" hint appears once the offer is gone.
  function stateOf(): keyof typeof HINTS | "offered" {
    // The phone and desktop apps are installed already.
    if (installed || outcome === "accepted" || detectShell() !== "web") return "installed";
    if (canPrompt) return "offered";
    if (ios) return "ios";
    // An error gets the same hint as a refusal. With `outcome` still null, nobody has pressed the
    // button yet, and the hint about the browser's menu is shown.
    return outcome === "dismissed" || outcome === "error" ? "dismissed" : "menu";
  }
  const state = stateOf();
  // A press can make the button vanish while it has the focus. The paragraph that takes its place
  // has `tabIndex` -1, so that it can receive the focus from code.
  const panel = useFocusBack<HTMLParagraphElement>(state === "offered");

  return (
    <SettingsBlock title={t.pwaInstallTitle} hint={t.pwaInstallHint} data-install-cta="">
      {state === "offered" ? (
        <button
          type="button"
          data-btn="solid"
          data-install-btn=""
          onClick={async () => setOutcome(await promptInstall())}
        >
          {t.pwaInstallBtn} <Icon name="download" />
        </button>
      ) : (
        <p
          ref={panel}
          className={styles.panel}
          role={state === "dismissed" ? "status" : undefined}
          tabIndex={-1}
          data-install-state={state}
        >
          {t[HINTS[state]]}
        </p>
      )}
      <ExternalLink className={styles.downloads} href={downloads} data-install-all-downloads="">
        {DOWNLOADS[lang]}
      </ExternalLink>
    </SettingsBlock>
  );
}
