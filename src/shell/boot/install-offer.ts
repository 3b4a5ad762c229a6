// The browser offers to install the app only once for each page load, often before the screen with the install button
// is open. So the offer is kept on the window from the start.
import { deviceStorage } from "../../data/device-storage.ts";

export type InstallOffer = Event & {
  prompt(): Promise<unknown>;
  userChoice: Promise<{ outcome: "accepted" | "dismissed" }>;
};

declare global {
  interface Window {
    __dcInstallEvt?: InstallOffer | null;
  }
  interface WindowEventMap {
    beforeinstallprompt: InstallOffer;
  }
}

const INSTALLED_KEY = "dc_installed";

export function keepInstallOffer(): void {
  window.addEventListener("beforeinstallprompt", (offer) => {
    offer.preventDefault();
    window.__dcInstallEvt = offer;
  });
  window.addEventListener("appinstalled", markInstalled);
}

export function markInstalled(): void {
  window.__dcInstallEvt = null;
  deviceStorage.write(INSTALLED_KEY, "1");
}

export const forgetInstalled = (): void => deviceStorage.remove(INSTALLED_KEY);

export const wasInstalled = (): boolean => deviceStorage.read(INSTALLED_KEY) === "1";
