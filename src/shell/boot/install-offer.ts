// Installing the pages as an app. The browser offers it only once for each page load, often before the screen with the
// install button is open, so the offer is kept here for all that show it.
import { deviceStorage } from "../../data/device-storage.ts";
import { type Surface, surfaceOf } from "./language.ts";

export type InstallOffer = Event & {
  prompt(): Promise<unknown>;
  userChoice: Promise<{ outcome: "accepted" | "dismissed" }>;
};

export type InstallOutcome = "unavailable" | "accepted" | "dismissed" | "error";

declare global {
  interface Window {
    /** Where a script that runs before the app leaves an offer. */
    __dcInstallEvt?: InstallOffer | null;
  }
  interface WindowEventMap {
    beforeinstallprompt: InstallOffer;
  }
}

/** Staff app and patient portal are two apps: an offer is for the one whose page is open, and so is an installation. */
const INSTALLED_KEYS: Record<Surface, string> = { staff: "dc_installed", portal: "tvr_portal_installed" };

let kept: { offer: InstallOffer; app: Surface; isUsed?: true } | null = null;
let isListening = false;
const listeners = new Set<() => void>();

export function ensureInstallCapture(): void {
  if (window.__dcInstallEvt) keep(window.__dcInstallEvt);
  if (isListening) return;
  isListening = true;
  window.addEventListener("beforeinstallprompt", (offer) => {
    offer.preventDefault();
    keep(offer);
  });
  window.addEventListener("appinstalled", () => {
    kept = null;
    markInstalled(openApp());
  });
}

const openApp = (): Surface => surfaceOf(window.location.pathname);

function keep(offer: InstallOffer): void {
  window.__dcInstallEvt = null;
  kept = { offer, app: openApp() };
  // Browsers offer only what isn't installed, so the app has been removed since.
  deviceStorage.remove(INSTALLED_KEYS[kept.app]);
  tellChange();
}

/** Runs `listener` after every new offer, used offer and installation. Returns the function that stops it. */
export function onInstallChange(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function tellChange(): void {
  for (const listener of listeners) {
    try {
      listener();
    } catch (error) {
      reportError(error); // the others still hear of it
    }
  }
}

export const canInstall = (app: Surface): boolean => kept?.app === app;

export const wasInstalled = (app: Surface): boolean => deviceStorage.read(INSTALLED_KEYS[app]) === "1";

export function markInstalled(app: Surface): void {
  deviceStorage.write(INSTALLED_KEYS[app], "1");
  tellChange();
}

/** Shows the browser's own question. An offer works only once. */
export async function promptInstall(app: Surface): Promise<InstallOutcome> {
  const used = kept;
  if (used?.app !== app || used.isUsed) return "unavailable";
  used.isUsed = true;
  try {
    await used.offer.prompt();
    return (await used.offer.userChoice).outcome;
  } catch {
    return "error";
  } finally {
    // The browser may have made its next offer already.
    if (kept === used) kept = null;
    tellChange();
  }
}
