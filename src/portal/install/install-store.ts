// What the patients' app knows of its own installation. Invitation and card share it: an offer that one has used is gone
// for the other.
import {
  canInstall,
  type InstallOutcome,
  markInstalled,
  promptInstall,
  wasInstalled,
} from "../../shell/boot/install-offer.ts";
import { isAppleMobile } from "../../shell/bridges/apple-mobile.ts";
import { detectShell } from "../../shell/bridges/detect-shell.ts";
import { isInstalledWebApp } from "../../shell/bridges/phone-shell.ts";

export { ensureInstallCapture, onInstallChange } from "../../shell/boot/install-offer.ts";

/** The browser can install the app itself. */
export const hasInstallPrompt = (): boolean => canInstall("portal");

export const readPortalInstalled = (): boolean => wasInstalled("portal");

export const markPortalInstalled = (): void => markInstalled("portal");

export async function promptPortalInstall(): Promise<Exclude<InstallOutcome, "error">> {
  const outcome = await promptInstall("portal");
  if (outcome === "accepted") markPortalInstalled();
  return outcome === "error" ? "unavailable" : outcome;
}

/** The page runs as an app already, also in the phone and desktop apps. */
export const isStandaloneDisplay = (): boolean => detectShell() !== "web" || isInstalledWebApp();

/** Only Safari's Share menu installs apps on Apple's phones and tablets. */
export const isIosSafari = (): boolean =>
  isAppleMobile() && !/CriOS|FxiOS|EdgiOS|OPiOS|mercury/i.test(navigator.userAgent);

/** On a page that no worker controls yet, the one that waits is the first, not an update. */
export const hasWaitingUpdate = (waiting: ServiceWorker | null | undefined): boolean =>
  Boolean(waiting && navigator.serviceWorker?.controller);
