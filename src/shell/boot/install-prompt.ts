// Installs the pages as an app when the person presses the app's own button.
import { useEffect, useRef, useState } from "react";
import { isAppleMobile } from "../bridges/apple-mobile.ts";
import { isInstalledWebApp } from "../bridges/phone-shell.ts";
import { forgetInstalled, type InstallOffer, markInstalled, wasInstalled } from "./install-offer.ts";

export type InstallOutcome = "unavailable" | "accepted" | "dismissed" | "error";

export function useInstallPrompt() {
  const [standalone] = useState(isInstalledWebApp);
  // Apple's phones and tablets never offer the installation.
  const [ios] = useState(isAppleMobile);
  const [marked, setMarked] = useState(wasInstalled);
  const [canPrompt, setCanPrompt] = useState(false);
  const held = useRef<InstallOffer | null>(null);

  useEffect(() => {
    const hold = (offer: InstallOffer | null) => {
      window.__dcInstallEvt = null;
      held.current = offer;
      setCanPrompt(offer !== null);
      if (!offer) return;
      // Browsers offer only what isn't installed, so the app has been removed since.
      forgetInstalled();
      setMarked(false);
    };
    const onOffer = (offer: InstallOffer) => {
      offer.preventDefault();
      hold(offer);
    };
    const onInstalled = () => {
      hold(null);
      markInstalled();
      setMarked(true);
    };
    hold(window.__dcInstallEvt ?? null);
    window.addEventListener("beforeinstallprompt", onOffer);
    window.addEventListener("appinstalled", onInstalled);
    return () => {
      window.removeEventListener("beforeinstallprompt", onOffer);
      window.removeEventListener("appinstalled", onInstalled);
      // Kept for the next time the screen opens, because the browser makes no second offer.
      window.__dcInstallEvt = held.current;
    };
  }, []);

  async function promptInstall(): Promise<InstallOutcome> {
    const offer = held.current;
    if (!offer) return "unavailable";
    // An offer works only once.
    held.current = null;
    try {
      await offer.prompt();
      return (await offer.userChoice).outcome;
    } catch {
      return "error";
    } finally {
      setCanPrompt(held.current !== null);
    }
  }

  return { canPrompt, promptInstall, ios, standalone, installed: standalone || marked };
}
