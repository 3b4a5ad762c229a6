// Installs the staff app when the person presses the app's own button.
import { useEffect, useState, useSyncExternalStore } from "react";
import {
  canInstall,
  ensureInstallCapture,
  onInstallChange,
  promptInstall,
  wasInstalled,
} from "../../../shell/boot/install-offer.ts";
import { isAppleMobile } from "../../../shell/bridges/apple-mobile.ts";
import { isInstalledWebApp } from "../../../shell/bridges/phone-shell.ts";

export function useInstallPrompt() {
  const [standalone] = useState(isInstalledWebApp);
  // Apple's phones and tablets never offer the installation.
  const [ios] = useState(isAppleMobile);
  const marked = useSyncExternalStore(onInstallChange, () => wasInstalled("staff"));
  const canPrompt = useSyncExternalStore(onInstallChange, () => canInstall("staff"));
  useEffect(ensureInstallCapture, []);

  return {
    canPrompt,
    promptInstall: () => promptInstall("staff"),
    ios,
    standalone,
    installed: standalone || marked,
  };
}
