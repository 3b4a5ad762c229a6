// When patients are invited to install the app: once, a moment after the home has loaded, and never again after they have
// declined.
import { useEffect, useState } from "react";
import { deviceStorage } from "../../data/device-storage.ts";
import {
  ensureInstallCapture,
  hasInstallPrompt,
  isIosSafari,
  isStandaloneDisplay,
  onInstallChange,
  promptPortalInstall,
  readPortalInstalled,
} from "./install-store.ts";

/** "android": any browser that can install the app itself. "ios": the patient has to use the Share menu. */
export type InviteVariant = "android" | "ios";

const DISMISSED_KEY = "tvr_portal_install_dismissed_at";
const SHOWS_AFTER_MS = 1400;

export function useInvitation(ready: boolean) {
  const [shown, setShown] = useState<InviteVariant | "dismissed" | null>(null);
  // After a refusal the browser soon makes its next offer.
  const show = (next: InviteVariant | null) => setShown((now) => (now === "dismissed" ? now : next));

  // biome-ignore lint/correctness/useExhaustiveDependencies: `show` only sets the state
  useEffect(() => {
    if (!ready || isStandaloneDisplay() || readPortalInstalled() || deviceStorage.read(DISMISSED_KEY)) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const evaluate = () => {
      const variant = hasInstallPrompt() ? "android" : isIosSafari() && "ios";
      if (!variant) return;
      clearTimeout(timer);
      timer = setTimeout(() => show(variant), SHOWS_AFTER_MS);
    };
    ensureInstallCapture();
    evaluate();
    const stopListening = onInstallChange(() => {
      if (!readPortalInstalled()) return evaluate();
      clearTimeout(timer);
      show(null);
    });
    return () => {
      clearTimeout(timer);
      stopListening();
    };
  }, [ready]);

  function dismiss(): void {
    deviceStorage.write(DISMISSED_KEY, String(Date.now()));
    setShown("dismissed");
  }

  return {
    variant: shown === "dismissed" ? null : shown,
    dismiss,
    async install() {
      if ((await promptPortalInstall()) === "accepted") setShown(null);
      else dismiss();
    },
  };
}
